/*
 * Builds small sheets from plain strings and opens them in a store for tests. The readers it hands
 * out look at the store at each call, so they show the state after an edit.
 */
import { createPinia, setActivePinia } from 'pinia'
import type { SheetData } from '@/core/document/records'
import { useSheetStore } from '../sheetStore'

/** A fresh program with this sheet: the header row first. All rows are ticked. */
export function openSheet(header: readonly string[], ...rows: readonly (readonly string[])[]) {
  // Has to come before useSheetStore, which joins the active Pinia. Other stores that a test asks
  // for later share it.
  setActivePinia(createPinia())
  const store = useSheetStore()
  store.setSheet(sheetOf(header, rows))
  const cells = () => store.rows.map((row) => row.cells.join(' '))
  const names = () => store.columns.map(({ name }) => name)
  return { store, cells, names }
}

export function sheetOf(
  header: readonly string[],
  rows: readonly (readonly string[])[],
): SheetData {
  // Cell arrays are copied, so the sheet does not share them with the caller.
  return {
    name: 'Sheet1',
    frozenHeader: true,
    columns: header.map((name) => ({ key: '', name, width: 65, isBlank: false })),
    rows: rows.map((cells, i) => ({ id: `row${i}`, checked: true, cells: [...cells] })),
  }
}
