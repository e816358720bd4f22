import type { WorkBook } from '@e965/xlsx'
import { cellText } from './formats/cellText'
import { fillMergedAreas, type CellRows } from './mergedAreas'
import { assertPaddingBounded } from './paddingLimit'

/** No spreadsheet program has more rows; a file can still name any. */
const MAX_ROWS = 1_048_576

/** The texts of the used range. Each row ends with its last cell; one without any is empty. */
export function worksheetRows(
  workbook: WorkBook,
  sheetName: string,
  firstRowIsHeader = true,
): (readonly string[])[] {
  const { '!data': cellRows = [], '!merges': areas = [] } = workbook.Sheets[sheetName] ?? {}
  if (cellRows.length > MAX_ROWS) throw new RangeError('The sheet has more rows than can be.')
  fillMergedAreas(cellRows, areas, firstRowIsHeader)
  const range = usedRange(cellRows)
  if (!range) return []
  assertPaddingBounded(range)

  const { firstRow, firstColumn } = range
  const dates = { is1904: workbook.Workbook?.WBProps?.date1904 === true }
  return Array.from(cellRows.slice(firstRow), (row = []) =>
    Array.from(row.slice(firstColumn), (cell) => (cell ? cellText(cell, dates) : '')),
  )
}

/** Those of a sheet's rows that a filter or its owner hides. */
export function hiddenOf<Row>(
  rows: readonly Row[],
  { Sheets, bookType }: WorkBook,
  sheetName: string,
): ReadonlySet<Row> {
  // In symbolic links the reader takes each row with a format of its own for a hidden one.
  if (bookType === 'sylk') return new Set()
  const { '!data': cellRows = [], '!rows': rowInfo = [] } = Sheets[sheetName] ?? {}
  // Both end with the last row of the sheet.
  const firstRow = cellRows.length - rows.length
  return new Set(rows.filter((_, index) => rowInfo[firstRow + index]?.hidden))
}

/** From the cells that are there: the range that a file claims may be stale, or that of its formats. */
function usedRange(cellRows: CellRows) {
  let [firstRow, firstColumn, lastColumn] = [Infinity, Infinity, 0]
  let [rowCount, cellCount] = [0, 0]
  cellRows.forEach((row, index) => {
    const columns = Object.keys(row ?? [])
    if (columns.length === 0) return
    firstRow = Math.min(firstRow, index)
    firstColumn = Math.min(firstColumn, Number(columns[0]))
    lastColumn = Math.max(lastColumn, Number(columns.at(-1)))
    rowCount += 1
    cellCount += columns.length
  })
  return rowCount === 0 ? null : { firstRow, firstColumn, lastColumn, rowCount, cellCount }
}
