/*
 * Decides whether a DataMatrix element shows text and whether that text would be unreadable at the
 * symbol's width. `isMatrixTextLeftOut` tests neither symbology nor `showText`, which is the part
 * of `hasMatrixText`.
 */
import type { LabelElement } from '@/core/document/records'
import { symbolOptions } from './barcodeElement'
import { ifEncodable } from './codeFit'
import { measureInBox } from './codeReach'
import { staysReadable } from './humanText'
import { textContext } from './textBlock'

export function hasMatrixText({ type, barcode }: Pick<LabelElement, 'type' | 'barcode'>): boolean {
  return type === 'barcode' && barcode?.symbology === 'datamatrix' && barcode.showText
}

/** Much can stand in a narrow symbol, whose label then says it to scanners alone. */
export function isMatrixTextLeftOut(
  element: Pick<LabelElement, 'width' | 'height' | 'barcode'>,
  content: string,
): boolean {
  const { barcode: style } = element
  const symbol = style && ifEncodable(() => measureInBox(element, style, content))
  // Without a measured symbol there is no width to judge by, so nothing counts as left out.
  if (!symbol) return false
  return !staysReadable(textContext(), content, symbol.widthDot, symbolOptions(content, style))
}
