/*
 * Names what a guide lies on by comparing its position with the lines of the label.
 */
import { roundMm } from '../units'
import type { MmSize } from './mmRect'
import type { SnapGuide } from './snapping'

export type SnapTarget = 'canvasCenter' | 'canvasEdge' | 'safeMargin' | 'element'

/** What the status bar calls a guide. */
export function describeGuide(
  { orientation, position }: SnapGuide,
  canvas: MmSize,
  safeMargin: number,
): SnapTarget {
  const extent = orientation === 'v' ? canvas.width : canvas.height
  // Guide positions arrive rounded, so the lines must be rounded too before they are compared
  // strictly.
  const isAt = (...lines: number[]) => lines.some((line) => roundMm(line) === position)
  // Centre before edge before margin, as in snapping: a margin of 0 reads as the edge.
  if (isAt(extent / 2)) return 'canvasCenter'
  if (isAt(0, extent)) return 'canvasEdge'
  return isAt(safeMargin, extent - safeMargin) ? 'safeMargin' : 'element'
}
