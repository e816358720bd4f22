import { findColumnIndexAt, getColumnOffset, type ColumnLayout } from './columnLayout'
import { getRowOffset, type RowLayout } from './rowLayout'
import { ROW_HEIGHT } from './sizes'

export interface GridHit {
  readonly rowIndex: number
  readonly colIndex: number
  readonly isBlankRow: boolean
  readonly isBlankCol: boolean
}

/** The cell under a point measured from the corner of the visible body. */
export function hitTest(
  x: number,
  y: number,
  scrollTop: number,
  scrollLeft: number,
  columns: ColumnLayout,
  rows: RowLayout,
): GridHit | null {
  if (!isInside(x, Infinity) || !isInside(y, Infinity)) return null
  const contentX = toContentX(x, scrollLeft, columns)
  const contentY = toContentY(y, scrollTop, rows)
  if (!isInside(contentX, columns.totalWidth) || !isInside(contentY, rows.totalHeight)) return null
  const rowIndex = Math.floor(contentY / ROW_HEIGHT)
  const colIndex = findColumnIndexAt(columns, contentX)
  return {
    rowIndex,
    colIndex,
    isBlankRow: rowIndex > rows.dataRowCount,
    isBlankCol: colIndex >= columns.dataColCount,
  }
}

/** False also for a coordinate that is not a number. */
function isInside(position: number, size: number): boolean {
  return position >= 0 && position < size
}

/** Frozen columns do not scroll. */
function toContentX(x: number, scrollLeft: number, { frozenWidth }: ColumnLayout): number {
  return x < frozenWidth ? x : x + scrollLeft
}

function toContentY(y: number, scrollTop: number, { frozenHeight }: RowLayout): number {
  return y < frozenHeight ? y : y + scrollTop
}

export function getColumnScreenLeft(
  layout: ColumnLayout,
  colIndex: number,
  scrollLeft: number,
): number {
  const left = getColumnOffset(layout, colIndex)
  return colIndex < layout.frozenColCount ? left : left - scrollLeft
}

export function getRowScreenTop(layout: RowLayout, rowIndex: number, scrollTop: number): number {
  const top = getRowOffset(layout, rowIndex)
  return rowIndex < layout.frozenRowCount ? top : top - scrollTop
}
