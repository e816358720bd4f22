import { appConfig } from '@/config/appConfig'
import { roundMm } from '../units'
import type { MmRect, MmSize } from './mmRect'

/** A line on the label that a box came to lie on. */
export interface SnapGuide {
  /** "v" is a vertical line: the box snapped sideways. */
  readonly orientation: 'v' | 'h'
  readonly position: number
}

/** What a box can snap to. */
export interface SnapContext {
  /** The boxes of the other elements. */
  readonly others: readonly MmRect[]
  readonly canvas: MmSize
  readonly safeMargin: number
  /** The same distance on the label at every zoom. */
  readonly threshold?: number
  readonly enabled: boolean
}

interface SnapInput extends SnapContext {
  readonly moving: MmRect
}

interface SnapResult {
  readonly x: number
  readonly y: number
  readonly guides: readonly SnapGuide[]
}

interface SnapHit {
  readonly line: number
  /** From the start of the moving box to the part of it that met the line. */
  readonly anchorOffset: number
  readonly distance: number
  /** The lower wins among equally near lines. */
  readonly priority: number
}

/** A box along one axis. */
interface Span {
  readonly start: number
  readonly size: number
}

const DEFAULT_SNAP_THRESHOLD_MM = appConfig.snapThresholdMm
/** Sums of binary fractions differ by less, also where the distances are the same. */
export const DISTANCE_EPSILON = 1e-6

const PRIORITY = { center: 0, edge: 1, safeMargin: 2, element: 3 }

/** Moves a box onto the nearest line of each axis; its size stays. */
export function computeSnap(input: SnapInput): SnapResult {
  const { moving, others, canvas, safeMargin, enabled } = input
  const { threshold = DEFAULT_SNAP_THRESHOLD_MM } = input
  if (!enabled) return { x: roundMm(moving.x), y: roundMm(moving.y), guides: [] }
  const labelWidth = { safeMargin, size: canvas.width }
  const labelHeight = { safeMargin, size: canvas.height }
  const hitX = findBestHit(alongX(moving), labelWidth, others.map(alongX), threshold)
  const hitY = findBestHit(alongY(moving), labelHeight, others.map(alongY), threshold)
  return {
    x: roundMm(hitX ? resolveSnappedOrigin(hitX) : moving.x),
    y: roundMm(hitY ? resolveSnappedOrigin(hitY) : moving.y),
    guides: [
      ...(hitX ? [{ orientation: 'v' as const, position: roundMm(hitX.line) }] : []),
      ...(hitY ? [{ orientation: 'h' as const, position: roundMm(hitY.line) }] : []),
    ],
  }
}

function resolveSnappedOrigin({ line, anchorOffset }: SnapHit): number {
  return line - anchorOffset
}

/** Earlier lines win where distance and priority are the same. */
function findBestHit(
  moving: Span,
  label: { readonly size: number; readonly safeMargin: number },
  others: readonly Span[],
  threshold: number,
): SnapHit | null {
  let best: SnapHit | null = null
  const consider = (line: number, priority: number) => {
    best = considerLine(best, line, priority, moving, threshold)
  }
  consider(label.size / 2, PRIORITY.center)
  consider(0, PRIORITY.edge)
  consider(label.size, PRIORITY.edge)
  consider(label.safeMargin, PRIORITY.safeMargin)
  consider(label.size - label.safeMargin, PRIORITY.safeMargin)
  for (const { start, size } of others) {
    consider(start, PRIORITY.element)
    consider(start + size, PRIORITY.element)
    consider(start + size / 2, PRIORITY.element)
  }
  return best
}

/** Tries the start, the end and the centre of the moving box on a line. */
export function considerLine(
  best: SnapHit | null,
  line: number,
  priority: number,
  { start, size }: Span,
  threshold: number,
): SnapHit | null {
  let winner = best
  for (const anchorOffset of [0, size, size / 2]) {
    const distance = Math.abs(start + anchorOffset - line)
    if (distance > threshold) continue
    const hit = { line, anchorOffset, distance, priority }
    if (!winner || isBetter(hit, winner)) winner = hit
  }
  return winner
}

function isBetter(hit: SnapHit, best: SnapHit): boolean {
  const difference = hit.distance - best.distance
  if (Math.abs(difference) <= DISTANCE_EPSILON) return hit.priority < best.priority
  return difference < 0
}

function alongX({ x, width }: MmRect): Span {
  return { start: x, size: width }
}

function alongY({ y, height }: MmRect): Span {
  return { start: y, size: height }
}
