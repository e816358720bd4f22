/*
 * Makes copies with new ids and a shifted position, each passed through normalizeElement; kinds
 * that isKnownElement rejects are left out.
 */
import type { LabelElement } from '../document/records'
import { isKnownElement } from '../elements/isKnownElement'
import { maxZ } from '../elements/maxZ'
import { normalizeElement } from '../elements/normalizeElement'
import { newId } from '../identifiers'
import { roundMm } from '../units'

/** New elements beside the given ones, in their order above all `others`. */
export function copyElements(
  elements: readonly LabelElement[],
  offsetMm: number,
  others: readonly LabelElement[],
): LabelElement[] {
  const top = maxZ(others)
  // Filtering comes first so that indexes have no gaps: above a top of 5, two copies get 6 and 7.
  return elements.filter(isKnownElement).map((element, index) =>
    normalizeElement({
      ...element,
      id: newId('element'),
      x: roundMm(element.x + offsetMm),
      y: roundMm(element.y + offsetMm),
      zIndex: top + index + 1,
    }),
  )
}
