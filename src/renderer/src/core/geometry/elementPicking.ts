import type { LabelElement } from '../document/records'
import { isKnownElement } from '../elements/isKnownElement'
import { rectsIntersect, type MmRect } from './mmRect'

/** The visible elements that a marquee touches. */
export function elementsIntersecting(elements: readonly LabelElement[], rect: MmRect): string[] {
  return elements
    .filter((element) => isPickable(element) && rectsIntersect(element, rect))
    .map(({ id }) => id)
}

/** What is not drawn can neither be caught with the pointer nor hold a moving box. */
export function isPickable(element: LabelElement): boolean {
  return element.visible && isKnownElement(element)
}

export function toggleId(ids: readonly string[], id: string): string[] {
  return ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id]
}
