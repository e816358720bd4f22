import { appConfig } from '@/config/appConfig'
import type { CellPosition } from '@/core/sheet/cellRange'
import { positionsFrom } from '@/core/sheet/data/positions'
import type { ImportMode } from '@/core/sheet/data/prepareImport'
import { isBlankRow } from '@/core/sheetFiles/parsedImport'
import type { ClipboardHost } from '../grid/gridClipboard'
import { activeRange } from './activeRange'

/** The block of cells that a paste writes. */
export interface PastePlace {
  readonly start: CellPosition
  /** Whether it begins with headers of its own. */
  readonly hasHeaders: boolean
  /** For a whole table, which comes in like a file. */
  readonly importMode: ImportMode | null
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
      hasHeaders: false,
      importMode: null,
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
  const filledWidth = longest(matrix, (line) => line.findLastIndex((text) => text !== '') + 1)
  const filledLines = matrix.filter((line) => !isBlankRow(line))
  const isTable = filledWidth > 1 && filledLines.length > 1
  const importMode = isTable ? importModeAt(start, filledLines[0] ?? [], host) : null
  const lines = importMode ? filledLines : matrix
  const hasHeaders = start.row === 0 || importMode !== null
  const width = importMode ? filledWidth : longest(matrix, (line) => line.length)
  // Each new column costs a cell in every row.
  const mostColumns = Math.floor(appConfig.maxPaddedCells / (host.rowCount() + matrix.length))
  const newWidth = hasHeaders ? Math.min(filledWidth, mostColumns) : 0
  const room = Math.max(host.columnCount() - start.col, newWidth)
  return {
    start,
    hasHeaders,
    importMode,
    rowCount: lines.length,
    columnCount: Math.min(width, room),
    ignoredColumns: Math.max(0, (hasHeaders ? filledWidth : width) - room),
    textAt: (down, right) => lines[down]?.[right] ?? '',
  }
}

/** Below the first row, only headers that the sheet has prove that a table begins with its own. */
function importModeAt(
  { row, col }: CellPosition,
  firstLine: readonly string[],
  host: ClipboardHost,
): ImportMode | null {
  if (row === 0) return col === 0 ? 'overwrite' : null
  const headers = positionsFrom(0, host.columnCount()).map((column) => host.readCell(0, column))
  const known = new Set(headers.map((name) => name.trim()).filter(Boolean))
  const found = new Set(firstLine.map((text) => text.trim()).filter((text) => known.has(text)))
  if (found.size < 2) return null
  if (row === 1 && col === 0) return 'overwrite'
  return row >= host.rowCount() ? 'append' : null
}

function longest(
  matrix: readonly (readonly string[])[],
  lengthOf: (line: readonly string[]) => number,
): number {
  return matrix.reduce((length, line) => Math.max(length, lengthOf(line)), 0)
}
