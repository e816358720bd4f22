import { findColumnIndexAt, getColumnOffset, type ColumnLayout } from './columnLayout'
import { finiteOr } from './finiteOr'
import { DEFAULT_RESIZE_TOLERANCE } from './sizes'

/** The column whose right edge is under the pointer in the row of column letters. */
export function getResizeHandleAt(
  headerX: number,
  scrollLeft: number,
  layout: ColumnLayout,
  tolerance = DEFAULT_RESIZE_TOLERANCE,
): number | null {
  const { dataColCount, frozenColCount, frozenWidth } = layout
  if (!Number.isFinite(headerX)) return null
  const reach = Math.max(0, finiteOr(tolerance, DEFAULT_RESIZE_TOLERANCE))
  // Up to here the frozen columns cover every scrolled edge within reach.
  if (frozenColCount > 0 && headerX <= frozenWidth + reach) {
    return nearestBoundary(layout, headerX, reach, 0, frozenColCount - 1)
  }
  const contentX = headerX + finiteOr(scrollLeft, 0)
  return nearestBoundary(layout, contentX, reach, frozenColCount, dataColCount - 1)
}

/** The column whose right edge is nearest, among the two edges around a position. */
function nearestBoundary(
  layout: ColumnLayout,
  contentX: number,
  tolerance: number,
  firstColumn: number,
  lastColumn: number,
): number | null {
  const distanceTo = (column: number) => Math.abs(contentX - getColumnOffset(layout, column + 1))
  const colIndex = findColumnIndexAt(layout, contentX)
  const [nearest] = [colIndex - 1, colIndex]
    .filter((column) => column >= firstColumn && column <= lastColumn)
    .filter((column) => distanceTo(column) <= tolerance)
    .toSorted((a, b) => distanceTo(a) - distanceTo(b))
  return nearest ?? null
}
