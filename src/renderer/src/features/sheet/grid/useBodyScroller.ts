import type { ShallowRef } from 'vue'
import { clamp } from '@/core/clamp'
import {
  getColumnScreenLeft,
  getRevealScrollLeft,
  getRevealScrollTop,
  getRowHeight,
  getRowScreenTop,
  hitTest,
  type ColumnLayout,
  type GridHit,
  type RowLayout,
} from '@/core/sheet/gridGeometry'

export interface ClientPoint {
  readonly clientX: number
  readonly clientY: number
}

interface BodyLayouts {
  readonly columnLayout: ColumnLayout
  readonly rowLayout: RowLayout
}

export type BodyScroller = ReturnType<typeof useBodyScroller>

/** Between points of the window and cells of the scrolled body. */
export function useBodyScroller(
  scroller: Readonly<ShallowRef<HTMLElement | null>>,
  layouts: BodyLayouts,
) {
  /** Null on a scroll bar and outside the grid. */
  function cellAt(point: ClientPoint): GridHit | null {
    const place = placeOf(point)
    return place?.isInside ? cellUnder(place) : null
  }

  /** The cell nearest to a point that may have left the body. */
  function cellNear(point: ClientPoint): GridHit | null {
    const place = placeOf(point)
    if (!place) return null
    const { clientWidth, clientHeight } = place.body
    return cellUnder({
      ...place,
      x: clamp(place.x, 0, clientWidth - 1),
      y: clamp(place.y, 0, clientHeight - 1),
    })
  }

  function placeOf({ clientX, clientY }: ClientPoint) {
    const body = scroller.value
    if (!body) return null
    const { left, top } = body.getBoundingClientRect()
    const x = clientX - left
    const y = clientY - top
    return { body, x, y, isInside: x < body.clientWidth && y < body.clientHeight }
  }

  function cellUnder({ body, x, y }: { body: HTMLElement; x: number; y: number }): GridHit | null {
    const { columnLayout, rowLayout } = layouts
    return hitTest(x, y, body.scrollTop, body.scrollLeft, columnLayout, rowLayout)
  }

  function ensureCellVisible(
    row: number,
    col: number,
    alignment: 'nearest' | 'top' = 'nearest',
  ): void {
    const body = scroller.value
    if (!body) return
    const { scrollTop, scrollLeft, clientWidth, clientHeight } = body
    const { columnLayout, rowLayout } = layouts
    const top = getRevealScrollTop(rowLayout, row, scrollTop, clientHeight, alignment)
    const left = getRevealScrollLeft(columnLayout, col, scrollLeft, clientWidth)
    if (top !== scrollTop) body.scrollTop = top
    if (left !== scrollLeft) body.scrollLeft = left
  }

  /** Where a menu for this cell hangs: its lower left corner in the window. */
  function cellClientAnchor(row: number, col: number): { x: number; y: number } | null {
    ensureCellVisible(row, col)
    const body = scroller.value
    if (!body) return null
    const { left, top } = body.getBoundingClientRect()
    const { columnLayout, rowLayout } = layouts
    const cellLeft = getColumnScreenLeft(columnLayout, col, body.scrollLeft)
    const cellTop = getRowScreenTop(rowLayout, row, body.scrollTop)
    return { x: left + Math.max(0, cellLeft), y: top + cellTop + getRowHeight(rowLayout, row) }
  }

  return { cellAt, cellNear, ensureCellVisible, cellClientAnchor }
}
