import { BarcodeContentError, QrcodeContentError } from './barcodes/barcodeContentError'

/**
 * The sentence for a content or a setting that cannot be drawn. Null for any other error, also for
 * the engine's own range errors: they are in English, and nothing that the user could put right.
 */
export function renderRefusalOf(error: unknown): string | null {
  if (error instanceof BarcodeContentError || error instanceof QrcodeContentError)
    return error.message
  if (!(error instanceof RangeError) || !/\p{Script=Han}/u.test(error.message)) return null
  return `${error.message.replace(/。$/, '')}。请到「模板设计」里改正。`
}
