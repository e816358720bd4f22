import type { LabelElement } from '../document/records'
import { evaluateVariableSource, type VariableContext } from './variableSource'

/** What a barcode encodes: prefix and suffix are decoration that a scanner must not read. */
export function barcodeValue(
  element: Pick<LabelElement, 'type' | 'barcode' | 'source'>,
  context: VariableContext,
): string {
  return encodedContent(element, evaluateVariableSource(element.source, context).raw)
}

/**
 * Cells often end with a line break that nobody sees. A linear code would hold it, and no scan would
 * match; QR Code and Data Matrix may hold texts of several lines, and keep theirs whole.
 */
export function encodedContent(
  { type, barcode }: Pick<LabelElement, 'type' | 'barcode'>,
  content: string,
): string {
  if (type !== 'barcode' || barcode?.symbology === 'datamatrix') return content
  let end = content.length
  while (content[end - 1] === '\n' || content[end - 1] === '\r') end -= 1
  return content.slice(0, end)
}
