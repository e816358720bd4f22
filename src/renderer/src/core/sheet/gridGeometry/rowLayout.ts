import { countBlankSlots } from './blankSlots'
import { finiteOr } from './finiteOr'
import { ROW_HEIGHT } from './sizes'

/** Row 0 holds the column names; the data rows shown follow, then blank rows. */
export interface RowLayout {
  readonly headerRowHeight: number
  readonly dataRowHeight: number
  readonly totalDataHeight: number
  readonly blankRowCount: number
  readonly totalHeight: number
  readonly dataRowCount: number
  readonly totalRowCount: number
  readonly frozenRowCount: 0 | 1
  readonly frozenHeight: number
}

/** `viewportHeight` is that of the grid without its row of column letters. */
export function buildRowLayout(
  dataRowCount: number,
  viewportHeight: number,
  isNamesRowFrozen = false,
): RowLayout {
  const shownRows = Math.max(0, Math.floor(finiteOr(dataRowCount, 0)))
  const totalDataHeight = (shownRows + 1) * ROW_HEIGHT
  const blankRowCount = countBlankSlots(totalDataHeight, viewportHeight, ROW_HEIGHT)
  return {
    headerRowHeight: ROW_HEIGHT,
    dataRowHeight: ROW_HEIGHT,
    totalDataHeight,
    blankRowCount,
    totalHeight: totalDataHeight + blankRowCount * ROW_HEIGHT,
    dataRowCount: shownRows,
    totalRowCount: shownRows + 1 + blankRowCount,
    frozenRowCount: isNamesRowFrozen ? 1 : 0,
    frozenHeight: isNamesRowFrozen ? ROW_HEIGHT : 0,
  }
}

export function getRowOffset(layout: RowLayout, rowIndex: number): number {
  if (!(rowIndex > 0)) return 0
  return layout.headerRowHeight + (rowIndex - 1) * layout.dataRowHeight
}

export function getRowHeight(layout: RowLayout, rowIndex: number): number {
  return rowIndex === 0 ? layout.headerRowHeight : layout.dataRowHeight
}
