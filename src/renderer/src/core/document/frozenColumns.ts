/** Whole columns that the sheet has. */
export function normalizeFrozenColumnCount(value: unknown, columnCount: number): number {
  if (typeof value !== 'number' || !Number.isFinite(value)) return 0
  return Math.max(0, Math.min(Math.floor(value), columnCount))
}
