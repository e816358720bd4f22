/** Takes its input from the library's own stack: only `bwipp_encode` can call it. */
type Encoder = () => void

/** A part of a longer list, from `o` on. */
export interface NumberView {
  readonly b: readonly number[]
  readonly o: number
  readonly length: number
}

export interface RawSymbol {
  /** Bar and space widths, bar heights, dark and light modules. */
  get(key: 'sbs' | 'bhs' | 'pixs'): NumberView | undefined
  /** Modules across and down. */
  get(key: 'pixx' | 'pixy'): number | undefined
}

/** Without a drawing surface it answers with what it would have drawn. */
export function bwipp_encode(
  surface: null,
  encoder: Encoder,
  text: string,
  options: Readonly<Record<string, string | boolean>>,
  dontDraw: true,
): RawSymbol[]

export const bwipp_code128: Encoder
export const bwipp_code39: Encoder
export const bwipp_datamatrix: Encoder
export const bwipp_ean13: Encoder
export const bwipp_gs1_128: Encoder
export const bwipp_itf14: Encoder
export const bwipp_qrcode: Encoder
export const bwipp_upca: Encoder
