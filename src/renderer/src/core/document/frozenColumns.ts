import { clamp } from '../clamp'

/** Whole columns that the sheet has. */
export function normalizeFrozenColumnCount(value: unknown, columnCount: number): number {
  if (typeof value !== 'number' || !Number.isFinite(value)) return 0
  return clamp(Math.floor(value), 0, columnCount)
}
