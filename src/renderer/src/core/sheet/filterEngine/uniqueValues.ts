/*
 * Counts the different texts of a column and narrows such a list by a keyword. Texts are counted
 * untrimmed and with their case, so "Red" and "Red " are two values, while the search ignores
 * case. The matches are kept in full beside the part that is shown.
 */
import { appConfig } from '@/config/appConfig'
import { cellText, type RowCells } from './rowCells'

/** A text exactly as cells hold it, and how many rows do. */
export interface UniqueValue {
  readonly value: string
  readonly count: number
}

interface CandidateValues {
  readonly matched: readonly UniqueValue[]
  /** The first of them, as many as a list can show. */
  readonly shown: readonly UniqueValue[]
  readonly hiddenCount: number
}

const localeCollator = new Intl.Collator()

export function getUniqueValues(rows: readonly RowCells[], colIndex: number): UniqueValue[] {
  const counts = new Map<string, number>()
  for (const row of rows) {
    const text = cellText(row, colIndex)
    counts.set(text, (counts.get(text) ?? 0) + 1)
  }
  return Array.from(counts, ([value, count]) => ({ value, count })).toSorted((a, b) =>
    localeCollator.compare(a.value, b.value),
  )
}

export function matchUniqueValues(
  values: readonly UniqueValue[],
  keyword: string,
  limit: number = appConfig.filterUniqueValueLimit,
): CandidateValues {
  const needle = keyword.trim().toLowerCase()
  const matched = values.filter(({ value }) => value.toLowerCase().includes(needle))
  // A negative limit must become 0, since slice would take it as counted from the end.
  const shown = matched.slice(0, Math.max(0, Math.floor(limit)))
  return { matched, shown, hiddenCount: matched.length - shown.length }
}
