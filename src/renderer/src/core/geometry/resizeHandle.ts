import type { LabelElement } from '../document/records'
import type { MmSize } from './mmRect'

const RESIZE_HANDLES = ['nw', 'n', 'ne', 'e', 'se', 's', 'sw', 'w'] as const
export type ResizeHandle = (typeof RESIZE_HANDLES)[number]

/** Which edge of an axis a handle moves: the first, none or the last. */
export type HandleSide = -1 | 0 | 1

/** The axis on which the size must stay. */
export type LockedAxis = 'x' | 'y' | null

export function horizontalSide(handle: ResizeHandle): HandleSide {
  if (handle.includes('w')) return -1
  return handle.includes('e') ? 1 : 0
}

export function verticalSide(handle: ResizeHandle): HandleSide {
  if (handle.includes('n')) return -1
  return handle.includes('s') ? 1 : 0
}

/** The handles that change a size which may change. */
export function handlesFor(lockedAxis: LockedAxis): ResizeHandle[] {
  return RESIZE_HANDLES.filter(
    (handle) =>
      (lockedAxis !== 'x' && horizontalSide(handle) !== 0) ||
      (lockedAxis !== 'y' && verticalSide(handle) !== 0),
  )
}

/** Dragging changes the length of a line, never its thickness. */
export function lockedAxisFor(type: LabelElement['type'], { width, height }: MmSize): LockedAxis {
  if (type !== 'line') return null
  return width >= height ? 'y' : 'x'
}
