/*
 * Builds the gestures that move and resize elements. Each mouse move works out a box from the
 * press and the present pointer, puts it into the shared previews and shows its snap guides, while
 * the store stays untouched. The end clears the previews first, and writes to the store only after
 * a real release, if the box has changed and an element it belongs to still exists.
 */
import { minSizeFor } from '@/core/designerTools/tools'
import type { LabelElement } from '@/core/document/records'
import { boundingBox, rectOf, type MmPoint, type MmRect } from '@/core/geometry/mmRect'
import { lockedAxisFor, type ResizeHandle } from '@/core/geometry/resizeHandle'
import { resolveMove, type SnappedRect } from '@/core/geometry/resolveMove'
import { resolveResize } from '@/core/geometry/resolveResize'
import { roundMm } from '@/core/units'
import type { CanvasContext } from '../canvasContext'
import { HANDLES } from '../handles'
import type { Gesture } from './gesture'

/** Several elements snap as one, by the box around them. */
export function beginDrag(
  canvas: CanvasContext,
  press: MouseEvent,
  origins: readonly LabelElement[],
): Gesture | null {
  const { workspace, snapping, store } = canvas
  const bounds = boundingBox(origins)
  if (!bounds) return null
  const ids = origins.map(({ id }) => id)
  let shift: MmPoint = { x: 0, y: 0 }
  return {
    kind: 'move',
    cursor: 'move',
    move(event) {
      // The distance counts from the press and not from the last event, so roundings do not add up
      // over a long drag.
      const delta = workspace.deltaMm(press, event)
      const moved = isZero(delta)
        ? unsnapped(bounds)
        : resolveMove(bounds, delta, snapping.snapContext(ids))
      // Taken from the snapped box, so that all elements keep their places within it: a box that
      // goes from x 10 to 12.5 gives a shift of 2.5, and an element in it at 14 goes to 16.5.
      shift = { x: roundMm(moved.rect.x - bounds.x), y: roundMm(moved.rect.y - bounds.y) }
      showLive(canvas, moved, new Map(origins.map((one) => [one.id, shifted(one, shift)])))
    },
    end(release) {
      clearLive(canvas)
      // When two are dragged and one is deleted meanwhile, the other is written as a single
      // element, from its place at the press.
      const [first, ...others] = origins.filter(({ id }) => exists(canvas, id))
      if (!release || !first || isZero(shift)) return
      const { x, y } = shifted(first, shift)
      if (others.length === 0) store.updateElement(first.id, { x, y }, { mergeable: false })
      else store.moveElements(ids, shift.x, shift.y)
    },
  }
}

export function beginResize(
  canvas: CanvasContext,
  press: MouseEvent,
  element: LabelElement,
  handle: ResizeHandle,
): Gesture {
  const { workspace, snapping, previews, store } = canvas
  const { id, type } = element
  const origin = rectOf(element)
  const options = {
    minSize: minSizeFor(type),
    lockedAxis: lockedAxisFor(type, origin),
    square: type === 'qrcode',
  }
  // Starts as the origin, so that a release without a move counts as no change.
  let live = origin
  previews.isResizingText.value = type === 'text' || type === 'field'
  return {
    kind: 'resize',
    cursor: HANDLES[handle].cursor,
    move(event) {
      if (!exists(canvas, id)) return
      const delta = workspace.deltaMm(press, event)
      const keys = { shift: event.shiftKey, alt: event.altKey }
      const resized = isZero(delta)
        ? unsnapped(origin)
        : resolveResize(origin, handle, delta, keys, snapping.snapContext([id]), options)
      live = resized.rect
      showLive(canvas, resized, new Map([[id, live]]))
    },
    end(release) {
      // This stands before the early return, since a discarded resize must reset it too.
      previews.isResizingText.value = false
      clearLive(canvas)
      if (!release || !exists(canvas, id) || isSameRect(live, origin)) return
      // Whoever pulls at a barcode wants its bars to follow.
      const stretch = type === 'barcode' && { barcode: { fit: 'stretch' as const } }
      // For other types stretch is false, and spreading false adds no key.
      store.updateElement(id, { ...live, ...stretch }, { mergeable: false })
    },
  }
}

/** The browser also reports a pointer that rests, and a mere click must not snap anything. */
function unsnapped(rect: MmRect): SnappedRect {
  return { rect, guides: [] }
}

function showLive(
  { previews, snapping }: CanvasContext,
  { rect, guides }: SnappedRect,
  boxes: ReadonlyMap<string, MmRect>,
): void {
  previews.transformPreview.value = boxes
  // For several elements this is the corner of the box around them, not of one element.
  previews.dragPosition.value = { x: rect.x, y: rect.y }
  snapping.showGuides(guides)
}

function clearLive({ previews, snapping }: CanvasContext): void {
  previews.transformPreview.value = new Map()
  previews.dragPosition.value = null
  snapping.clearGuides()
}

/** A key can undo or delete an element while the mouse holds it. */
function exists({ elements }: CanvasContext, id: string): boolean {
  return elements.value.some((element) => element.id === id)
}

function shifted({ x, y, width, height }: MmRect, shift: MmPoint): MmRect {
  return { x: roundMm(x + shift.x), y: roundMm(y + shift.y), width, height }
}

function isZero({ x, y }: MmPoint): boolean {
  return x === 0 && y === 0
}

function isSameRect(a: MmRect, b: MmRect): boolean {
  return a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height
}
