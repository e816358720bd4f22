/** The height of the topmost element; an empty label counts as 0. */
export function maxZ(elements: readonly { readonly zIndex?: number }[]): number {
  // Elements of a kind that only newer versions know may have no height.
  return elements.reduce((highest, { zIndex = 0 }) => Math.max(highest, zIndex), 0)
}
