import type { PlannedStart } from '@bridge/records'
import { toRaw } from 'vue'
import { scene } from '@/config/scene'
import { findEmptyRows, type EmptyRows } from '@/core/printJobs/emptyRows'
import type { LabelPlan } from '@/core/printJobs/planLabels'
import { isInPrintRange } from '@/core/quantity/printRange'
import { useSheetStore } from '../sheet/sheetStore'
import type { IsNew } from './acceptedFacts'
import { usePrintStore } from './printStore'
import type { StartConcern } from './startConcerns'

/** The rows from `firstIndex` on whose labels the next start would print for nothing. */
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

export function emptyRowsPrinted(
  { source }: PlannedStart,
  { layout }: LabelPlan,
  isNew: IsNew,
): StartConcern | null {
  const empty = findEmptyRows(source, layout.templates, (index) =>
    isNew('empty-row', ...(source.rows[index]?.cells ?? [])),
  )
  return empty && { id: 'empty-rows', text: scene.controlBar.emptyRows(empty) }
}
