/** Page indexes from 0, both included. */
export interface VisibleRange {
  readonly start: number
  readonly end: number
}

/** Where the pages stand in their list, in pixels. */
export interface PageBounds {
  readonly totalPages: number
  readonly pageTop: (index: number) => number
  readonly pageBottom: (index: number) => number
}

export function computeVisibleRangeByBounds(
  scrollTop: number,
  viewportHeight: number,
  { totalPages, pageTop, pageBottom }: PageBounds,
): VisibleRange | null {
  if (totalPages <= 0 || viewportHeight <= 0) return null
  // Pages that end at or above the top of the view are passed, so their number is also the index
  // of the first page in view.
  const above = countWhile(totalPages, (index) => pageBottom(index) <= scrollTop)
  const begun = countWhile(totalPages, (index) => pageTop(index) < scrollTop + viewportHeight)
  const start = Math.min(above, totalPages - 1)
  // In a gap after two pages, start is 2 but begun - 1 is 1; the maximum keeps the end from
  // falling before the start.
  return { start, end: Math.max(start, begun - 1) }
}

/** From 1. */
export function pageAtViewportTop(scrollTop: number, { totalPages, pageTop }: PageBounds): number {
  return Math.max(
    1,
    countWhile(totalPages, (index) => pageTop(index) <= scrollTop),
  )
}

export function expandRange(range: VisibleRange, by: number, totalPages: number): VisibleRange {
  return { start: Math.max(0, range.start - by), end: Math.min(totalPages - 1, range.end + by) }
}

export function pagesIn({ start, end }: VisibleRange): number[] {
  // Both ends count, so 3 to 5 gives three pages. A start beyond the end gives an empty list.
  return Array.from({ length: end - start + 1 }, (_, offset) => start + offset)
}

/** By halving: `holds` is true for the first so many indexes and for none after them. */
function countWhile(length: number, holds: (index: number) => boolean): number {
  // Indexes below low hold, those from high on do not. With length 5 and three that hold, middle
  // is 2, 4, then 3, and low ends at 3.
  let [low, high] = [0, length]
  while (low < high) {
    const middle = (low + high) >>> 1
    if (holds(middle)) low = middle + 1
    else high = middle
  }
  return low
}
