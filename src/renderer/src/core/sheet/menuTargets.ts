import type { CellRange } from './cellRange'

/** Store indexes, as the sheet store takes them. */
export interface RowTargets {
  readonly insertAt: number
  readonly insertCount: number
  /** Ascending, each once. */
  readonly deleteIndexes: readonly number[]
}

export type ColumnTargets = RowTargets

/**
 * The rows that a selection means: new ones go above the last range, deleted are all that any range
 * covers. `visibleRowIndexes` holds the store index of each data row shown.
 */
export function resolveRowTargets(
  ranges: readonly CellRange[],
  visibleRowIndexes: readonly number[],
): RowTargets | null {
  const active = ranges.at(-1)
  if (!active) return null
  const { startRow, endRow } = active
  const behindLast = (visibleRowIndexes.at(-1) ?? -1) + 1
  return {
    insertAt: startRow === 0 ? 0 : (visibleRowIndexes[startRow - 1] ?? behindLast),
    insertCount: Math.max(1, endRow - Math.max(1, startRow) + 1),
    // A range may reach the names row above the data, or past the rows that a filter left.
    deleteIndexes: ascending(
      ranges.flatMap((range) =>
        visibleRowIndexes.slice(Math.max(0, range.startRow - 1), range.endRow),
      ),
    ),
  }
}

export function resolveColumnTargets(ranges: readonly CellRange[]): ColumnTargets | null {
  const active = ranges.at(-1)
  if (!active) return null
  return {
    insertAt: active.startCol,
    insertCount: active.endCol - active.startCol + 1,
    deleteIndexes: ascending(
      ranges.flatMap(({ startCol, endCol }) =>
        Array.from({ length: endCol - startCol + 1 }, (_, offset) => startCol + offset),
      ),
    ),
  }
}

function ascending(indexes: readonly number[]): number[] {
  return [...new Set(indexes)].toSorted((a, b) => a - b)
}
