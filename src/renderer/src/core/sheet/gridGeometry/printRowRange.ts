import { appConfig } from '@/config/appConfig'
import { countDeletedBelow, restoreIndexAfterDelete, shiftIndexForInsert } from './indexShifts'

/** As users see it: the column names are row 1. */
export const FIRST_DATA_ROW_NUMBER = appConfig.sheetDataRowOffset

/** Sheet row numbers, both included. An end below the start means no row at all, and stays so. */
export interface PrintRowRange {
  readonly start: number
  readonly end: number
}

/** `at` and all positions below are store indexes: the first data row is 0. */
export function rowRangeAfterInsert(
  range: PrintRowRange,
  at: number,
  count: number,
): PrintRowRange {
  return mapRange(range, (index) => shiftIndexForInsert(index, at, count))
}

export function rowRangeAfterDelete(
  range: PrintRowRange,
  deleted: readonly number[],
): PrintRowRange {
  if (isEmpty(range)) return range
  const { start, end } = range
  return {
    start: start - countDeletedBelow(start - FIRST_DATA_ROW_NUMBER, deleted),
    // The last row counts too: without it the range ends one row earlier.
    end: end - countDeletedBelow(end - FIRST_DATA_ROW_NUMBER + 1, deleted),
  }
}

export function rowRangeRestoreAfterDelete(
  range: PrintRowRange,
  deleted: readonly number[],
): PrintRowRange {
  return mapRange(range, (index) => restoreIndexAfterDelete(index, deleted))
}

function mapRange(range: PrintRowRange, shift: (index: number) => number): PrintRowRange {
  if (isEmpty(range)) return range
  const shiftNumber = (row: number) => shift(row - FIRST_DATA_ROW_NUMBER) + FIRST_DATA_ROW_NUMBER
  return { start: shiftNumber(range.start), end: shiftNumber(range.end) }
}

function isEmpty({ start, end }: PrintRowRange): boolean {
  return end < start
}
