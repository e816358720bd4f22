import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useSearch } from './useSearch'

/** The one search that the toolbar's field, the find dialog and the grid share. */
export function useSheetSearch() {
  const sheet = useSheetStore()
  return useSearch({
    rows: () => sheet.rows,
    headerTexts: () => sheet.columns.map(({ name }) => name),
    qtyColumnIndex: () => sheet.qtyColumnIndex,
  })
}
