import { appConfig } from '@/config/appConfig'
import { roundMm } from '../units'
import type { MmPoint, MmRect, MmSize } from './mmRect'
import {
  horizontalSide,
  verticalSide,
  type HandleSide,
  type LockedAxis,
  type ResizeHandle,
} from './resizeHandle'
import type { SnappedRect } from './resolveMove'
import { computeSnap, type SnapContext } from './snapping'

interface ResizeModifiers {
  /** Keeps the proportions. */
  readonly shift: boolean
  /** Resizes about the centre. */
  readonly alt: boolean
}

export interface ResizeOptions {
  readonly minSize?: number
  readonly lockedAxis?: LockedAxis
  readonly square?: boolean
}

/** What a drag does to one axis of a box. */
interface AxisDrag {
  readonly side: HandleSide
  readonly start: number
  readonly size: number
  readonly delta: number
}

/** `delta` is the whole way of the pointer since the handle was pressed. */
export function resolveResize(
  origin: MmRect,
  handle: ResizeHandle,
  delta: MmPoint,
  { shift, alt }: ResizeModifiers,
  context: SnapContext,
  options: ResizeOptions = {},
): SnappedRect {
  const {
    minSize = appConfig.designerMinElementSizeMm,
    lockedAxis = null,
    square = false,
  } = options
  const sideX = lockedAxis === 'x' ? 0 : horizontalSide(handle)
  const sideY = lockedAxis === 'y' ? 0 : verticalSide(handle)
  if (sideX === 0 && sideY === 0) return { rect: origin, guides: [] }
  const x = { side: sideX, start: origin.x, size: origin.width, delta: delta.x }
  const y = { side: sideY, start: origin.y, size: origin.height, delta: delta.y }

  const ratio = lockedAxis === null && (shift || square) ? ratioOf(origin, square) : null
  const isKeptCorner = ratio !== null && sideX !== 0 && sideY !== 0
  const isWidthLeading = sideX !== 0 && (!isKeptCorner || Math.abs(delta.x) >= Math.abs(delta.y))
  // The edge that follows the leading one could not stay on a line.
  const snaps = { v: isWidthLeading, h: sideY !== 0 && !(isKeptCorner && isWidthLeading) }

  const dragged = { x: edgeOf(x), y: edgeOf(y), width: 0, height: 0 }
  const snapped = computeSnap({ ...context, moving: dragged })
  const wanted = {
    width: draggedSize(x, snaps.v ? snapped.x : dragged.x, alt),
    height: draggedSize(y, snaps.h ? snapped.y : dragged.y, alt),
  }
  const free = {
    width: sideX === 0 ? origin.width : Math.max(minSize, wanted.width),
    height: sideY === 0 ? origin.height : Math.max(minSize, wanted.height),
  }
  const size = ratio === null ? free : withRatio(free, ratio, isWidthLeading, minSize)
  const width = roundMm(size.width)
  const height = roundMm(size.height)

  // The smallest size or the proportions may have kept an edge off its line.
  const isOnLine = {
    v: snaps.v && width === roundMm(wanted.width),
    h: snaps.h && height === roundMm(wanted.height),
  }
  return {
    rect: { x: startFor(x, width, alt), y: startFor(y, height, alt), width, height },
    guides: snapped.guides.filter(({ orientation }) => isOnLine[orientation]),
  }
}

/** Null for a box without area, which files may hold: it has no proportions to keep. */
function ratioOf({ width, height }: MmSize, square: boolean): number | null {
  if (square) return 1
  return width > 0 && height > 0 ? width / height : null
}

function edgeOf({ side, start, size, delta }: AxisDrag): number {
  return (side === 1 ? start + size : start) + delta
}

function draggedSize({ side, start, size }: AxisDrag, edge: number, isAboutCenter: boolean) {
  if (side === 0) return size
  if (isAboutCenter) return 2 * side * (edge - (start + size / 2))
  return side === 1 ? edge - start : start + size - edge
}

/** One side leads and the other follows; both grow where the follower would get too small. */
function withRatio(size: MmSize, ratio: number, isWidthLeading: boolean, minSize: number): MmSize {
  if (isWidthLeading) {
    const height = Math.max(minSize, size.width / ratio)
    return { width: height * ratio, height }
  }
  const width = Math.max(minSize, size.height * ratio)
  return { width, height: width / ratio }
}

/** The edge opposite the dragged one stays; an axis that only follows grows about its centre. */
function startFor({ side, start, size }: AxisDrag, newSize: number, isAboutCenter: boolean) {
  if (newSize === size) return roundMm(start)
  if (isAboutCenter || side === 0) return roundMm(start + (size - newSize) / 2)
  return roundMm(side === 1 ? start : start + size - newSize)
}
