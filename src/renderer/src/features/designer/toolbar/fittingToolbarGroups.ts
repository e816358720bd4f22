/** How many groups stay in the toolbar. The trigger of the menu takes room only if one does not. */
export function fittingToolbarGroups(
  widths: readonly number[],
  available: number,
  gap: number,
  moreWidth: number,
): number {
  const fullWidth = widths.reduce((sum, width) => sum + gap + width, -gap)
  if (fullWidth <= available) return widths.length
  let total = moreWidth
  const firstMoved = widths.findIndex((width) => (total += gap + width) > available)
  return firstMoved === -1 ? widths.length : firstMoved
}
