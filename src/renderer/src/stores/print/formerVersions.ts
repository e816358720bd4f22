import { toRaw } from 'vue'
import { formerLabels, type PrintedRow } from '@/core/printLogs/formerLabels'
import type { LabelBalance } from '@/core/printLogs/labelBalance'
import type { StartRow } from '@/core/printLogs/startedAgain'
import type { StoredRow } from '@/core/sheet/data/storedRow'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useSheetStore } from '../sheet/sheetStore'
import { tablesOf } from './sheetTables'

/** By row, for each template: labels that its article has from a former version of its table. */
export type FormerLabels = ReadonlyMap<string, readonly number[]>

export interface PrintedTemplates {
  readonly templateIds: readonly string[]
  readonly textsOf: readonly ((cells: readonly string[]) => string)[]
}

/** Only rows that came with a table and were never printed have any. */
export function labelsOfFormerVersions(
  start: readonly StartRow[],
  templates: PrintedTemplates,
  cutRows: ReadonlySet<string>,
): FormerLabels {
  const { balance } = usePrintLogStore()
  const isNew = ({ rowId }: StartRow) =>
    !cutRows.has(rowId) && templates.templateIds.every((id) => balance.lastJob(rowId, id) === null)
  const due = start.filter(({ planned }) => planned > 0)
  const tables = tablesOf(due.map((row) => ({ ...row, id: row.rowId }))).filter(
    ({ place, rows }) => place !== null && rows.every(isNew),
  )
  if (tables.length === 0) return new Map()
  const printed = printedRows(templates)
  return new Map(tables.flatMap(({ rows }) => [...formerLabels(rows, printed)]))
}

export function withFormerLabels(
  balance: LabelBalance,
  templateIds: readonly string[],
  former: FormerLabels,
): LabelBalance {
  return {
    ...balance,
    out: (rowId, templateId) =>
      balance.out(rowId, templateId) + (former.get(rowId)?.[templateIds.indexOf(templateId)] ?? 0),
  }
}

/** By the tables that they came with, the newest first. */
function printedRows({ templateIds, textsOf }: PrintedTemplates): PrintedRow[][] {
  const { balance } = usePrintLogStore()
  const rows = toRaw(useSheetStore().rows).filter(({ id }) =>
    templateIds.some((each) => balance.lastJob(id, each) !== null),
  )
  const printed = ({ id: rowId, cells }: StoredRow): PrintedRow => {
    const texts = textsOf.map((textOf) => textOf(cells))
    const out = templateIds.map(
      (id, index) => balance.out(rowId, id) - balance.older(rowId, id, texts[index] ?? ''),
    )
    return { texts, out, missing: templateIds.map((id) => balance.missing(rowId, id)) }
  }
  return tablesOf(rows)
    .toSorted((one, other) => (other.place ?? -1) - (one.place ?? -1))
    .map((table) => table.rows.map(printed))
}
