import type { encodeWithBwipp, SymbolId } from './bwippEncoder'

export type { SymbolId }
export type EncoderOptions = Readonly<Record<string, string | boolean>>

/** A linear symbol has bars, a matrix symbol modules. */
export interface EncodedRow {
  /** In modules: bar, space, bar and so on. */
  readonly widths?: readonly number[]
  /** One for each bar. */
  readonly barHeights?: readonly number[]
  readonly matrix?: ModuleMatrix
}

export interface ModuleMatrix {
  readonly cols: number
  readonly rows: number
  /** Row by row from the top; 1 is dark. */
  readonly pixs: readonly number[]
}

/** A bug of the caller, which must never pass for a fault of the content. */
export class EncoderNotLoadedError extends Error {
  override readonly name = 'EncoderNotLoadedError'
}

let encode: typeof encodeWithBwipp | undefined

/**
 * The encoder is a quarter of a megabyte that the start has no use for, so it is a script of its
 * own. Whoever draws or measures a barcode waits for this first; a failed load can be repeated.
 */
export async function loadBarcodeEncoder(): Promise<void> {
  encode ??= (await import('./bwippEncoder')).encodeWithBwipp
}

export function isBarcodeEncoderLoaded(): boolean {
  return encode !== undefined
}

/** Throws for content that the symbology cannot hold. Backslashes and carets stand for themselves. */
export function encodeSymbol(
  id: SymbolId,
  content: string,
  options: EncoderOptions = {},
): EncodedRow[] {
  if (!encode) throw new EncoderNotLoadedError('Wait for loadLabelTools() first.')
  return encode(id, content, options)
}
