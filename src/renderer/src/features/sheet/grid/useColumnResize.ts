import { onScopeDispose, readonly, shallowRef } from 'vue'
import {
  AUTOFIT_MAX_WIDTH,
  CELL_PADDING,
  clampColumnWidth,
  getColumnOffset,
  getColumnWidth,
  getResizeHandleAt,
  HEADER_FILTER_ALLOWANCE,
  headerContentWidth,
  MIN_COLUMN_WIDTH,
  type ColumnLayout,
} from '@/core/sheet/gridGeometry'
import { gridTextMeasure } from '@/stores/sheet/headerMeasure'

export type ColumnResize = ReturnType<typeof useColumnResize>

export interface ColumnProbe {
  readonly header: string
  readonly cells: readonly string[]
}

/** An edge being dragged. */
export interface ResizeSession {
  readonly colIndex: number
  /** Where the edge is now, in content coordinates. */
  readonly boundaryX: number
}

interface ResizeHost {
  readonly columnLayout: () => ColumnLayout
  readonly scrollLeft: () => number
  readonly probeColumn: (colIndex: number) => ColumnProbe
  readonly onCommit: (colIndex: number, widthPx: number) => void
}

export function useColumnResize(host: ResizeHost) {
  const session = shallowRef<ResizeSession | null>(null)
  let tracking: AbortController | null = null

  function handleAt(headerX: number): number | null {
    return getResizeHandleAt(headerX, host.scrollLeft(), host.columnLayout())
  }

  function begin({ clientX: startX }: MouseEvent, colIndex: number): void {
    if (session.value) return
    const left = getColumnOffset(host.columnLayout(), colIndex)
    const startWidth = getColumnWidth(host.columnLayout(), colIndex)
    const widthAt = ({ clientX }: MouseEvent) => clampColumnWidth(startWidth + clientX - startX)

    session.value = { colIndex, boundaryX: left + startWidth }
    document.documentElement.style.cursor = 'col-resize'
    tracking = new AbortController()
    const { signal } = tracking
    window.addEventListener(
      'mousemove',
      (event) => (session.value = { colIndex, boundaryX: left + widthAt(event) }),
      { signal },
    )
    window.addEventListener(
      'mouseup',
      (event) => {
        end()
        const width = widthAt(event)
        if (width !== startWidth) host.onCommit(colIndex, width)
      },
      { signal },
    )
  }

  function end(): void {
    if (!session.value) return
    tracking?.abort()
    document.documentElement.style.cursor = ''
    session.value = null
  }

  function autoFit(colIndex: number): void {
    const measureHeader = gridTextMeasure('header')
    const measureCell = gridTextMeasure('cell')
    if (!measureHeader || !measureCell) return
    const { header, cells } = host.probeColumn(colIndex)
    const headerWidth = headerContentWidth(measureHeader(header), HEADER_FILTER_ALLOWANCE)
    const cellWidth = Math.ceil(widestText(cells, measureCell)) + 2 * CELL_PADDING
    const width = Math.max(MIN_COLUMN_WIDTH, headerWidth, cellWidth)
    host.onCommit(colIndex, Math.min(width, AUTOFIT_MAX_WIDTH))
  }

  onScopeDispose(end)

  return { session: readonly(session), handleAt, begin, end, autoFit }
}

/** Goes no further than the widest column: measuring each of 20,000 long texts would be felt. */
function widestText(texts: readonly string[], measure: (text: string) => number): number {
  let widest = 0
  for (const text of new Set(texts)) {
    if (widest >= AUTOFIT_MAX_WIDTH) break
    if (text !== '') widest = Math.max(widest, measure(text))
  }
  return widest
}
