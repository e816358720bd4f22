import { isBlankRow } from '@/core/sheetFiles/parsedImport'
import type { ImportState } from './prepareImport'

/**
 * The cells of a table that brings the rows of the sheet back: the same codes below the same headers.
 * Null for another table.
 */
export function correctedCells(
  { columns, rows, printConfig }: ImportState,
  [headers = [], ...lines]: readonly (readonly string[])[],
) {
  const codeColumn = columns.findIndex(({ key }) => key === printConfig.barcodeColumnKey)
  const filled = [...rows.entries()].filter(([, { cells }]) => !isBlankRow(cells))
  const isSame =
    headers.every((name, index) => name === columns[index]?.name) &&
    lines.some((cells) => cells[codeColumn]) &&
    lines.length === filled.length &&
    filled.every(([, { cells }], line) => cells[codeColumn] === lines[line]?.[codeColumn])
  if (!isSame) return null
  return filled.flatMap(([rowIndex], line) =>
    headers.map((_, colIndex) => ({ rowIndex, colIndex, value: lines[line]?.[colIndex] ?? '' })),
  )
}
