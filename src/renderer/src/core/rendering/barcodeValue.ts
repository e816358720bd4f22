import type { LabelElement } from '../document/records'
import { evaluateVariableSource, type VariableContext } from './variableSource'

/** What a barcode encodes: prefix and suffix are decoration that a scanner must not read. */
export function barcodeValue(
  { source }: Pick<LabelElement, 'source'>,
  context: VariableContext,
): string {
  return evaluateVariableSource(source, context).raw
}
