import type { ResizeHandle } from '@/core/geometry/resizeHandle'

/** Where each handle sits, as a share of the box's width and height, and the cursor over it. */
export const HANDLES: Readonly<Record<ResizeHandle, { cursor: string; fx: number; fy: number }>> = {
  nw: { cursor: 'nwse-resize', fx: 0, fy: 0 },
  n: { cursor: 'ns-resize', fx: 0.5, fy: 0 },
  ne: { cursor: 'nesw-resize', fx: 1, fy: 0 },
  e: { cursor: 'ew-resize', fx: 1, fy: 0.5 },
  se: { cursor: 'nwse-resize', fx: 1, fy: 1 },
  s: { cursor: 'ns-resize', fx: 0.5, fy: 1 },
  sw: { cursor: 'nesw-resize', fx: 0, fy: 1 },
  w: { cursor: 'ew-resize', fx: 0, fy: 0.5 },
}
