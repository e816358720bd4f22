/** Where a menu opens on one axis: on the other side of the pointer when the room is too small. */
export function placeMenu(requested: number, menuSize: number, windowSize: number): number {
  if (requested + menuSize <= windowSize) return requested
  return Math.max(0, Math.min(requested - menuSize, windowSize - menuSize))
}
