/**
 * Cells are read by position, and one that a row lacks counts as empty text.
 */
export interface RowCells {
  readonly cells: readonly string[]
}

export function cellText(row: RowCells, colIndex: number): string {
  return row.cells[colIndex] ?? ''
}
