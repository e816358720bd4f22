import {
  bwipp_code128,
  bwipp_code39,
  bwipp_datamatrix,
  bwipp_ean13,
  bwipp_encode,
  bwipp_gs1_128,
  bwipp_itf14,
  bwipp_qrcode,
  bwipp_upca,
  type NumberView,
} from 'bwip-js/encoders'

const ENCODERS = {
  code128: bwipp_code128,
  ean13: bwipp_ean13,
  upca: bwipp_upca,
  code39: bwipp_code39,
  itf14: bwipp_itf14,
  'gs1-128': bwipp_gs1_128,
  datamatrix: bwipp_datamatrix,
  qrcode: bwipp_qrcode,
}

export type SymbolId = keyof typeof ENCODERS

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

/** Throws for content that the symbology cannot hold. Backslashes and carets stand for themselves. */
export function encodeSymbol(
  id: SymbolId,
  content: string,
  options: Readonly<Record<string, string | boolean>> = {},
): EncodedRow[] {
  return bwipp_encode(null, ENCODERS[id], content, options, true).map((symbol) => {
    const modules = listOf(symbol.get('pixs'))
    return {
      widths: listOf(symbol.get('sbs')),
      barHeights: listOf(symbol.get('bhs')),
      matrix: modules && {
        cols: symbol.get('pixx') ?? 0,
        rows: symbol.get('pixy') ?? 0,
        pixs: modules,
      },
    }
  })
}

function listOf(view: NumberView | undefined): readonly number[] | undefined {
  return view && view.b.slice(view.o, view.o + view.length)
}
