/** More than this many push the sheet off a small screen. */
export const COLLAPSED_BANNERS = 2

interface BannerLayout {
  /** Positions in the document, most urgent first; among equals the earlier one leads. */
  readonly order: readonly number[]
  readonly hidden: number
}

export function bannerLayout(priorities: readonly number[], isExpanded: boolean): BannerLayout {
  const order = priorities
    .map((priority, position) => ({ priority, position }))
    .toSorted((a, b) => b.priority - a.priority || a.position - b.position)
    .map(({ position }) => position)
  return { order, hidden: isExpanded ? 0 : Math.max(0, priorities.length - COLLAPSED_BANNERS) }
}
