import type { PlannedStart } from '@bridge/records'
import { toRaw } from 'vue'
import { scene } from '@/config/scene'
import { findEmptyRows, type EmptyRows } from '@/core/printJobs/emptyRows'
import type { LabelPlan } from '@/core/printJobs/planLabels'
import { isInPrintRange } from '@/core/quantity/printRange'
import { useCommandStore } from '../commands/commandStore'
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
  { source, purpose }: PlannedStart,
  { layout }: LabelPlan,
  isNew: IsNew,
): StartConcern | null {
  const empty = findEmptyRows(source, layout.templates, (index) =>
    isNew('empty-row', ...(source.rows[index]?.cells ?? [])),
  )
  if (!empty) return null
  const text = scene.controlBar.emptyRows(empty)
  // Its rows are ticked in a dialog of its own.
  if (purpose === 'reprint') return { id: 'empty-rows', text }
  const printOthers = { text: scene.startConcerns.printOthers, run: () => printWithout(empty) }
  return { id: 'empty-rows', text, actions: [printOthers] }
}

/** In every range: what is left of it is ticked. */
function printWithout({ rowIds }: EmptyRows): void {
  const sheet = useSheetStore()
  const { rows, printConfig } = sheet
  const leftOut = new Set(rowIds)
  const isPrinted = (index: number) =>
    isInPrintRange(printConfig, index, rows[index]) && !leftOut.has(rows[index]?.id ?? '')
  const indexes = [...rows.keys()]
  const printed = new Set(indexes.filter(isPrinted))
  sheet.setAllChecked(
    false,
    indexes.filter((index) => !printed.has(index)),
  )
  sheet.setAllChecked(true, [...printed])
  sheet.setPrintRange('checked')
  useCommandStore().run('startPrint')
}
