import { toRaw } from 'vue'
import type { JobRow } from '@/core/printJobs/labelSource'
import { sameArticles } from '@/core/sheet/data/sameArticles'
import { useSheetStore } from '../sheet/sheetStore'

/** Rows that came together. */
export interface SheetTable<Row> {
  /** Null for rows that were typed, or that nobody has seen coming. */
  readonly place: number | null
  /** Among all rows asked for. */
  readonly firstIndex: number
  readonly rows: readonly Row[]
}

export function tablesOf<Row extends { readonly id: string }>(
  rows: readonly Row[],
): SheetTable<Row>[] {
  const places = new Map(toRaw(useSheetStore().rows).map(({ id, table }) => [id, table]))
  const tables = new Map<number | null, SheetTable<Row> & { rows: Row[] }>()
  rows.forEach((row, firstIndex) => {
    const known = places.get(row.id)
    const place = typeof known === 'number' ? known : null
    const table = tables.get(place)
    if (table) table.rows.push(row)
    else tables.set(place, { place, firstIndex, rows: [row] })
  })
  return [...tables.values()]
}

/** For each row of the later table that of the earlier one which it lists anew. */
export function rowsListedAgain<Row extends JobRow>(
  earlier: SheetTable<Row>,
  later: SheetTable<JobRow>,
): (Row | undefined)[] {
  const { columns, printConfig } = useSheetStore()
  const table = ({ rows }: SheetTable<JobRow>) => ({ columns, rows, printConfig })
  const found = sameArticles(table(earlier), table(later), [...columns.keys()])
  return found.map((position) => earlier.rows[position ?? -1])
}

/** Sorting mixes tables. */
export function cameBefore(one: SheetTable<unknown>, other: SheetTable<unknown>): boolean {
  return one.place === null || other.place === null
    ? one.firstIndex < other.firstIndex
    : one.place < other.place
}
