import { isRecord } from './jsonRecord'
import type { SheetRow } from './records'

type AnyRow = Pick<SheetRow, 'id'>

/**
 * What a page has sent last of the work in it. Rows and templates are replaced, never changed, and
 * who types replaces one: the next time, the page only names those that are there already.
 */
export interface SentWork<Row = unknown> {
  readonly id: string
  readonly rows: readonly Row[]
  readonly templates: unknown
}

/** Rows that follow one another in both lists: the place of the first, and the one behind the last. */
type Run = [start: number, end: number]

/** What goes in the place of rows and templates. Absent templates are those of before. */
export function deltaSince<Row extends AnyRow, Templates>(
  { id, rows, templates }: SentWork<Row> & { readonly templates: Templates },
  last: SentWork<Row> | null,
) {
  return {
    sent: { id, since: last?.id ?? null },
    rows: last ? runsIn(rows, last.rows) : rows,
    templates: templates === last?.templates ? undefined : templates,
  }
}

function runsIn<Row extends AnyRow>(rows: readonly Row[], known: readonly Row[]): (Row | Run)[] {
  let places: Map<Row, number> | undefined
  function placeOf(row: Row, index: number): number | undefined {
    const there = known[index]
    if (there === row) return index
    // Changed where it stands, as nearly always. Any other may have moved.
    if (there?.id === row.id) return undefined
    places ??= new Map(known.map((one, place) => [one, place]))
    return places.get(row)
  }

  const entries: (Row | Run)[] = []
  let index = 0
  for (let row = rows[0]; row; row = rows[index]) {
    const start = placeOf(row, index)
    if (start === undefined) {
      entries.push(row)
      index++
    } else {
      // Bare: this is the way past all the rows, and the user is typing.
      let end = start
      while (end < known.length && known[end] === rows[index]) {
        end++
        index++
      }
      entries.push([start, end])
    }
  }
  return entries
}

/** The whole document, and what its page names from now on. Undefined when it names something else. */
export function withDelta(document: unknown, last: SentWork | null) {
  if (!isRecord(document) || !isRecord(document.sent) || !isRecord(document.sheet)) return undefined
  const { sent, sheet, ...rest } = document
  const { id, since } = sent
  const isKnown = since === null || since === last?.id
  if (!isKnown || typeof id !== 'string' || !Array.isArray(sheet.rows)) return undefined
  const known = last?.rows ?? []
  const rows = sheet.rows.flatMap((entry: unknown) =>
    Array.isArray(entry) ? known.slice(entry[0], entry[1]) : [entry],
  )
  const templates = document.templates ?? last?.templates
  return {
    document: { ...rest, templates, sheet: { ...sheet, rows } },
    sent: { id, rows, templates },
  }
}
