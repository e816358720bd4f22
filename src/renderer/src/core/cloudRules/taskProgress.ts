/*
 * Turns piece counts into a whole percentage, 0 without a plan.
 */
import { clamp } from '../clamp'

export function taskProgressPercent(printedPieces: number, plannedPieces: number | null): number {
  if (plannedPieces === null || plannedPieces <= 0) return 0
  return clamp(Math.round((printedPieces * 100) / plannedPieces), 0, 100)
}
