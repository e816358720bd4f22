const DAY_MS = 24 * 60 * 60 * 1000
const DISABLED_RETENTION_MS = 7 * DAY_MS
const SWITCHED_RETENTION_MS = 7 * DAY_MS
const UNOPENED_RETENTION_MS = 30 * DAY_MS

/** What the cleanup knows of one cached revision. */
export interface SharedRevisionUsage {
  distributionId: string
  revision: number
  status: 'active' | 'disabled' | 'removed'
  isLatest: boolean
  /** It is open in the editor right now. */
  isCurrent: boolean
  /** The time it was cached, when it was never opened. */
  lastOpenedAt: string
  /** When the user opened a newer revision. */
  switchedAt: string | null
  disabledAt: string | null
}

export function isExpired(usage: SharedRevisionUsage, now: number): boolean {
  const msSince = (time: string) => now - Date.parse(time)
  if (usage.isCurrent) return false
  if (usage.status === 'removed') return true
  if (usage.status === 'disabled' && usage.disabledAt) {
    return msSince(usage.disabledAt) >= DISABLED_RETENTION_MS
  }
  if (usage.isLatest) return false
  if (usage.switchedAt && msSince(usage.switchedAt) >= SWITCHED_RETENTION_MS) return true
  return msSince(usage.lastOpenedAt) >= UNOPENED_RETENTION_MS
}

export function leastRecentFirst(usages: readonly SharedRevisionUsage[]): SharedRevisionUsage[] {
  return usages.toSorted((a, b) => Date.parse(a.lastOpenedAt) - Date.parse(b.lastOpenedAt))
}
