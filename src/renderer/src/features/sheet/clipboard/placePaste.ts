import { appConfig } from '@/config/appConfig'
import type { CellPosition } from '@/core/sheet/cellRange'
import { positionsFrom } from '@/core/sheet/data/positions'
import { isBlankRow } from '@/core/sheetFiles/parsedImport'
import type { ClipboardHost, PlacedPaste } from '../grid/gridClipboard'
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
  const { kind, lines } = readBlock(matrix, start, host)
  const widthOf = (line: readonly string[]) =>
    kind === 'cells' ? line.length : line.findLastIndex((text) => text !== '') + 1
  const width = lines.reduce((widest, line) => Math.max(widest, widthOf(line)), 0)
  // Each new column costs a cell in every row.
  const mostColumns = Math.floor(appConfig.maxPaddedCells / (host.rowCount() + lines.length))
  const newWidth = kind === 'cells' ? 0 : Math.min(width, mostColumns)
  const room = Math.max(host.columnCount() - start.col, newWidth)
  const columnCount = Math.min(width, room)
  return { kind, start, lines, columnCount, ignoredColumns: width - columnCount }
}

/** Two of the sheet's headers begin a table: no product is called like two columns. */
function readBlock(
  matrix: PlacedPaste['lines'],
  { row, col }: CellPosition,
  host: ClipboardHost,
): Pick<PlacedPaste, 'kind' | 'lines'> {
  const names = positionsFrom(0, host.columnCount()).map((column) =>
    host.readCell(0, column).trim(),
  )
  const filled = matrix.filter((line) => !isBlankRow(line))
  const counts = filled.map((line) => line.filter(Boolean).length)
  const most = counts.reduce((highest, count) => Math.max(highest, count), 0)
  // A title, or a customer and a date, leave most of their line empty.
  const lines = filled.slice(counts.findIndex((count) => count * 2 > most))
  const headers = new Set(lines[0]?.map((text) => text.trim()))
  const known = new Set(names.filter((name) => name && headers.has(name)))
  const isTable = lines.length > 1 && (most > 1 || names.length < 2)
  if (isTable && known.size > 1 && row >= host.rowCount()) return { kind: 'append', lines }
  // Columns may lie beside others, but not beside themselves.
  const isWhole = col === 0 || (row > 0 && names.findIndex((name) => known.has(name)) < col)
  if (isTable && isWhole && (known.size > 1 || row === 0)) return { kind: 'overwrite', lines }
  return { kind: row === 0 ? 'columns' : 'cells', lines: matrix }
}
