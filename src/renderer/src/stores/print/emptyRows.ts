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

/** Of the rows from this one on, those whose labels the next start would print for nothing. */
export function emptyRows(firstIndex = 0): EmptyRows | null {
  const sheet = useSheetStore()
  // Heard for every row, and asked of one: a reader of each would cost as much as the search.
  sheet.rows.some(() => true)
  const { columns, printConfig, qtyColumnIndex } = sheet
  const rows = toRaw(sheet.rows)
  return findEmptyRows(
    { rows, columns, qtyColumnIndex, multiplier: printConfig.multiplier },
    usePrintStore().selectedTemplates,
    (index) => index >= firstIndex && isInPrintRange(printConfig, index, rows[index]),
  )
}

export function emptyRowsPrinted(start: PlannedStart): StartConcern | null {
  const { source } = start
  const { templates } = jobLayout({ ...source, rows: [] })
  const found = findEmptyRows(source, templates)
  if (!found) return null
  const isTold = toldUnfilled(start, found.columnNames)
  const empty = findEmptyRows(source, templates, (index) => !isTold(source.rows[index]?.id))
  return empty && { id: 'empty-rows', text: scene.controlBar.emptyRows(empty) }
}
