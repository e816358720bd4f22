/** How far inside an edge a drag begins to scroll. */
const AUTO_SCROLL_EDGE = 24
/** Pixels a frame, for each pixel of depth. */
const AUTO_SCROLL_RATE = 0.6
const AUTO_SCROLL_MAX_STEP = 28

/** What a drag scrolls in one frame, by the pointer's place between two edges. */
export function autoScrollStep(pointer: number, start: number, end: number): number {
  const depthBefore = start + AUTO_SCROLL_EDGE - pointer
  const depthAfter = pointer - (end - AUTO_SCROLL_EDGE)
  if (depthBefore > 0) return -stepAt(depthBefore)
  return depthAfter > 0 ? stepAt(depthAfter) : 0
}

function stepAt(depth: number): number {
  return Math.min(AUTO_SCROLL_MAX_STEP, Math.max(1, AUTO_SCROLL_RATE * depth))
}
