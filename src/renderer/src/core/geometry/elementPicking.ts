import type { LabelElement } from '../document/records'
import { isKnownElement } from '../elements/isKnownElement'
import { rectsIntersect, type MmPoint, type MmRect } from './mmRect'

/** The visible elements that a marquee touches. */
export function elementsIntersecting(elements: readonly LabelElement[], rect: MmRect): string[] {
  return elements
    .filter((element) => isPickable(element) && rectsIntersect(element, rect))
    .map(({ id }) => id)
}

/** The topmost visible element whose box lies under a point or within the tolerance of it. */
export function hitTest(
  elements: readonly LabelElement[],
  { x, y }: MmPoint,
  toleranceMm: number,
): LabelElement | null {
  const side = 2 * toleranceMm
  const reach = { x: x - toleranceMm, y: y - toleranceMm, width: side, height: side }
  const hits = elements.filter((element) => isPickable(element) && rectsIntersect(element, reach))
  return hits.toSorted((a, b) => b.zIndex - a.zIndex)[0] ?? null
}

/** What is not drawn can neither be caught with the pointer nor hold a moving box. */
export function isPickable(element: LabelElement): boolean {
  return element.visible && isKnownElement(element)
}

export function toggleId(ids: readonly string[], id: string): string[] {
  return ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id]
}
