import { toRaw } from 'vue'
import { findEmptyRows, type EmptyRows } from '@/core/printJobs/emptyRows'
import { useSheetStore } from '../sheet/sheetStore'
import { usePrintStore } from './printStore'

/** Of the rows from this one on, those whose labels the next start would print for nothing. */
export function emptyRows(firstIndex = 0): EmptyRows | null {
  const sheet = useSheetStore()
  // Heard for every row, and asked of one: a reader of each would cost as much as the search.
  sheet.rows.some(() => true)
  const { columns, printConfig, qtyColumnIndex } = sheet
  const printed = { rows: toRaw(sheet.rows), columns, printConfig, qtyColumnIndex }
  return findEmptyRows(printed, usePrintStore().selectedTemplates, firstIndex)
}
