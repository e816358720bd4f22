import type { StartRow } from './startedAgain'
import { handOut } from './submittedPieces'

/** By template. */
export interface PrintedRow {
  /** What its labels say. */
  readonly texts: readonly string[]
  /** On garments, with these texts. */
  readonly out: readonly number[]
  /** What its last job has left. */
  readonly missing: readonly number[]
}

/**
 * A table that was corrected and came again below has rows of its own, but its garments have the
 * labels of the former ones: so many for each row and template. Tables are given newest first.
 * Empty for a new order, which has most lines otherwise, and for one that is repeated as a whole.
 */
export function formerLabels(
  table: readonly StartRow[],
  printedTables: readonly (readonly PrintedRow[])[],
): ReadonlyMap<string, readonly number[]> {
  const planned = sumsByText(table, (row) => row.planned)
  const out = new Map<string, number>()
  const missing = new Map<string, number>()
  const isOut = (key: string) => out.get(key) === planned.get(key)
  const isOrdered = (key: string) =>
    (out.get(key) ?? 0) + (missing.get(key) ?? 0) === planned.get(key)

  for (const rows of printedTables) {
    const known = rows.filter((row) => keysOf(row).some((key) => planned.has(key)))
    if (known.length === 0) continue
    // A later version was to print what the one before had left.
    for (const [key, pieces] of sumsByText(known, (row, template) => row.missing[template])) {
      if (!missing.has(key)) missing.set(key, pieces)
    }
    for (const [key, pieces] of sumsByText(known, (row, template) => row.out[template])) {
      out.set(key, (out.get(key) ?? 0) + pieces)
    }
    if (table.every((row) => keysOf(row).every(isOut))) break
    const asBefore = table.filter((row) => keysOf(row).every(isOrdered))
    if (asBefore.length * 2 >= table.length) return handedOut(table, out)
  }
  return new Map()
}

function handedOut(table: readonly StartRow[], out: ReadonlyMap<string, number>) {
  const takes = new Map([...out].map(([key, pieces]) => [key, handOut(pieces)]))
  return new Map(
    table.map((row) => [row.rowId, keysOf(row).map((key) => takes.get(key)?.(row.planned) ?? 0)]),
  )
}

/** Labels that say the same are as good as each other. */
function keysOf({ texts }: Pick<PrintedRow, 'texts'>): string[] {
  return texts.map((text, template) => `${template} ${text}`)
}

function sumsByText<Row extends Pick<PrintedRow, 'texts'>>(
  rows: readonly Row[],
  piecesOf: (row: Row, template: number) => number | undefined,
): Map<string, number> {
  const sums = new Map<string, number>()
  for (const row of rows) {
    keysOf(row).forEach((key, template) => {
      sums.set(key, (sums.get(key) ?? 0) + (piecesOf(row, template) ?? 0))
    })
  }
  return sums
}
