/** How far inside an edge a drag begins to scroll. */
const EDGE_PX = 24
/** Pixels a frame, for each pixel of depth. */
const RATE = 0.6
const MAX_STEP_PX = 28

/** What a drag scrolls in one frame, by the pointer's place between two edges. */
export function autoScrollStep(pointer: number, start: number, end: number): number {
  const depthBefore = start + EDGE_PX - pointer
  const depthAfter = pointer - (end - EDGE_PX)
  if (depthBefore > 0) return -stepAt(depthBefore)
  return depthAfter > 0 ? stepAt(depthAfter) : 0
}

function stepAt(depth: number): number {
  return Math.min(MAX_STEP_PX, Math.max(1, RATE * depth))
}
