/*
 * Decides whether a row is printed under the chosen range: all rows, the ticked ones, or a span of
 * row numbers.
 */
import { appConfig } from '@/config/appConfig'
import type { PrintConfig, SheetRow } from '../document/records'

export type PrintRange = Pick<PrintConfig, 'rangeMode' | 'rangeStart' | 'rangeEnd'>

export function isInPrintRange(
  { rangeMode, rangeStart, rangeEnd }: PrintRange,
  rowIndex: number,
  row: Pick<SheetRow, 'checked'> | undefined,
): boolean {
  if (rangeMode === 'all') return true
  // A missing row counts as not ticked.
  if (rangeMode === 'checked') return row?.checked === true
  const rowNumber = rowNumberOf(rowIndex)
  // Both ends belong to the range; a start beyond the end leaves no row.
  return rowNumber >= rangeStart && rowNumber <= rangeEnd
}

/** As the user counts: the column names are row 1. */
export function rowNumberOf(rowIndex: number): number {
  return rowIndex + appConfig.sheetDataRowOffset
}
