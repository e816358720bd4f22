import type { CellPosition, CellRange } from '@/core/sheet/cellRange'

/** The block of cells that a paste writes. */
export interface PastePlace {
  readonly start: CellPosition
  readonly rowCount: number
  /** Only columns that the sheet has. */
  readonly columnCount: number
  readonly ignoredColumns: number
  /** Offsets from the start; a short line is filled with empty texts. */
  readonly textAt: (down: number, right: number) => string
}

/** A single value fills the active range; a block begins at the current cell, however much is selected. */
export function placePaste(
  matrix: readonly (readonly string[])[],
  range: CellRange | undefined,
  currentCell: CellPosition | null,
  sheetColumnCount: number,
): PastePlace | null {
  if (matrix.length === 0 || !currentCell) return null
  const fillValue = matrix.length === 1 && matrix[0]?.length === 1 ? matrix[0][0] : undefined
  const fillsRange = fillValue !== undefined && range !== undefined
  const start = fillsRange ? { row: range.startRow, col: range.startCol } : currentCell
  const width = fillsRange
    ? range.endCol - range.startCol + 1
    : matrix.reduce((longest, { length }) => Math.max(longest, length), 0)
  const columnCount = Math.max(0, Math.min(width, sheetColumnCount - start.col))
  return {
    start,
    rowCount: fillsRange ? range.endRow - range.startRow + 1 : matrix.length,
    columnCount,
    ignoredColumns: width - columnCount,
    textAt: (down, right) => (fillsRange ? fillValue : (matrix[down]?.[right] ?? '')),
  }
}
