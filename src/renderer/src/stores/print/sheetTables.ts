import { toRaw } from 'vue'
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

/** Sorting mixes tables. */
export function cameBefore(one: SheetTable<unknown>, other: SheetTable<unknown>): boolean {
  return one.place === null || other.place === null
    ? one.firstIndex < other.firstIndex
    : one.place < other.place
}
