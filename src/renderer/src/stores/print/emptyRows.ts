import type { PlannedStart } from '@bridge/records'
import { toRaw } from 'vue'
import { scene } from '@/config/scene'
import { findEmptyRows, type EmptyRows } from '@/core/printJobs/emptyRows'
import { jobLayout } from '@/core/printJobs/jobLayout'
import { isInPrintRange } from '@/core/quantity/printRange'
import { useSheetStore } from '../sheet/sheetStore'
import { toldUnfilled } from './columnConcerns'
import { usePrintStore } from './printStore'
import type { StartConcern } from './startConcerns'

/** The rows whose labels the next start would print for nothing. */
export function emptyRows(isAsked = (_rowIndex: number) => true): EmptyRows | null {
  const sheet = useSheetStore()
  // Heard for every row, and asked of one: a reader of each would cost as much as the search.
  sheet.rows.some(() => true)
  const { columns, printConfig, qtyColumnIndex } = sheet
  const rows = toRaw(sheet.rows)
  return findEmptyRows(
    { rows, columns, qtyColumnIndex, multiplier: printConfig.multiplier },
    usePrintStore().selectedTemplates,
    (index) => isAsked(index) && isInPrintRange(printConfig, index, rows[index]),
  )
}

/** The same of an import, beside `columnNotices`. */
export function emptyRowsImported(firstIndex: number): EmptyRows | null {
  const { rows } = useSheetStore()
  return untold(usePrintStore().selectedTemplates, (isMeant) =>
    emptyRows((index) => index >= firstIndex && isMeant(rows[index]?.id)),
  )
}

export function emptyRowsPrinted({ source }: PlannedStart): StartConcern | null {
  const { templates } = jobLayout({ ...source, rows: [] })
  const empty = untold(templates, (isMeant) =>
    findEmptyRows(source, templates, (index) => isMeant(source.rows[index]?.id)),
  )
  return empty && { id: 'empty-rows', text: scene.controlBar.emptyRows(empty) }
}

type IsMeant = (rowId: string | undefined) => boolean

/** Without the rows whose workbook lacks the columns: that is told of them. */
function untold(
  templates: Parameters<typeof toldUnfilled>[0],
  find: (isMeant: IsMeant) => EmptyRows | null,
): EmptyRows | null {
  const found = find(() => true)
  if (!found) return null
  const isTold = toldUnfilled(templates, found.columnNames)
  return find((rowId) => !isTold(rowId))
}
