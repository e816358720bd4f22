import type { ImportState } from './prepareImport'

/** Whether a table is that of the sheet, corrected: the same codes below the same headers. */
export function bringsRowsBack(
  { columns, rows, printConfig }: ImportState,
  headers: readonly string[],
  lines: readonly (readonly string[])[],
): boolean {
  const codeColumn = columns.findIndex(({ key }) => key === printConfig.barcodeColumnKey)
  return (
    headers.every((name, index) => name === columns[index]?.name) &&
    lines.some((cells) => cells[codeColumn]) &&
    lines.length === rows.length &&
    lines.every((cells, index) => cells[codeColumn] === rows[index]?.cells[codeColumn])
  )
}
