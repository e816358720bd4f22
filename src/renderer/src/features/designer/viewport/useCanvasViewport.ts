/*
 * Holds zoom and pan as one view record, next to the viewport's size, the chosen tool and the
 * space key. Actions replace the whole view, mostly through the pure geometry functions, and
 * callers get read-only values derived from it. The size has to be set before fitting or centring
 * gives a useful result.
 */
import { computed, readonly, ref, shallowRef } from 'vue'
import type { DesignerTool } from '@/core/designerTools/tools'
import {
  centeredView,
  fittingView,
  toPaperPx,
  toViewportPx,
  zoomAbout,
  type CanvasView,
  type PxPoint,
  type PxSize,
} from '@/core/geometry/canvasView'
import type { MmSize } from '@/core/geometry/mmRect'
import {
  clampZoom,
  isZoomTier,
  nextZoomTier,
  previousZoomTier,
  wheelZoom,
  ZOOM_EPSILON,
  ZOOM_MAX,
  ZOOM_MIN,
} from '@/core/geometry/zoom'

export type CanvasViewport = ReturnType<typeof useCanvasViewport>

/** What the designer's canvas shows of the paper, and the tool in the user's hand. */
export function useCanvasViewport() {
  // Shallow, so only a new object is noticed; changing zoom or pan inside the old one would update
  // nothing.
  const view = shallowRef<CanvasView>({ zoom: 1, pan: { x: 0, y: 0 } })
  const viewportSize = shallowRef<PxSize>({ width: 0, height: 0 })
  const tool = ref<DesignerTool>('select')
  const spaceHeld = ref(false)
  const zoom = computed(() => view.value.zoom)

  // Without an anchor the middle of the viewport stays in place, as for the zoom buttons; the
  // wheel passes the pointer.
  function setZoom(wanted: number, anchor = viewportCenter()): void {
    const next = clampZoom(wanted)
    // A change below the epsilon keeps the old view object, so a wheel turned at the limit causes
    // no redraw.
    if (Math.abs(next - zoom.value) >= ZOOM_EPSILON)
      view.value = zoomAbout(view.value, next, anchor)
  }

  function viewportCenter(): PxPoint {
    return { x: viewportSize.value.width / 2, y: viewportSize.value.height / 2 }
  }

  function centerPaper(paper: MmSize): void {
    view.value = centeredView(zoom.value, paper, viewportSize.value)
  }

  function fitToWindow(paper: MmSize): void {
    const { width, height } = viewportSize.value
    // A pane that is not laid out yet measures 0 and would give no usable zoom.
    if (width > 0 && height > 0) view.value = fittingView(paper, viewportSize.value)
  }

  function panBy(dx: number, dy: number): void {
    // One NaN in the pan would stay there through every later addition.
    if (!Number.isFinite(dx) || !Number.isFinite(dy) || (dx === 0 && dy === 0)) return
    const { pan } = view.value
    view.value = { zoom: zoom.value, pan: { x: pan.x + dx, y: pan.y + dy } }
  }

  return {
    view: computed(() => view.value),
    zoom,
    pan: computed(() => view.value.pan),
    viewportSize: computed(() => viewportSize.value),
    tool: readonly(tool),
    spaceHeld: readonly(spaceHeld),
    panMode: computed(() => tool.value === 'hand' || spaceHeld.value),
    zoomPercent: computed(() => Math.round(zoom.value * 100)),
    isOnTier: computed(() => isZoomTier(zoom.value)),
    canZoomIn: computed(() => zoom.value < ZOOM_MAX - ZOOM_EPSILON),
    canZoomOut: computed(() => zoom.value > ZOOM_MIN + ZOOM_EPSILON),
    setZoom,
    zoomByWheel: (deltaY: number, anchor: PxPoint) =>
      setZoom(wheelZoom(zoom.value, deltaY), anchor),
    // Goes to the next tier even from between two: 1.2 becomes 1.5.
    zoomIn: () => setZoom(nextZoomTier(zoom.value)),
    zoomOut: () => setZoom(previousZoomTier(zoom.value)),
    fitToWindow,
    // Zoom 1, with the paper centred anew; the earlier pan is dropped.
    actualSize: (paper: MmSize) => void (view.value = centeredView(1, paper, viewportSize.value)),
    centerPaper,
    showView: (next: CanvasView) => void (view.value = next),
    panBy,
    setViewportSize({ width, height }: PxSize): void {
      // Negative sizes count as 0.
      viewportSize.value = { width: Math.max(0, width), height: Math.max(0, height) }
    },
    setTool: (next: DesignerTool) => void (tool.value = next),
    setSpaceHeld: (isHeld: boolean) => void (spaceHeld.value = isHeld),
    toPaperPx: (point: PxPoint) => toPaperPx(view.value, point),
    toViewportPx: (point: PxPoint) => toViewportPx(view.value, point),
  }
}
