import type { CellPosition } from '@/core/sheet/cellRange'
import type { ClipboardHost } from '../grid/gridClipboard'
import { activeRange } from './activeRange'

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
  host: ClipboardHost,
): PastePlace | null {
  const currentCell = host.selection.currentCell.value
  if (matrix.length === 0 || !currentCell) return null
  const fillValue = matrix.length === 1 && matrix[0]?.length === 1 ? matrix[0][0] : undefined
  const range = fillValue === undefined ? null : activeRange(host)
  const start = range
    ? { row: range.startRow, col: range.startCol }
    : // Rows hidden since would leave a gap of blank ones.
      { row: Math.min(currentCell.row, host.rowCount()), col: currentCell.col }
  const width = range
    ? range.endCol - range.startCol + 1
    : matrix.reduce((longest, { length }) => Math.max(longest, length), 0)
  const columnCount = Math.max(0, Math.min(width, host.columnCount() - start.col))
  return {
    start,
    rowCount: range ? range.endRow - range.startRow + 1 : matrix.length,
    columnCount,
    ignoredColumns: width - columnCount,
    textAt: (down, right) => (range ? fillValue : matrix[down]?.[right]) ?? '',
  }
}
