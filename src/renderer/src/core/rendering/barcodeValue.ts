import type { LabelElement } from '../document/records'
import { isCodeElement } from '../elements/isCodeElement'
import { isBlank, withoutHiddenEnds } from './hiddenEnds'
import { evaluateVariableSource, type SourceValue, type VariableContext } from './variableSource'

type Coded = Pick<LabelElement, 'type' | 'barcode'>

/** What a barcode encodes: prefix and suffix are decoration that a scanner must not read. */
export function barcodeValue(
  element: Coded & Pick<LabelElement, 'source'>,
  context: VariableContext,
): string {
  return elementValue(element, context).raw
}

/** The content of an element, whose `raw` is what a code encodes. */
export function elementValue(
  element: Coded & Pick<LabelElement, 'source'>,
  context: VariableContext,
): SourceValue {
  const content = evaluateVariableSource(element.source, {
    ...context,
    hidesCellEnds: isLinearCode(element),
  })
  return { ...content, raw: encodedContent(element, content.raw) }
}

/**
 * A linear code would hold the tab or blank that ends a cell, and no scan would match; QR Code and
 * Data Matrix may hold texts of several lines, and keep theirs whole. No code is made of blanks alone.
 */
export function encodedContent(element: Coded, content: string): string {
  if (isLinearCode(element)) return withoutHiddenEnds(content)
  return isCodeElement(element) && isBlank(content) ? '' : content
}

export function isLinearCode({ type, barcode }: Coded): boolean {
  return type === 'barcode' && barcode?.symbology !== 'datamatrix'
}
