/*
 * Works out where the columns of the grid lie and finds the column at a horizontal position.
 * buildColumnLayout adds up the widths once, and the other functions read only the layout it
 * returns. Data columns have their own widths and are looked up in the offsets; the blank ones
 * after them share one width and are calculated.
 */
import { countBlankSlots } from './blankSlots'
import { clampColumnWidth } from './columnWidths'
import { clamp } from '../../clamp'
import { finiteOr } from './finiteOr'
import { DEFAULT_COLUMN_WIDTH, FROZEN_COLUMNS_WIDTH } from './sizes'

export interface ColumnLayout {
  /** The left edge of each column and the right edge of the last. */
  readonly offsets: readonly number[]
  readonly totalDataWidth: number
  readonly blankColCount: number
  readonly blankColWidth: number
  readonly totalWidth: number
  readonly dataColCount: number
  readonly totalColCount: number
  readonly frozenColCount: number
  readonly frozenWidth: number
}

/** `viewportWidth` is that of the whole grid, with its index pane. */
export function buildColumnLayout(
  columns: readonly { readonly width: number }[],
  viewportWidth: number,
  frozenColumnCount = 0,
): ColumnLayout {
  // There is one more offset than columns: widths of 100 and 150, if clamping leaves them so, give
  // 0, 100, 250.
  const offsets = [0]
  let totalDataWidth = 0
  for (const { width } of columns) {
    totalDataWidth += clampColumnWidth(width)
    offsets.push(totalDataWidth)
  }
  const availableWidth = Math.max(0, finiteOr(viewportWidth, 0) - FROZEN_COLUMNS_WIDTH)
  const blankColCount = countBlankSlots(totalDataWidth, availableWidth, DEFAULT_COLUMN_WIDTH)
  // The count may not pass the number of data columns, so the frozen width is always one of the
  // offsets.
  const frozenColCount = clamp(Math.floor(finiteOr(frozenColumnCount, 0)), 0, columns.length)
  return {
    offsets,
    totalDataWidth,
    blankColCount,
    blankColWidth: DEFAULT_COLUMN_WIDTH,
    totalWidth: totalDataWidth + blankColCount * DEFAULT_COLUMN_WIDTH,
    dataColCount: columns.length,
    totalColCount: columns.length + blankColCount,
    frozenColCount,
    frozenWidth: offsets[frozenColCount] ?? 0,
  }
}

/** An edge belongs to the column on its right. */
export function findColumnIndexAt(layout: ColumnLayout, contentX: number): number {
  const { offsets, totalDataWidth, blankColWidth, dataColCount, totalColCount } = layout
  if (!Number.isFinite(contentX) || contentX <= 0) return 0
  // The right edge of the last data column already belongs to the first blank one. Past this
  // branch there is at least one data column, which the search below relies on.
  if (contentX >= totalDataWidth) {
    const blankIndex = Math.floor((contentX - totalDataWidth) / blankColWidth)
    return clamp(dataColCount + blankIndex, 0, totalColCount - 1)
  }
  let low = 0
  let high = dataColCount - 1
  while (low < high) {
    // Rounding up is needed for the loop to end: with low 0 and high 1, rounding down would give 0
    // and leave low where it is. At 100 in offsets 0, 100, 250 the middle is 1, and column 1 is
    // found.
    const middle = Math.ceil((low + high) / 2)
    if ((offsets[middle] ?? 0) <= contentX) low = middle
    else high = middle - 1
  }
  return low
}

export function getColumnOffset(layout: ColumnLayout, colIndex: number): number {
  const { offsets, totalDataWidth, blankColWidth, dataColCount } = layout
  // Written as a negation so that NaN gives 0 as well.
  if (!(colIndex > 0)) return 0
  // The offsets reach up to the column count itself; beyond that each blank column adds its width.
  return offsets[colIndex] ?? totalDataWidth + (colIndex - dataColCount) * blankColWidth
}

export function getColumnWidth(layout: ColumnLayout, colIndex: number): number {
  if (!(colIndex >= 0 && colIndex < layout.totalColCount)) return 0
  // The difference of two edges gives the clamped width for a data column and the shared width for
  // a blank one.
  return getColumnOffset(layout, colIndex + 1) - getColumnOffset(layout, colIndex)
}
