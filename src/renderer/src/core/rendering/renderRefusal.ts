import { BarcodeContentError, QrcodeContentError } from './barcodes/barcodeContentError'
import { SettingError } from './settingError'

/** The sentence for a content or a setting that cannot be drawn. Any other error is a defect: null. */
export function renderRefusalOf(error: unknown): string | null {
  if (error instanceof SettingError)
    return `${error.message.replace(/。$/, '')}。请到「模板设计」里改正。`
  return error instanceof BarcodeContentError || error instanceof QrcodeContentError
    ? error.message
    : null
}
