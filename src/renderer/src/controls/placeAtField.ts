import { clamp } from '@/core/clamp'

/** The space `s1`: between a list and its field, and around its entries. */
export const GAP_PX = 4

/**
 * Below the field around it, or above where there is more room, but never over it: in a low window the
 * list is lower than its entries are.
 */
export function placeAtField(list: HTMLElement, heightPx: number): void {
  const field = list.parentElement?.getBoundingClientRect()
  if (!field) return
  const { innerHeight, innerWidth } = window
  // The wheel may take the field out of the window; its list stays at the edge.
  const topPx = clamp(field.top, 0, innerHeight)
  const bottomPx = clamp(field.bottom, 0, innerHeight)
  const wantedPx = heightPx + 2 * GAP_PX
  const isAbove = innerHeight - bottomPx < Math.min(wantedPx, topPx)
  const takenPx = Math.min(wantedPx, isAbove ? topPx : innerHeight - bottomPx)
  list.style.top = `${isAbove ? topPx - takenPx : bottomPx}px`
  list.style.maxHeight = `${takenPx - 2 * GAP_PX}px`
  list.style.minWidth = `${field.width}px`
  list.style.left = `${clamp(field.left, GAP_PX, innerWidth - list.offsetWidth - GAP_PX)}px`
}
