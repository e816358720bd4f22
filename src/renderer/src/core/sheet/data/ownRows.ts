import { isBlankRow } from '@/core/sheetFiles/parsedImport'
import { positionsFrom } from './positions'
import type { ImportState } from './prepareImport'

/**
 * The places of a table's rows in the sheet, or among these ones, where it only corrects them: the same
 * codes below the same headers. Without codes the first column names the products, and two others may
 * differ, as quantities and prices do.
 */
export function findOwnRows(
  { columns, rows, printConfig }: ImportState,
  rowIndexes: readonly number[],
  [headers = [], ...lines]: readonly (readonly string[])[],
): readonly number[] | undefined {
  if (!headers.every((name, index) => name === columns[index]?.name)) return undefined
  const codeColumn = columns.findIndex(({ key }) => key === printConfig.barcodeColumnKey)
  const hasCodes = lines.some((cells) => cells[codeColumn])
  const isOwn = (places: readonly number[]) => {
    const corrected = positionsFrom(0, headers.length).filter((column) =>
      places.some((place, line) => rows[place]?.cells[column] !== lines[line]?.[column]),
    )
    if (hasCodes) return !corrected.includes(codeColumn)
    return !corrected.includes(0) && corrected.length < 3
  }
  return [positionsFrom(0, rows.length), rowIndexes]
    .map((places) => places.filter((rowIndex) => !isBlankRow(rows[rowIndex]?.cells ?? [])))
    .find((places) => places.length === lines.length && isOwn(places))
}
