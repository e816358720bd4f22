import { onScopeDispose, type ShallowRef } from 'vue'
import type { RowLayout } from '@/core/sheet/gridGeometry'
import type { SheetSelection } from '../selection/useSelection'
import { autoScrollStep, MIN_DRAG_PX } from './autoScroll'
import type { BodyScroller, ClientPoint } from './useBodyScroller'

interface DragHost {
  readonly scroller: Readonly<ShallowRef<HTMLElement | null>>
  readonly cellNear: BodyScroller['cellNear']
  readonly selection: () => SheetSelection
  readonly rowLayout: () => RowLayout
}

/** Whole rows and columns are dragged over their numbers and letters. */
type Dragged = 'cells' | 'rows' | 'columns'

/** A selection dragged with the mouse, which scrolls on near the edges of the body. A click is none. */
export function useDragSelection({ scroller, cellNear, selection, rowLayout }: DragHost) {
  /** Ends the listeners of the running drag. */
  let tracking: AbortController | null = null
  let dragged: Dragged = 'cells'
  let press: ClientPoint = { clientX: 0, clientY: 0 }
  let pointer = press
  let hasMoved = false
  let frame = 0

  function begin(event: MouseEvent): void {
    const cell = cellNear(event)
    if (!cell) return
    end()
    selection().beginDrag(cell.rowIndex, cell.colIndex, event.ctrlKey || event.metaKey)
    track(event, 'cells')
  }

  /** The press has selected the first of them. */
  function beginLines(event: MouseEvent, lines: 'rows' | 'columns'): void {
    end()
    selection().dragOn()
    track(event, lines)
  }

  function track(event: MouseEvent, what: Dragged): void {
    dragged = what
    press = event
    pointer = event
    hasMoved = false
    tracking = new AbortController()
    const { signal } = tracking
    window.addEventListener('mousemove', follow, { signal })
    window.addEventListener('mouseup', end, { signal })
    frame = requestAnimationFrame(autoScrollFrame)
  }

  function follow(event: MouseEvent): void {
    pointer = event
    const [x, y] = [pointer.clientX - press.clientX, pointer.clientY - press.clientY]
    hasMoved ||= Math.hypot(x, y) > MIN_DRAG_PX
    if (hasMoved) extendToPointer()
  }

  function extendToPointer(): void {
    const cell = cellNear(pointer)
    if (!cell) return
    if (dragged === 'rows') selection().extendToRow(cell.rowIndex)
    else if (dragged === 'columns') selection().extendToColumn(cell.colIndex)
    else selection().updateDrag(cell.rowIndex, cell.colIndex)
  }

  function end(): void {
    cancelAnimationFrame(frame)
    tracking?.abort()
    tracking = null
    selection().endDrag()
  }

  function autoScrollFrame(): void {
    const body = scroller.value
    // The selection ends a drag itself when another sheet is loaded.
    if (!body || !selection().isDragging.value) return end()
    const { left, top } = body.getBoundingClientRect()
    const { clientX, clientY } = pointer
    const dataTop = top + rowLayout().frozenHeight
    const isOnFrozenRow = clientY >= top && clientY < dataTop
    const right = left + body.clientWidth
    const bottom = top + body.clientHeight
    const keepsX = dragged === 'rows'
    const keepsY = dragged === 'columns' || isOnFrozenRow
    const stepX = keepsX ? 0 : autoScrollStep(clientX, press.clientX, left, right)
    const stepY = keepsY ? 0 : autoScrollStep(clientY, press.clientY, dataTop, bottom)
    if (stepX !== 0 || stepY !== 0) {
      body.scrollLeft += stepX
      body.scrollTop += stepY
      extendToPointer()
    }
    frame = requestAnimationFrame(autoScrollFrame)
  }

  onScopeDispose(end)

  return { begin, beginLines }
}
