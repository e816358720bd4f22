import type { RowCells } from './filterEngine'

/** Stands for the row of column names among the matched rows. */
export const HEADER_ROW_INDEX = -1

interface SearchMatches {
  /**
   * A byte for each cell, row by row from the column names on. One letter may match most cells of
   * a large sheet, and a set of so many takes half a second to fill.
   */
  readonly cells: Uint8Array
  /** Store indexes, ascending, with the row of column names first. */
  readonly rows: readonly number[]
  readonly columnCount: number
}

const EMPTY_MATCHES: SearchMatches = { cells: new Uint8Array(), rows: [], columnCount: 0 }

export function findMatches(
  keyword: string,
  columnNames: readonly string[],
  rows: readonly RowCells[],
): SearchMatches {
  const needle = keyword.toLowerCase()
  const columnCount = columnNames.length
  if (needle === '' || columnCount === 0) return EMPTY_MATCHES
  const cells = new Uint8Array((rows.length + 1) * columnCount)
  const matchedRows: number[] = []

  function search(texts: readonly string[], rowIndex: number): void {
    let hasHit = false
    for (let colIndex = 0; colIndex < columnCount; colIndex++) {
      if (!texts[colIndex]?.toLowerCase().includes(needle)) continue
      cells[cellKey(rowIndex, colIndex, columnCount)] = 1
      hasHit = true
    }
    if (hasHit) matchedRows.push(rowIndex)
  }

  search(columnNames, HEADER_ROW_INDEX)
  rows.forEach((row, rowIndex) => search(row.cells, rowIndex))
  return { cells, rows: matchedRows, columnCount }
}

export function isMatch(
  { cells, columnCount }: SearchMatches,
  rowIndex: number,
  colIndex: number,
): boolean {
  return colIndex < columnCount && cells[cellKey(rowIndex, colIndex, columnCount)] === 1
}

function cellKey(rowIndex: number, colIndex: number, columnCount: number): number {
  return (rowIndex + 1) * columnCount + colIndex
}
