import { finiteOr } from './finiteOr'

/** Blank rows or columns that fill the view after the data; at least one always follows it. */
export function countBlankSlots(
  contentSize: number,
  viewportSize: number,
  slotSize: number,
): number {
  const missing = finiteOr(viewportSize, 0) - finiteOr(contentSize, 0)
  return Math.max(1, Math.ceil(missing / slotSize))
}
