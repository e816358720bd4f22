import { onScopeDispose, type ShallowRef } from 'vue'
import type { RowLayout } from '@/core/sheet/gridGeometry'
import type { SheetSelection } from '../selection/useSelection'
import { autoScrollStep } from './autoScroll'
import type { BodyScroller, ClientPoint } from './useBodyScroller'

interface DragHost {
  readonly scroller: Readonly<ShallowRef<HTMLElement | null>>
  readonly cellNear: BodyScroller['cellNear']
  readonly selection: () => SheetSelection
  readonly rowLayout: () => RowLayout
}

/** A selection dragged with the mouse, which scrolls on near the edges of the body. */
export function useDragSelection({ scroller, cellNear, selection, rowLayout }: DragHost) {
  /** Ends the listeners of the running drag. */
  let tracking: AbortController | null = null
  let pointer: ClientPoint = { clientX: 0, clientY: 0 }
  let frame = 0

  function begin(event: MouseEvent): void {
    const cell = cellNear(event)
    if (!cell) return
    end()
    selection().beginDrag(cell.rowIndex, cell.colIndex, event.ctrlKey || event.metaKey)
    pointer = event
    tracking = new AbortController()
    const { signal } = tracking
    window.addEventListener('mousemove', follow, { signal })
    window.addEventListener('mouseup', end, { signal })
    frame = requestAnimationFrame(autoScrollFrame)
  }

  function follow(event: MouseEvent): void {
    pointer = event
    extendToPointer()
  }

  function extendToPointer(): void {
    const cell = cellNear(pointer)
    if (cell) selection().updateDrag(cell.rowIndex, cell.colIndex)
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
    const stepX = autoScrollStep(clientX, left, left + body.clientWidth)
    const stepY = isOnFrozenRow ? 0 : autoScrollStep(clientY, dataTop, top + body.clientHeight)
    if (stepX !== 0 || stepY !== 0) {
      body.scrollLeft += stepX
      body.scrollTop += stepY
      extendToPointer()
    }
    frame = requestAnimationFrame(autoScrollFrame)
  }

  onScopeDispose(end)

  return { begin }
}
