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
import type { EncodedRow, EncoderOptions } from './symbolEncoder'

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

export function encodeWithBwipp(
  id: SymbolId,
  content: string,
  options: EncoderOptions,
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
