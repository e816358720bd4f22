import type { WorkBook } from '@e965/xlsx'
import { cellText } from './formats/cellText'
import { fillMergedAreas, type CellRows } from './mergedAreas'
import { assertPaddingBounded } from './paddingLimit'

/** No spreadsheet program has more rows; a file can still name any. */
const MAX_ROWS = 1_048_576
const NO_CELLS: readonly string[] = []

/** The texts of the used range. Each row ends with its last cell; one without any is empty. */
export function worksheetRows(workbook: WorkBook, sheetName: string): (readonly string[])[] {
  const { '!data': cellRows = [], '!merges': areas = [] } = workbook.Sheets[sheetName] ?? {}
  if (cellRows.length > MAX_ROWS) throw new RangeError('The sheet has more rows than can be.')
  fillMergedAreas(cellRows, areas)
  const range = usedRange(cellRows)
  if (!range) return []
  assertPaddingBounded(range)

  const { firstRow, firstColumn } = range
  const dates = { is1904: workbook.Workbook?.WBProps?.date1904 === true }
  return Array.from(cellRows.slice(firstRow), (row) =>
    row
      ? Array.from(row.slice(firstColumn), (cell) => (cell ? cellText(cell, dates) : ''))
      : NO_CELLS,
  )
}

/** From the cells that are there: the range that a file claims may be stale, or that of its formats. */
function usedRange(cellRows: CellRows) {
  const range = {
    firstRow: Infinity,
    firstColumn: Infinity,
    lastColumn: 0,
    rowCount: 0,
    cellCount: 0,
  }
  cellRows.forEach((row, index) => {
    const columns = Object.keys(row ?? [])
    if (columns.length === 0) return
    range.firstRow = Math.min(range.firstRow, index)
    range.firstColumn = Math.min(range.firstColumn, Number(columns[0]))
    range.lastColumn = Math.max(range.lastColumn, Number(columns.at(-1)))
    range.rowCount += 1
    range.cellCount += columns.length
  })
  return range.rowCount === 0 ? null : range
}
