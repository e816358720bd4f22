/**
 * Where positions go when rows or columns come or leave. Deleted positions may be given in any
 * order and more than once.
 */
export function shiftIndexForInsert(index: number, at: number, count: number): number {
  return index >= at ? index + count : index
}

/** Null for a position that was itself deleted. */
export function shiftIndexForDelete(index: number, deleted: readonly number[]): number | null {
  if (deleted.includes(index)) return null
  return index - countDeletedBelow(index, deleted)
}

/** From a position after the deletion to the one before it. */
export function restoreIndexAfterDelete(index: number, deleted: readonly number[]): number {
  let restored = index
  for (const removed of [...new Set(deleted)].toSorted((a, b) => a - b)) {
    if (removed > restored) break
    restored++
  }
  return restored
}

export function countDeletedBelow(index: number, deleted: readonly number[]): number {
  return new Set(deleted.filter((removed) => removed < index)).size
}

/** A column inserted right of the last frozen one is not frozen. */
export function frozenCountAfterInsert(frozenCount: number, at: number, count: number): number {
  return at < frozenCount ? frozenCount + count : frozenCount
}

export function frozenCountAfterDelete(frozenCount: number, deleted: readonly number[]): number {
  return frozenCount - countDeletedBelow(frozenCount, deleted)
}
