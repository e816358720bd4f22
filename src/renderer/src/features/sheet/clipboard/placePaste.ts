import { appConfig } from '@/config/appConfig'
import type { CellPosition } from '@/core/sheet/cellRange'
import type { ClipboardHost } from '../grid/gridClipboard'
import { activeRange } from './activeRange'

/** The block of cells that a paste writes. */
export interface PastePlace {
  readonly start: CellPosition
  /** Whether it begins with headers of its own. */
  readonly isTable: boolean
  readonly rowCount: number
  readonly columnCount: number
  readonly ignoredColumns: number
  /** Offsets from the start; a short line is filled with empty texts. */
  readonly textAt: (down: number, right: number) => string
}

/**
 * A single value fills the active range; a block begins at its first cell, and in a sheet without
 * any text at the first of all.
 */
export function placePaste(
  matrix: readonly (readonly string[])[],
  host: ClipboardHost,
): PastePlace | null {
  const currentCell = host.selection.currentCell.value
  if (matrix.length === 0 || !currentCell) return null
  const range = activeRange(host)
  const fillValue = matrix.length === 1 && matrix[0]?.length === 1 ? matrix[0][0] : undefined
  if (range && fillValue !== undefined) {
    return {
      start: { row: range.startRow, col: range.startCol },
      isTable: false,
      rowCount: range.endRow - range.startRow + 1,
      columnCount: range.endCol - range.startCol + 1,
      ignoredColumns: 0,
      textAt: () => fillValue,
    }
  }
  const start = host.isBlank()
    ? { row: 0, col: 0 }
    : // Rows hidden since would leave a gap of blank ones.
      { row: range?.startRow ?? host.rowCount(), col: range?.startCol ?? currentCell.col }
  const isTable = start.row === 0
  const width = longest(matrix, (line) => line.length)
  const filledWidth = longest(matrix, (line) => line.findLastIndex((text) => text !== '') + 1)
  // Each new column costs a cell in every row.
  const mostColumns = Math.floor(appConfig.maxPaddedCells / (host.rowCount() + matrix.length))
  const newWidth = isTable ? Math.min(filledWidth, mostColumns) : 0
  const room = Math.max(host.columnCount() - start.col, newWidth)
  return {
    start,
    isTable,
    rowCount: matrix.length,
    columnCount: Math.min(width, room),
    ignoredColumns: Math.max(0, (isTable ? filledWidth : width) - room),
    textAt: (down, right) => matrix[down]?.[right] ?? '',
  }
}

function longest(
  matrix: readonly (readonly string[])[],
  lengthOf: (line: readonly string[]) => number,
): number {
  return matrix.reduce((length, line) => Math.max(length, lengthOf(line)), 0)
}
