import { isBlankRow } from '@/core/sheetFiles/parsedImport'
import { positionsFrom } from './positions'
import type { ImportState } from './prepareImport'

/**
 * The places of a table's rows in the sheet, or in what a filter shows of it, where it only corrects
 * them: the same codes below the same headers.
 */
export function findOwnRows(
  { columns, rows, printConfig }: ImportState,
  shownRowIndexes: readonly number[],
  [headers = [], ...lines]: readonly (readonly string[])[],
): readonly number[] | undefined {
  const codeColumn = columns.findIndex(({ key }) => key === printConfig.barcodeColumnKey)
  const hasHeaders = headers.every((name, index) => name === columns[index]?.name)
  if (!hasHeaders || !lines.some((cells) => cells[codeColumn])) return undefined
  const isSame = (rowIndex: number, line: number) =>
    rows[rowIndex]?.cells[codeColumn] === lines[line]?.[codeColumn]
  return [positionsFrom(0, rows.length), shownRowIndexes]
    .map((places) => places.filter((rowIndex) => !isBlankRow(rows[rowIndex]?.cells ?? [])))
    .find((places) => places.length === lines.length && places.every(isSame))
}
