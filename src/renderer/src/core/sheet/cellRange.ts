/** Grid positions: row 0 holds the column names, the data rows shown follow from 1. */
export interface CellPosition {
  readonly row: number
  readonly col: number
}

/** Both ends belong to the range, and no start lies behind its end. */
export interface CellRange {
  readonly startRow: number
  readonly startCol: number
  readonly endRow: number
  readonly endCol: number
}

export function rangeOf(a: CellPosition, b: CellPosition): CellRange {
  return {
    startRow: Math.min(a.row, b.row),
    startCol: Math.min(a.col, b.col),
    endRow: Math.max(a.row, b.row),
    endCol: Math.max(a.col, b.col),
  }
}

export function hasRow({ startRow, endRow }: CellRange, row: number): boolean {
  return row >= startRow && row <= endRow
}

export function hasColumn({ startCol, endCol }: CellRange, col: number): boolean {
  return col >= startCol && col <= endCol
}
