/*
 * Keeps the paper's size and the pane's size in step with the view, and converts window positions
 * into paper millimetres. A resize observer reports the pane's size and triggers the first view;
 * after that, the view is reset only when the paper's size changes. The view is stored in the UI
 * store when the scope ends and is taken up again if the paper still has the same size.
 */
import { computed, onMounted, onScopeDispose, watch, type Ref } from 'vue'
import { printRules } from '@/config/printRules'
import type { LabelLayout } from '@/core/document/records'
import type { PxPoint } from '@/core/geometry/canvasView'
import type { MmPoint, MmSize } from '@/core/geometry/mmRect'
import { cssPxToMm, mmToCssPx } from '@/core/units'
import { useUiStore } from '@/stores/ui/uiStore'
import type { CanvasViewport } from '../viewport/useCanvasViewport'

/** A place in the window. */
export type ClientPoint = Pick<MouseEvent, 'clientX' | 'clientY'>
export type Workspace = ReturnType<typeof useWorkspace>

/** The area that holds the paper: its size, the first view of a label, and where the pointer is. */
export function useWorkspace(
  element: Readonly<Ref<HTMLElement | null>>,
  viewport: CanvasViewport,
  label: () => LabelLayout,
) {
  const paperMm = computed<MmSize>((before) => {
    const { width, height } = label()
    // Returning the old object for an equal size keeps the watcher below quiet when other fields
    // of the label change. Otherwise each such change would reset the view.
    return before?.width === width && before.height === height ? before : { width, height }
  })
  const safeMarginMm = computed(() => {
    const { safeMargin } = label()
    // Zero is a valid margin; NaN, infinite and negative values fall back to the default.
    const isUsable = Number.isFinite(safeMargin) && safeMargin >= 0
    return isUsable ? safeMargin : printRules.defaultSafeMarginMm
  })

  const ui = useUiStore()
  let hasShownLabel = false
  const observer = new ResizeObserver(([entry]) => {
    // The size has to be set first, since showLabel reads it.
    if (entry) viewport.setViewportSize(entry.contentRect)
    if (!hasShownLabel) showFirst()
  })
  onMounted(() => element.value && observer.observe(element.value))
  onScopeDispose(() => {
    observer.disconnect()
    // Without a shown label there is no view worth keeping, and an earlier one stays stored.
    if (hasShownLabel) ui.designerView = { view: viewport.view.value, paper: paperMm.value }
  })
  // The project may arrive after the pane, and a paper of another size could lie out of sight.
  watch(paperMm, showLabel)

  /** Whoever went to the print controls goes on where he was. */
  function showFirst(): void {
    const left = ui.designerView
    const { width, height } = paperMm.value
    // Also true when no view was stored, because undefined differs from the width.
    if (left?.paper.width !== width || left.paper.height !== height) return showLabel()
    hasShownLabel = true
    viewport.showView(left.view)
  }

  function showLabel(): void {
    const room = viewport.viewportSize.value
    // A pane without width cannot place the paper. The flag stays false, so the next resize tries
    // again.
    if (room.width === 0) return
    hasShownLabel = true
    const { width, height } = paperMm.value
    // A label that fits at zoom 1 is shown at its actual size; one that is too large in either
    // direction is scaled to the window.
    const fits = mmToCssPx(width, 1) <= room.width && mmToCssPx(height, 1) <= room.height
    if (fits) viewport.actualSize(paperMm.value)
    else viewport.fitToWindow(paperMm.value)
  }

  function localPoint({ clientX, clientY }: ClientPoint): PxPoint {
    const { left = 0, top = 0 } = element.value?.getBoundingClientRect() ?? {}
    return { x: clientX - left, y: clientY - top }
  }

  function toPaperMm(point: ClientPoint): MmPoint {
    const { x, y } = viewport.toPaperPx(localPoint(point))
    return { x: cssPxToMm(x, 1), y: cssPxToMm(y, 1) }
  }

  // The pane's offset cancels out in a difference, so the zoom alone matters: at zoom 2, 20 px of
  // pointer travel are 10 px on the paper.
  function deltaMm(from: ClientPoint, to: ClientPoint): MmPoint {
    return {
      x: cssPxToMm(to.clientX - from.clientX, viewport.zoom.value),
      y: cssPxToMm(to.clientY - from.clientY, viewport.zoom.value),
    }
  }

  function contains(point: ClientPoint): boolean {
    const { x, y } = localPoint(point)
    const { width, height } = viewport.viewportSize.value
    // Points on the edge count as inside.
    return x >= 0 && y >= 0 && x <= width && y <= height
  }

  return {
    paperMm,
    safeMarginMm,
    localPoint,
    toPaperMm,
    deltaMm,
    contains,
    focus: () => element.value?.focus({ preventScroll: true }),
  }
}
