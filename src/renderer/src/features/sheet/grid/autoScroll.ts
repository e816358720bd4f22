/** How far inside an edge a drag begins to scroll. */
const AUTO_SCROLL_EDGE = 24
/** Pixels a frame, for each pixel of depth. */
const AUTO_SCROLL_RATE = 0.6
const AUTO_SCROLL_MAX_STEP = 28
/** A hand that clicks, or that drags along a row, moves the mouse so far without meaning it. */
export const MIN_DRAG_PX = 8

/** What a drag scrolls in one frame: towards the edge to which the pointer was moved. */
export function autoScrollStep(
  pointer: number,
  pressedAt: number,
  start: number,
  end: number,
): number {
  const depthBefore = start + AUTO_SCROLL_EDGE - pointer
  const depthAfter = pointer - (end - AUTO_SCROLL_EDGE)
  if (depthBefore > 0 && pressedAt - pointer > MIN_DRAG_PX) return -stepAt(depthBefore)
  return depthAfter > 0 && pointer - pressedAt > MIN_DRAG_PX ? stepAt(depthAfter) : 0
}

function stepAt(depth: number): number {
  return Math.min(AUTO_SCROLL_MAX_STEP, Math.max(1, AUTO_SCROLL_RATE * depth))
}
