import { toRaw } from 'vue'
import type { JobRow } from '@/core/printJobs/labelSource'
import { piecesOf } from '@/core/printLogs/reprintShare'
import { sameArticles, type RecordedRows } from '@/core/sheet/data/sameArticles'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useSheetStore } from '../sheet/sheetStore'

/** Rows that came together. */
export interface SheetTable<Row> {
  /** Null for rows that were typed, or that nobody has seen coming. */
  readonly place: number | null
  /** Among all rows asked for. */
  readonly firstIndex: number
  readonly rows: readonly Row[]
  /** Two tables with none in common are compared no further: a sheet may have one for each day. */
  readonly articles: ReadonlySet<string>
}

export function tablesOf<Row extends JobRow>(rows: readonly Row[]): SheetTable<Row>[] {
  const places = new Map(toRaw(useSheetStore().rows).map(({ id, table }) => [id, table]))
  const tables = new Map<number | null, SheetTable<Row> & { rows: Row[]; articles: Set<string> }>()
  const articleOf = articlesOfSheet()
  rows.forEach((row, firstIndex) => {
    const known = places.get(row.id)
    const place = typeof known === 'number' ? known : null
    const table = tables.get(place) ?? { place, firstIndex, rows: [], articles: new Set() }
    table.rows.push(row)
    table.articles.add(articleOf(row))
    tables.set(place, table)
  })
  return [...tables.values()]
}

/** Whatever `sameArticles` knows a row by, this text is the same, too. */
function articlesOfSheet(): (row: JobRow) => string {
  const { columns, printConfig, qtyColumnIndex } = useSheetStore()
  const barcodeIndex = columns.findIndex(({ key }) => key === printConfig.barcodeColumnKey)
  return ({ cells }) =>
    cells[barcodeIndex]?.trim() || cells.filter((_, index) => index !== qtyColumnIndex).join('\0')
}

/** For each row of the later table that of the earlier one which it lists anew. */
export function rowsListedAgain<Row extends JobRow>(
  earlier: SheetTable<Row>,
  later: SheetTable<JobRow>,
): (Row | undefined)[] {
  if (![...later.articles].some((article) => earlier.articles.has(article))) {
    return later.rows.map(() => undefined)
  }
  const { columns, printConfig } = useSheetStore()
  const table = ({ rows }: SheetTable<JobRow>) => ({ columns, rows, printConfig })
  const before = { ...table(earlier), recordedRows: recordedRows() }
  const found = sameArticles(before, table(later), [...columns.keys()])
  return found.map((position) => earlier.rows[position ?? -1])
}

function recordedRows(): RecordedRows {
  const { recorded } = usePrintLogStore()
  const { multiplier } = useSheetStore().printConfig
  const printedOf = (id: string) =>
    Math.max(
      0,
      ...recorded.templateIds.map((each) => {
        const garments = recorded.lastJob(id, each)?.garments ?? []
        return piecesOf(garments.filter(({ areOfOrderBefore }) => !areOfOrderBefore))
      }),
    )
  return {
    has: (id) => printedOf(id) > 0,
    get: (id) => String(printedOf(id) / multiplier),
  }
}

/** Sorting mixes tables. */
export function cameBefore(one: SheetTable<unknown>, other: SheetTable<unknown>): boolean {
  return one.place === null || other.place === null
    ? one.firstIndex < other.firstIndex
    : one.place < other.place
}
