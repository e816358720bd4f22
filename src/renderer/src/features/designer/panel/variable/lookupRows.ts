import { fromTSV } from '@/core/sheetFiles/clipboardText'

export type LookupRow = readonly [original: string, display: string]

/**
 * Of rows with the same original the last gives the text and the first the place. Entries are
 * defined, not assigned: "__proto__" is an original like any other.
 */
export function mappingOf(rows: readonly LookupRow[]): Record<string, string> {
  return Object.fromEntries(rows)
}

/** Looks empty, and is the original of no row yet. */
export function blankOriginal(rows: readonly LookupRow[]): string {
  const taken = new Set(rows.map(([original]) => original))
  let blanks = ''
  while (taken.has(blanks)) blanks += ' '
  return blanks
}

/** The first two columns of cells copied from a spreadsheet. */
export function pastedRows(text: string): LookupRow[] {
  const rows = fromTSV(text.replaceAll(/\r\n?/g, '\n'))
  return rows.map(([original = '', display = '']) => [original, display])
}
