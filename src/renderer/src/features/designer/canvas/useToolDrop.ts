/*
 * Connects a tool drag that starts in the toolbox to the canvas. While the pointer moves, it works
 * out where the element would land and shows a preview with snapping guides; on the drop it works
 * out the place again, creates the element and opens it for editing. Move, drop and cancel arrive
 * through handlers that are registered here and withdrawn when the scope ends.
 */
import { computed, onScopeDispose, shallowRef } from 'vue'
import { defaultSizeFor, effectiveCreateType } from '@/core/designerTools/tools'
import { toViewportBox, type PxBox } from '@/core/geometry/canvasView'
import { resolveMove } from '@/core/geometry/resolveMove'
import { roundMm } from '@/core/units'
import type { ToolDragCreate, ToolDragSession } from '../toolbox/useToolDragCreate'
import type { CanvasContext } from './canvasContext'

/** In window pixels, so that it shows outside the canvas too. */
interface DropPreview extends PxBox {
  readonly inside: boolean
}

/** Takes the tools that are dragged out of the toolbox. */
export function useToolDrop(canvas: CanvasContext, dragCreate: ToolDragCreate | undefined) {
  const { store, elements, viewport, workspace, snapping, editing, designerTool } = canvas
  const dropPreview = shallowRef<DropPreview | null>(null)

  dragCreate?.setHandlers({ move: handleDropMove, drop: handleDrop, cancel: clearDrop })
  onScopeDispose(() => dragCreate?.setHandlers(null))

  // The element is centred on the pointer: at 50, 20 mm a size of 30 × 10 mm gives a corner at 35,
  // 15. Outside the canvas that place is returned as it is, without snapping or guides.
  function dropPlacement(drag: ToolDragSession) {
    const size = defaultSizeFor(effectiveCreateType(drag.tool, store.activeBarcodeFormat))
    const { x, y } = workspace.toPaperMm(drag)
    const rect = { x: roundMm(x - size.width / 2), y: roundMm(y - size.height / 2), ...size }
    if (!workspace.contains(drag)) return { inside: false, rect, guides: [] }
    return { inside: true, ...resolveMove(rect, { x: 0, y: 0 }, snapping.snapContext([])) }
  }

  function handleDropMove(drag: ToolDragSession): void {
    const { inside, rect, guides } = dropPlacement(drag)
    const box = toViewportBox(viewport.view.value, rect)
    const pointer = workspace.localPoint(drag)
    // Client position minus local position is the offset of the canvas in the window. With clientX
    // 300 and a local x of 60, 240 is added to the box.
    const left = box.left + drag.clientX - pointer.x
    const top = box.top + drag.clientY - pointer.y
    dropPreview.value = { ...box, left, top, inside }
    snapping.showGuides(guides)
  }

  function handleDrop(drag: ToolDragSession): void {
    const { inside, rect } = dropPlacement(drag)
    // Comes before the check below, so that preview and guides also vanish after a drop outside.
    clearDrop()
    if (!inside) return
    // Start and end are the same point, as the drop spans no area of its own.
    const createdId = designerTool.createElement(drag.tool, rect, rect, {
      paper: workspace.paperMm.value,
    })
    // When nothing was created the id is null, no element matches, and editing does not begin.
    const created = elements.value.find(({ id }) => id === createdId)
    workspace.focus()
    if (created) editing.beginEditing(created, { selectAll: true })
  }

  function clearDrop(): void {
    dropPreview.value = null
    snapping.clearGuides()
  }

  return computed(() => dropPreview.value)
}
