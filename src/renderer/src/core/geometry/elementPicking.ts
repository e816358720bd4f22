import type { LabelElement } from '../document/records'
import { isKnownElement } from '../elements/isKnownElement'
import { lockedAxisFor } from './resizeHandle'
import { rectsIntersect, type MmPoint, type MmRect } from './mmRect'

/** The visible elements that a marquee touches. */
export function elementsIntersecting(elements: readonly LabelElement[], rect: MmRect): string[] {
  return elements
    .filter((element) => isPickable(element) && rectsIntersect(drawnRect(element), rect))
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
  const hits = elements.filter(
    (element) => isPickable(element) && rectsIntersect(drawnRect(element), reach),
  )
  return hits.toSorted((a, b) => b.zIndex - a.zIndex)[0] ?? null
}

/** The box of a line is as long as the line, and its stroke may reach out of it. */
function drawnRect(element: LabelElement): MmRect {
  const { type, x, y, width, height, shape } = element
  if (type !== 'line' || !shape) return element
  return lockedAxisFor(type, element) === 'y'
    ? { x, y, width, height: Math.max(height, shape.strokeWidth) }
    : { x, y, width: Math.max(width, shape.strokeWidth), height }
}

/** What is not drawn can neither be caught with the pointer nor hold a moving box. */
function isPickable(element: LabelElement): boolean {
  return element.visible && isKnownElement(element)
}

export function toggleId(ids: readonly string[], id: string): string[] {
  return ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id]
}
