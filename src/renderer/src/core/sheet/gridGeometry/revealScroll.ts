import { getColumnOffset, getColumnWidth, type ColumnLayout } from './columnLayout'
import { getRowHeight, getRowOffset, type RowLayout } from './rowLayout'

/** The scroll position that shows a whole column. Sizes are those of the body without scroll bars. */
export function getRevealScrollLeft(
  layout: ColumnLayout,
  colIndex: number,
  scrollLeft: number,
  clientWidth: number,
): number {
  if (colIndex < layout.frozenColCount) return scrollLeft
  const left = getColumnOffset(layout, colIndex)
  const right = left + getColumnWidth(layout, colIndex)
  if (left < scrollLeft + layout.frozenWidth) return Math.max(0, left - layout.frozenWidth)
  return right > scrollLeft + clientWidth ? right - clientWidth : scrollLeft
}

/** "top" moves the row right under the frozen one even when it is in view. */
export function getRevealScrollTop(
  layout: RowLayout,
  rowIndex: number,
  scrollTop: number,
  clientHeight: number,
  alignment: 'nearest' | 'top' = 'nearest',
): number {
  if (rowIndex < layout.frozenRowCount) return scrollTop
  const top = getRowOffset(layout, rowIndex)
  const bottom = top + getRowHeight(layout, rowIndex)
  if (alignment === 'top' || top < scrollTop + layout.frozenHeight) {
    return Math.max(0, top - layout.frozenHeight)
  }
  return bottom > scrollTop + clientHeight ? bottom - clientHeight : scrollTop
}
