import { findColumnIndexAt, getColumnOffset, type ColumnLayout } from './columnLayout'
import { clamp } from '../../clamp'
import { finiteOr } from './finiteOr'
import type { RowLayout } from './rowLayout'
import {
  DEFAULT_COLUMN_BUFFER,
  DEFAULT_ROW_BUFFER,
  FROZEN_COLUMNS_WIDTH,
  ROW_HEIGHT,
} from './sizes'

/** The cells to draw, without the frozen ones, and where their block begins. */
export interface VisibleRange {
  readonly startRowIndex: number
  readonly endRowIndex: number
  readonly startColIndex: number
  readonly endColIndex: number
  readonly offsetY: number
  readonly offsetX: number
}

/** One number holds for both axes. */
type RangeBuffer = number | { readonly rows?: number; readonly cols?: number }

export function getVisibleRange(
  scrollTop: number,
  scrollLeft: number,
  viewportWidth: number,
  viewportHeight: number,
  columns: ColumnLayout,
  rows: RowLayout,
  buffer?: RangeBuffer,
): VisibleRange {
  const spare = normalizeBuffer(buffer)
  const height = Math.max(0, finiteOr(viewportHeight, 0))
  const width = Math.max(0, finiteOr(viewportWidth, 0) - FROZEN_COLUMNS_WIDTH)
  const top = clamp(finiteOr(scrollTop, 0), 0, rows.totalHeight - height)
  const left = clamp(finiteOr(scrollLeft, 0), 0, columns.totalWidth - width)

  const rowIndexes = withBuffer(
    Math.floor((top + rows.frozenHeight) / ROW_HEIGHT),
    Math.floor(Math.max(top, top + height - 1) / ROW_HEIGHT),
    spare.rows,
    { first: rows.frozenRowCount, last: Math.max(0, rows.totalRowCount - 1) },
  )
  const colIndexes = withBuffer(
    findColumnIndexAt(columns, left + columns.frozenWidth),
    findColumnIndexAt(columns, Math.max(left, left + width - 1)),
    spare.cols,
    { first: columns.frozenColCount, last: Math.max(0, columns.totalColCount - 1) },
  )
  return {
    startRowIndex: rowIndexes.start,
    endRowIndex: rowIndexes.end,
    startColIndex: colIndexes.start,
    endColIndex: colIndexes.end,
    offsetY: rowIndexes.start * ROW_HEIGHT,
    offsetX: getColumnOffset(columns, colIndexes.start),
  }
}

function normalizeBuffer(buffer?: RangeBuffer): { rows: number; cols: number } {
  const { rows = DEFAULT_ROW_BUFFER, cols = DEFAULT_COLUMN_BUFFER } =
    typeof buffer === 'number' ? { rows: buffer, cols: buffer } : (buffer ?? {})
  return {
    rows: Math.max(0, Math.floor(finiteOr(rows, DEFAULT_ROW_BUFFER))),
    cols: Math.max(0, Math.floor(finiteOr(cols, DEFAULT_COLUMN_BUFFER))),
  }
}

function withBuffer(
  firstVisible: number,
  lastVisible: number,
  spare: number,
  bounds: { first: number; last: number },
): { start: number; end: number } {
  const start = clamp(firstVisible - spare, bounds.first, bounds.last)
  return { start, end: clamp(lastVisible + spare, start, bounds.last) }
}
