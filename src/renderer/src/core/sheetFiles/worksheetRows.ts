import { utils, type CellObject, type WorkSheet } from '@e965/xlsx'

/** The used range as the texts that its cells show; rows without any cell are empty lists. */
export function worksheetRows(sheet: WorkSheet | undefined): string[][] {
  const range = sheet?.['!ref']
  if (!range) return []
  const { s: start, e: end } = utils.decode_range(range)
  const cellsByRow: readonly (readonly (CellObject | undefined)[] | undefined)[] =
    sheet['!data'] ?? []
  const usedRows = cellsByRow.slice(start.r, end.r + 1)
  // Formats alone can stretch the range to the last of 16,384 columns.
  const columnCount = usedRows.reduce((widest, row) => Math.max(widest, row?.length ?? 0), 0)
  return Array.from(usedRows, (row) =>
    row
      ? Array.from({ length: columnCount - start.c }, (_, index) => cellText(row[start.c + index]))
      : [],
  )
}

function cellText(cell: CellObject | undefined): string {
  if (!cell) return ''
  return isShortenedNumber(cell) ? String(cell.v) : (cell.w ?? String(cell.v ?? ''))
}

/** Without a format of its own a barcode of 13 digits shows as 6.90123E+12. */
function isShortenedNumber({ v: value, w: shown = '' }: CellObject): boolean {
  return Number.isSafeInteger(value) && shown.includes('E+')
}
