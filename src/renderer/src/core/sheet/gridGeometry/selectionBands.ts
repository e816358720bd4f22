import { getColumnOffset, getColumnWidth, type ColumnLayout } from './columnLayout'
import { getRowHeight, getRowOffset, type RowLayout } from './rowLayout'

/** In the coordinates of the whole, unscrolled body. */
export interface Band {
  readonly left: number
  readonly top: number
  readonly width: number
  readonly height: number
}

/** The bands that lead the eye along the row and the column of the current cell. */
export function buildSelectionGuideStyles(
  columns: ColumnLayout,
  rows: RowLayout,
  currentCell: { readonly row: number; readonly col: number } | null,
): { readonly row: Band; readonly column: Band } | null {
  if (!currentCell) return null
  const { row, col } = currentCell
  return {
    row: {
      left: 0,
      top: getRowOffset(rows, row),
      width: columns.totalWidth,
      height: getRowHeight(rows, row),
    },
    column: {
      left: getColumnOffset(columns, col),
      top: 0,
      width: getColumnWidth(columns, col),
      height: rows.totalHeight,
    },
  }
}

/** Both rows belong to the span. */
export function selectionRowSpanHeight(
  layout: RowLayout,
  firstRow: number,
  lastRow: number,
): number {
  return getRowOffset(layout, lastRow + 1) - getRowOffset(layout, firstRow)
}
