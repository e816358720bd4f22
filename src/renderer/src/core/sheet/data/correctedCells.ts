import { isBlankRow } from '@/core/sheetFiles/parsedImport'
import { positionsFrom } from './positions'
import type { ImportState } from './prepareImport'

/**
 * The cells of a table that brings back the rows of the sheet, or those that are shown: the same codes
 * below the same headers. Null for another table.
 */
export function correctedCells(
  { columns, rows, printConfig }: ImportState,
  shownRowIndexes: readonly number[],
  [headers = [], ...lines]: readonly (readonly string[])[],
) {
  const codeColumn = columns.findIndex(({ key }) => key === printConfig.barcodeColumnKey)
  const codes = lines.map((cells) => cells[codeColumn])
  const hasHeaders = headers.every((name, index) => name === columns[index]?.name)
  if (!hasHeaders || !codes.some(Boolean)) return null
  const places = [positionsFrom(0, rows.length), shownRowIndexes]
    .map((indexes) => indexes.filter((index) => !isBlankRow(rows[index]?.cells ?? [])))
    .find(
      (indexes) =>
        indexes.length === codes.length &&
        indexes.every((index, line) => rows[index]?.cells[codeColumn] === codes[line]),
    )
  return places?.flatMap((rowIndex, line) =>
    headers.map((_, colIndex) => ({ rowIndex, colIndex, value: lines[line]?.[colIndex] ?? '' })),
  )
}
