import type { LabelElement } from '../document/records'

export type StackingMove = 'up' | 'down' | 'top' | 'bottom'

/** Elements of a kind that only newer versions know may lie nowhere: they count as lowest. */
export function byStacking(left: Partial<LabelElement>, right: Partial<LabelElement>): number {
  return (left.zIndex ?? 0) - (right.zIndex ?? 0)
}

/** All elements from the lowest up, numbered from 1; null when the element cannot move so. */
export function restack(
  elements: readonly LabelElement[],
  id: string,
  move: StackingMove,
): LabelElement[] | null {
  const stack = elements.toSorted(byStacking)
  const from = stack.findIndex((element) => element.id === id)
  const to = { up: from + 1, down: from - 1, top: stack.length - 1, bottom: 0 }[move]
  if (from === -1 || to === from || to < 0 || to >= stack.length) return null
  stack.splice(to, 0, ...stack.splice(from, 1))
  return stack.map((element, index) => ({ ...element, zIndex: index + 1 }))
}
