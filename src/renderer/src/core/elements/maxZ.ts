/** The height of the topmost element; an empty label counts as 0. */
export function maxZ(elements: readonly { readonly zIndex: number }[]): number {
  return elements.reduce((highest, { zIndex }) => Math.max(highest, zIndex), 0)
}
