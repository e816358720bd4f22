import { columnKeyToIndex, indexToColumnKey } from '../../document/columnKeys'
import { restoreIndexAfterDelete, shiftIndexForDelete, shiftIndexForInsert } from './indexShifts'

/** Null for a text that is no column key, such as that of an unbound field. */
export function tryColumnKeyToIndex(key: string): number | null {
  return /^[A-Z]+$/.test(key) ? columnKeyToIndex(key) : null
}

/** A text that is no column key passes unchanged, here and below. */
export function shiftColumnKeyForInsert(key: string, at: number, count: number): string {
  return shiftKey(key, (index) => shiftIndexForInsert(index, at, count))
}

/** Null for the key of a deleted column. */
export function shiftColumnKeyForDelete(key: string, deleted: readonly number[]): string | null {
  const index = tryColumnKeyToIndex(key)
  if (index === null) return key
  const shifted = shiftIndexForDelete(index, deleted)
  return shifted === null ? null : indexToColumnKey(shifted)
}

export function restoreColumnKeyAfterDelete(key: string, deleted: readonly number[]): string {
  return shiftKey(key, (index) => restoreIndexAfterDelete(index, deleted))
}

function shiftKey(key: string, shift: (index: number) => number): string {
  const index = tryColumnKeyToIndex(key)
  return index === null ? key : indexToColumnKey(shift(index))
}
