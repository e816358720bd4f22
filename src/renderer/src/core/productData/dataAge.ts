import { baselineEntry, isKnownAsGone, type ProductBaselineEntry } from './baseline'
import type { ProductRow } from './productColumns'
import type { ProductLink } from './productLink'

/** As dates where both read as dates: a source may write the same moment in several ways. */
export function isLater(time: string, than: string): boolean {
  const lead = Date.parse(time) - Date.parse(than)
  return Number.isNaN(lead) ? time > than : lead > 0
}

export function laterOf(first: string | null, second: string | null): string | null {
  if (first === null || second === null) return first ?? second
  return isLater(second, first) ? second : first
}

/**
 * A sheet may know more than this computer, which was away while others worked on the file: it never
 * goes back to what is older than it. `dataTime` is that of the local rows; null: unknown.
 */
export function dataAge(link: ProductLink, dataTime: string | null) {
  const isBehind = dataTime !== null && link.dataTime !== null && isLater(link.dataTime, dataTime)
  return {
    /** What the sheet lacks may have been deleted since. */
    isBehind,
    isOutdated({ sku, updatedAt }: ProductRow): boolean {
      const taken = baselineEntry(link.baseline, sku)
      if (!taken) return false
      return isKnownAsGone(taken) ? isBehind : isLater(taken.u, updatedAt)
    },
    /** Of a product that the local rows lack. */
    isDeleted: (taken: ProductBaselineEntry) =>
      !isKnownAsGone(taken) && (dataTime === null || isLater(dataTime, taken.u)),
  }
}
