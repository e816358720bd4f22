import type { MmPoint, MmRect } from './mmRect'
import { computeSnap, type SnapContext, type SnapGuide } from './snapping'

export interface SnappedRect {
  readonly rect: MmRect
  readonly guides: readonly SnapGuide[]
}

/** `delta` is the whole way since the drag began; a zero one snaps a box in place. */
export function resolveMove(origin: MmRect, delta: MmPoint, context: SnapContext): SnappedRect {
  const moving = { ...origin, x: origin.x + delta.x, y: origin.y + delta.y }
  const { x, y, guides } = computeSnap({ ...context, moving })
  return { rect: { x, y, width: origin.width, height: origin.height }, guides }
}
