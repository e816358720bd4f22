import { computed, onScopeDispose, shallowRef } from 'vue'
import { appConfig } from '@/config/appConfig'
import { isCreateTool, type CreateTool, type DesignerTool } from '@/core/designerTools/tools'
import { MOUSE_PRIMARY } from '../mouseButtons'

/** A tool under the pointer, in window pixels. */
export interface ToolDragSession {
  readonly tool: CreateTool
  readonly clientX: number
  readonly clientY: number
}

interface ToolDragHandlers {
  move(drag: ToolDragSession): void
  drop(drag: ToolDragSession): void
  cancel(): void
}

export type ToolDragCreate = ReturnType<typeof useToolDragCreate>

/** Dragging a tool out of the toolbox. A press that hardly moves stays a click. */
export function useToolDragCreate() {
  const session = shallowRef<ToolDragSession | null>(null)
  let press: ToolDragSession | null = null
  let handlers: ToolDragHandlers | null = null
  let suppressesClick = false

  function begin({ button, clientX, clientY }: MouseEvent, tool: DesignerTool): void {
    if (press) return
    // No button has seen the click of a drag that ended elsewhere.
    suppressesClick = false
    if (!isCreateTool(tool) || button !== MOUSE_PRIMARY) return
    press = { tool, clientX, clientY }
    window.addEventListener('mousemove', onMove)
    window.addEventListener('mouseup', onRelease)
    window.addEventListener('blur', cancel)
  }

  function onMove({ clientX, clientY }: MouseEvent): void {
    if (!press) return
    const distancePx = Math.hypot(clientX - press.clientX, clientY - press.clientY)
    if (!session.value && distancePx <= appConfig.designerDragStartThresholdPx) return
    suppressesClick = true
    session.value = { tool: press.tool, clientX, clientY }
    handlers?.move(session.value)
  }

  function onRelease({ clientX, clientY }: MouseEvent): void {
    const drag = stop()
    if (drag) handlers?.drop({ tool: drag.tool, clientX, clientY })
  }

  function cancel(): void {
    if (stop()) handlers?.cancel()
  }

  /** Answers the drag that was running. */
  function stop(): ToolDragSession | null {
    const drag = session.value
    session.value = press = null
    window.removeEventListener('mousemove', onMove)
    window.removeEventListener('mouseup', onRelease)
    window.removeEventListener('blur', cancel)
    return drag
  }

  /** True for the click that ends a drag over the tool's own button. */
  function consumeClick(): boolean {
    const isSuppressed = suppressesClick
    suppressesClick = false
    return isSuppressed
  }

  onScopeDispose(cancel)
  return {
    session: computed(() => session.value),
    begin,
    cancel,
    consumeClick,
    setHandlers: (next: ToolDragHandlers | null) => void (handlers = next),
  }
}
