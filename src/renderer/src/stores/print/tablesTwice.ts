import { toRaw } from 'vue'
import type { PlannedStart } from '@bridge/records'
import { scene } from '@/config/scene'
import type { JobRow } from '@/core/printJobs/labelSource'
import { captureJobRows, plannedPiecesOf } from '@/core/printJobs/printSource'
import { countOfCells } from '@/core/quantity/rowCount'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useSheetStore } from '../sheet/sheetStore'
import { areQuantitiesCleared } from './labelsOutAlready'
import { printOnly } from './printOnly'
import { cameBefore, rowsListedAgain, tablesOf, type SheetTable } from './sheetTables'
import type { StartConcern } from './startConcerns'

const texts = scene.startConcerns

/**
 * A table that was corrected and came again stands below the one before. One table may list an
 * article as often as it likes: that is how sizes and cartons are ordered.
 */
export function tablesTwice({ source, purpose }: PlannedStart): StartConcern | null {
  if (purpose === 'reprint') return null
  const { rowIds, listedIds, arePrinted, tables } = replacedRows(source.rows.filter(isPrinted))
  if (rowIds.size === 0) return null
  const isReplaced = ({ id }: JobRow) => rowIds.has(id)
  const rows = source.rows.filter(isReplaced)
  const numbersOf = (isMeant: (row: JobRow) => boolean) =>
    source.rowNumbers.filter((_, index) => isMeant(source.rows[index]!))
  const rowNumbers = numbersOf(isReplaced)
  // Nobody can tell whether they are no longer ordered, or the later table is another order.
  const leftOut = numbersOf((row) => isReplaced(row) && !listedIds.has(row.id))
  const pieces = plannedPiecesOf(captureJobRows({ ...source, rows }), source.templates)
  const others = new Set(source.rows.filter((row) => !isReplaced(row)).map(({ id }) => id))
  const action = { text: texts.lastTableOnly, run: printOthers }
  return {
    id: 'tables-twice',
    text:
      leftOut.length > 0
        ? texts.tableTwiceInPart(rowNumbers, leftOut, pieces)
        : texts.tablesTwice(rowNumbers, pieces, arePrinted),
    actions: [action],
  }

  function isPrinted({ cells }: JobRow): boolean {
    return countOfCells(cells, source.qtyColumnIndex, source.multiplier).count > 0
  }

  /** What a stopped job has left of a table is no longer due when the later one takes its place. */
  function printOthers(): void {
    const sheet = useSheetStore()
    const meant = new Set(sheet.rows.flatMap(({ id }, index) => (others.has(id) ? index : [])))
    const former = arePrinted ? new Map<string, string>() : idsToTakeOver(tables, rowIds)
    if (former.size > 0) {
      const colIndex = sheet.qtyColumnIndex ?? -1
      const patches = sheet.rows.flatMap(({ id }, rowIndex) =>
        rowIds.has(id) ? { rowIndex, colIndex, value: '0' } : [],
      )
      sheet.cutToRest(patches, rowIds, former)
    }
    printOnly((_, rowIndex) => meant.has(rowIndex))
  }
}

interface ReplacedRows {
  readonly rowIds: ReadonlySet<string>
  /** Those of them that the later table lists. It may leave out others. */
  readonly listedIds: ReadonlySet<string>
  /** Their articles have labels from the later table. */
  readonly arePrinted: boolean
  /** With rows that are due or done. */
  readonly tables: readonly SheetTable<JobRow>[]
}

function replacedRows(printed: readonly JobRow[]): ReplacedRows {
  const { recorded } = usePrintLogStore()
  const { rows, cutRows, rowsKnownAgain } = useSheetStore()
  const isDone = ({ id }: JobRow) =>
    recorded.templateIds.some((each) => recorded.out(id, each) > 0) &&
    recorded.templateIds.some((each) => recorded.missing(id, each) === 0)
  const isCorrected = ({ id }: JobRow) => cutRows.has(id) || rowsKnownAgain.has(id)
  const isOrdered = (row: JobRow) => areQuantitiesCleared() || isCorrected(row) || !isDone(row)
  const dueIds = new Set(printed.filter(isOrdered).map(({ id }) => id))
  const isDue = ({ id }: JobRow) => dueIds.has(id)
  // Of a corrected table, lines may be done.
  const tables = tablesOf(
    toRaw(rows).filter((row) => isDue(row) || cutRows.has(row.id) || isDone(row)),
  )
  const replacedIn = (later: SheetTable<JobRow>) =>
    later.place === null
      ? []
      : tables
          .filter((table) => cameBefore(table, later))
          .flatMap((table) => replacedBy(later, table))
          .filter(({ row }) => isDue(row))
  const [due, done] = [true, false].map((areDue) =>
    tables.filter(({ rows: ofTable }) => ofTable.some(isDue) === areDue).flatMap(replacedIn),
  )
  const replaced =
    due!.length > 0 ? due! : done!.filter(({ row }) => isCorrected(row) || !isDone(row))
  return {
    rowIds: new Set(replaced.map(({ row }) => row.id)),
    listedIds: new Set(replaced.flatMap(({ row, isListed }) => (isListed ? row.id : []))),
    arePrinted: due!.length === 0,
    tables,
  }
}

/** By row of a later table the one that it replaces, where only that is known to print records. */
function idsToTakeOver(
  tables: readonly SheetTable<JobRow>[],
  replacedIds: ReadonlySet<string>,
): ReadonlyMap<string, string> {
  const { recorded } = usePrintLogStore()
  const isListed = ({ id }: JobRow) =>
    recorded.templateIds.some((each) => recorded.lastJob(id, each) !== null)
  const isFormer = (row: JobRow) => replacedIds.has(row.id) && isListed(row)
  const isNew = (row: JobRow) => !replacedIds.has(row.id) && !isListed(row)
  const former = new Map<string, string>()
  const taken = new Set<string>()
  for (const later of tables.filter(({ rows }) => rows.some(isNew))) {
    for (const earlier of tables.filter(({ rows }) => rows.some(isFormer))) {
      if (!cameBefore(earlier, later)) continue
      rowsListedAgain(earlier, later).forEach((row, index) => {
        const now = later.rows[index]!
        if (!row || !isFormer(row) || !isNew(now) || former.has(now.id) || taken.has(row.id)) return
        former.set(now.id, row.id)
        taken.add(row.id)
      })
    }
  }
  return former
}

/** Those of a table that another one lists anew. Two orders may have some articles in common. */
function replacedBy(
  later: SheetTable<JobRow>,
  earlier: SheetTable<JobRow>,
): { row: JobRow; isListed: boolean }[] {
  const found = rowsListedAgain(earlier, later)
  const again = found.filter((row) => row !== undefined)
  if (again.length * 2 < Math.min(earlier.rows.length, later.rows.length)) return []
  // Unlike a few lines that are sent anew, a whole table leaves out what is no longer ordered.
  const isWhole = later.rows.some(({ cells }, index) =>
    found[index]?.cells.every((text, column) => text === cells[column]),
  )
  const replaced = isWhole && earlier.place !== null ? earlier.rows : again
  const listed = new Set(again)
  return replaced.map((row) => ({ row, isListed: listed.has(row) }))
}
