/*
 * Builds the gestures that start on the paper rather than on an element: panning, drawing a new
 * element and selecting by a frame. Panning and the frame take effect with each move, so their end
 * has nothing to write. Drawing only shows a preview until the release creates the element.
 */
import type { CreateTool } from '@/core/designerTools/tools'
import { resolveCreateRect } from '@/core/geometry/createRect'
import { marqueeRect } from '@/core/geometry/mmRect'
import type { CanvasContext } from '../canvasContext'
import type { Gesture } from './gesture'

export function beginPan({ viewport }: CanvasContext, press: MouseEvent): Gesture {
  const startPan = viewport.pan.value
  return {
    kind: 'pan',
    cursor: 'grabbing',
    move({ clientX, clientY }) {
      const { x, y } = viewport.pan.value
      // The step is what is left to the target: with a pan of 100 at the press, a pointer 20
      // further and a pan of 110 now, it is 10.
      viewport.panBy(
        startPan.x + clientX - press.clientX - x,
        startPan.y + clientY - press.clientY - y,
      )
    },
    end() {},
  }
}

/** With Alt the tool stays in the hand for the next element. */
export function beginCreate(canvas: CanvasContext, press: MouseEvent, type: CreateTool): Gesture {
  const { workspace, previews, designerTool } = canvas
  const start = workspace.toPaperMm(press)
  return {
    kind: 'draw',
    move(event) {
      const end = workspace.toPaperMm(event)
      previews.createPreview.value = resolveCreateRect(type, start, end, workspace.paperMm.value)
    },
    end(release) {
      previews.createPreview.value = null
      if (!release) return
      const options = { paper: workspace.paperMm.value, keepTool: press.altKey || release.altKey }
      designerTool.createElement(type, start, workspace.toPaperMm(release), options)
    },
  }
}

export function beginMarquee(canvas: CanvasContext, press: MouseEvent): Gesture {
  const { workspace, previews, multiSelect, store } = canvas
  const start = workspace.toPaperMm(press)
  // Kept from the press, since each move changes the selection and must start again from the same
  // base.
  const baseIds = store.selectedIds
  return {
    kind: 'marquee',
    move(event) {
      const rect = marqueeRect(start, workspace.toPaperMm(event))
      previews.marqueePreview.value = rect
      multiSelect.selectIntersecting(rect, baseIds)
    },
    end() {
      previews.marqueePreview.value = null
    },
  }
}
