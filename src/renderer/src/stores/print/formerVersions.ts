import { toRaw } from 'vue'
import type { PrintLog } from '@/core/document/records'
import type { JobRow } from '@/core/printJobs/labelSource'
import type { LabelBalance } from '@/core/printLogs/labelBalance'
import { countOfCells } from '@/core/quantity/rowCount'
import { localDateString } from '@/core/serial/jobSerial'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useSheetStore } from '../sheet/sheetStore'
import type { PlannedLabels } from './startOf'
import { rowsListedAgain, tablesOf, type SheetTable } from './sheetTables'

/**
 * A table that was corrected and came again below has rows of its own, but its garments have the
 * labels of the former ones: by new row the id of the one before.
 */
export type FormerRows = ReadonlyMap<string, string>

/** Only rows that came with a table and were never printed have any. */
export function rowsOfFormerVersions(start: PlannedLabels): FormerRows {
  const { recorded } = usePrintLogStore()
  const { rows, cutRows } = useSheetStore()
  // A job also lists rows without a quantity.
  const isPrinted = ({ id }: JobRow) =>
    start.templateIds.some(
      (each) => recorded.out(id, each) > 0 || (recorded.lastJob(id, each)?.planned ?? 0) > 0,
    )
  const isNew = (row: JobRow) => !cutRows.has(row.id) && !isPrinted(row)
  const due = new Set(start.rows.flatMap(({ rowId, planned }) => (planned > 0 ? rowId : [])))
  if (!toRaw(rows).some((row) => due.has(row.id) && isNew(row))) return new Map()
  const tables = tablesOf(toRaw(rows)).toSorted(
    (one, other) => (one.place ?? -1) - (other.place ?? -1),
  )
  const former = new Map<string, string>()
  tables.forEach((table, index) => {
    if (table.place === null || !table.rows.some(isNew)) return
    const before = tables
      .slice(0, index)
      .filter((each) => each.rows.some((row) => isPrinted(row) || former.has(row.id)))
      .toReversed()
    // A version that was not printed may itself be one of another.
    for (const [row, { id }] of formerRows(table, { before, former, start }))
      if (isNew(row)) former.set(row.id, former.get(id) ?? id)
  })
  // Of several versions only the last one that is printed counts.
  const started = tables.filter((table) => table.rows.some(({ id }) => due.has(id)))
  const latest = new Map(
    started.flatMap((table) => table.rows.map(({ id }) => [former.get(id), id] as const)),
  )
  return new Map([...latest].flatMap(([formerId, id]) => (formerId ? [[id, formerId]] : [])))
}

interface Search {
  /** Tables with labels, the newest first. */
  readonly before: readonly SheetTable<JobRow>[]
  /** What is known of them. */
  readonly former: FormerRows
  readonly start: PlannedLabels
}

/** None for a new order, which has most lines otherwise, and for the whole of one of another day. */
function formerRows(
  table: SheetTable<JobRow>,
  { before, former, start: { templateIds, textsOf } }: Search,
): [JobRow, JobRow][] {
  const { cutRows, qtyColumnIndex, printConfig } = useSheetStore()
  const printLog = usePrintLogStore()
  const balance = withFormerRows(printLog.balance, former)
  const isOfToday = printedToday(templateIds[0])
  const countOf = ({ cells }: JobRow) =>
    countOfCells(cells, qtyColumnIndex, printConfig.multiplier).count

  for (const printed of before) {
    const known = rowsListedAgain(printed, table).flatMap((row, index) => {
      const now = table.rows[index]
      if (!row || !now) return []
      const [first = ''] = templateIds
      // Once it is printed, its quantity may be cleared.
      const planned = balance.lastJob(now.id, first)?.planned ?? countOf(now)
      const [plannedBefore, texts] = [countOf(row), textsOf(now.cells)]
      const labels = templateIds.map((id, template) => {
        const left = cutRows.has(row.id) ? plannedBefore : balance.missing(row.id, id)
        return { out: balance.outForOrder(row.id, id, texts[template] ?? ''), left }
      })
      return {
        rows: [now, row] as [JobRow, JobRow],
        isOfToday: isOfToday(former.get(row.id) ?? row.id),
        isOut: labels.every(({ out }) => out === planned),
        isAsBefore:
          plannedBefore === planned ||
          labels.every(({ out, left }) => out + left === planned) ||
          (cutRows.has(row.id) && labels.every(({ out, left }) => left === 0 && out > planned)),
      }
    })
    // Nobody can tell whether it is the next order: on the same day its user is asked.
    const isSameAgain = known.length === table.rows.length && known.some((line) => line.isOfToday)
    if (!isSameAgain && known.filter(({ isOut }) => isOut).length === table.rows.length) break
    const asBefore = known.filter(({ isAsBefore }) => isAsBefore)
    if (asBefore.length * 2 >= table.rows.length || isSameAgain)
      return known.map(({ rows }) => rows)
  }
  return []
}

/** By row, whether its last job with this template began today. */
export function printedToday(templateId = ''): (rowId: string) => boolean {
  const { balance, logs } = usePrintLogStore()
  const ofToday = new Set<unknown>(logs.filter(beganToday).map(({ id }) => id))
  return (rowId) => ofToday.has(balance.lastJob(rowId, templateId)?.jobId)
}

function beganToday({ startedAt }: PrintLog): boolean {
  return localDateString(new Date(startedAt)) === localDateString(new Date())
}

export function withFormerRows(balance: LabelBalance, former: FormerRows): LabelBalance {
  const idOf = (rowId: string) => former.get(rowId) ?? rowId
  return {
    ...balance,
    out: (rowId, templateId) => balance.out(idOf(rowId), templateId),
    older: (rowId, templateId, now) => balance.older(idOf(rowId), templateId, now),
    outForOrder: (rowId, templateId, now) => balance.outForOrder(idOf(rowId), templateId, now),
  }
}
