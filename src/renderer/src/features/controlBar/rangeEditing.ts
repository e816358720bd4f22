import { rowNumberOf, type PrintRange } from '@/core/quantity/printRange'
import type { RangeMode } from '@/core/document/records'

export type RangeBound = 'rangeStart' | 'rangeEnd'
type Bounds = Pick<PrintRange, RangeBound>

export const FIRST_DATA_ROW = rowNumberOf(0)

/** An empty range stands for all rows until the user gives numbers. */
export function shownBounds({ rangeStart, rangeEnd }: Bounds, lastRow: number): Bounds {
  const isEmpty = rangeEnd < rangeStart
  return isEmpty ? { rangeStart: FIRST_DATA_ROW, rangeEnd: lastRow } : { rangeStart, rangeEnd }
}

export function withMode(range: PrintRange, rangeMode: RangeMode, lastRow: number): PrintRange {
  const { rangeStart, rangeEnd } = range
  if (rangeMode !== 'rows') return { rangeMode, rangeStart, rangeEnd }
  if (rangeEnd < rangeStart) return { rangeMode, ...shownBounds(range, lastRow) }
  return { rangeMode, rangeStart: rowIn(rangeStart, lastRow), rangeEnd: rowIn(rangeEnd, lastRow) }
}

/** A start behind the end changes places with it. */
export function withBounds(range: PrintRange, typed: Partial<Bounds>, lastRow: number): PrintRange {
  const { rangeStart, rangeEnd } = { ...shownBounds(range, lastRow), ...typed }
  return {
    rangeMode: range.rangeMode,
    rangeStart: Math.min(rangeStart, rangeEnd),
    rangeEnd: Math.max(rangeStart, rangeEnd),
  }
}

/** The row next to a number that was typed. */
export function rowIn(value: number, lastRow: number): number {
  return Math.min(Math.max(Math.round(value), FIRST_DATA_ROW), lastRow)
}
