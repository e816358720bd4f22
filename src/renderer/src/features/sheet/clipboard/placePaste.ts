import { appConfig } from '@/config/appConfig'
import type { CellPosition } from '@/core/sheet/cellRange'
import { positionsFrom } from '@/core/sheet/data/positions'
import { isBlankRow } from '@/core/sheetFiles/parsedImport'
import type { ClipboardHost, PasteKind, PlacedPaste } from '../grid/gridClipboard'
import { activeRange } from './activeRange'

/** The block of cells that a paste writes. */
export interface PastePlace extends PlacedPaste {
  readonly columnCount: number
  readonly ignoredColumns: number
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
    const columnCount = range.endCol - range.startCol + 1
    const line = Array<string>(columnCount).fill(fillValue)
    return {
      kind: 'cells',
      start: { row: range.startRow, col: range.startCol },
      lines: Array<string[]>(range.endRow - range.startRow + 1).fill(line),
      columnCount,
      ignoredColumns: 0,
    }
  }
  const start = host.isBlank()
    ? { row: 0, col: 0 }
    : // Rows hidden since would leave a gap of blank ones.
      { row: range?.startRow ?? host.rowCount(), col: range?.startCol ?? currentCell.col }
  const filledLines = matrix.filter((line) => !isBlankRow(line))
  const filledWidth = longest(matrix, (line) => line.findLastIndex((text) => text !== '') + 1)
  const isTable = filledWidth > 1 && filledLines.length > 1
  const kind = kindAt(start, (isTable && filledLines[0]) || [], host)
  const width = kind === 'cells' ? longest(matrix, (line) => line.length) : filledWidth
  // Each new column costs a cell in every row.
  const mostColumns = Math.floor(appConfig.maxPaddedCells / (host.rowCount() + matrix.length))
  const newWidth = kind === 'cells' ? 0 : Math.min(width, mostColumns)
  const room = Math.max(host.columnCount() - start.col, newWidth)
  return {
    kind,
    start,
    lines: kind === 'overwrite' || kind === 'append' ? filledLines : matrix,
    columnCount: Math.min(width, room),
    ignoredColumns: Math.max(0, width - room),
  }
}

/** Below the first row, only headers that the sheet has prove that a table begins with its own. */
function kindAt(
  { row, col }: CellPosition,
  tableHeaders: readonly string[],
  host: ClipboardHost,
): PasteKind {
  if (row === 0) return col === 0 && tableHeaders.length > 0 ? 'overwrite' : 'columns'
  const headers = new Set(tableHeaders.map((text) => text.trim()).filter(Boolean))
  const names = positionsFrom(0, host.columnCount()).map((column) => host.readCell(0, column))
  const shared = new Set(names.map((name) => name.trim()).filter((name) => headers.has(name)))
  if (shared.size < 2) return 'cells'
  if (row >= host.rowCount()) return 'append'
  return col === 0 ? 'overwrite' : 'cells'
}

function longest(
  matrix: readonly (readonly string[])[],
  lengthOf: (line: readonly string[]) => number,
): number {
  return matrix.reduce((length, line) => Math.max(length, lengthOf(line)), 0)
}
