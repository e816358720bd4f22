import { computed, toRaw } from 'vue'
import { calculateRowQuantity } from '@/core/quantity/rowCount'
import { FIRST_DATA_ROW_NUMBER } from '@/core/sheet/gridGeometry'
import { HEADER_ROW_INDEX } from '@/core/sheet/searchMatches'
import type { SheetStore } from '@/stores/sheet/sheetStore'
import type { SheetSearch } from '../search/useSearch'
import type { RowCheckMark } from './GridIndexPane.vue'
import type { ColumnProbe } from './useColumnResize'
import type { ShownRows } from './useShownRows'

/** What the panes show at a place of the grid. Row 0 holds the column names. */
export function gridCells(sheet: SheetStore, shown: ShownRows, search: SheetSearch) {
  const allCheckbox = computed<RowCheckMark>(() => {
    const shownCount = shown.visibleRowIndexes.value.length
    const checkedCount = countCheckedShown()
    if (checkedCount === 0) return 'off'
    return checkedCount === shownCount ? 'on' : 'mixed'
  })

  /** Counts again only when a tick changed, not for each edited cell. */
  function countCheckedShown(): number {
    const checkedCount = sheet.checkedRows
    const indexes = shown.visibleRowIndexes.value
    if (indexes.length === sheet.totalRows) return checkedCount
    const rows = toRaw(sheet.rows)
    return indexes.filter((index) => rows[index]?.checked).length
  }

  function rowAt(gridRow: number) {
    const index = shown.storeIndexOf(gridRow)
    return index === undefined ? undefined : sheet.rows[index]
  }

  function cellText(row: number, col: number): string {
    const text = row === 0 ? sheet.columns[col]?.name : rowAt(row)?.cells[col]
    return text ?? ''
  }

  function rowLabel(row: number): string {
    const index = shown.storeIndexOf(row)
    if (index !== undefined) return String(index + FIRST_DATA_ROW_NUMBER)
    // Blank rows count on from the last of the sheet, though a filter hides that.
    const hiddenCount = row === 0 ? 0 : sheet.totalRows - shown.visibleRowIndexes.value.length
    return String(row + 1 + hiddenCount)
  }

  function rowRepeated(row: number): boolean {
    const index = shown.storeIndexOf(row)
    return index !== undefined && sheet.duplicateRowIndexes.has(index)
  }

  function cellError(row: number, col: number): boolean {
    if (col !== sheet.qtyColumnIndex) return false
    const data = rowAt(row)
    return data !== undefined && calculateRowQuantity(data, col).abnormal
  }

  function cellHit(row: number, col: number): boolean {
    const index = row === 0 ? HEADER_ROW_INDEX : shown.storeIndexOf(row)
    return index !== undefined && search.isHit(index, col)
  }

  /** Rows that a filter hides do not widen a column. */
  function probeColumn(col: number): ColumnProbe {
    const rows = toRaw(sheet.rows)
    return {
      header: cellText(0, col),
      cells: shown.visibleRowIndexes.value.map((index) => rows[index]?.cells[col] ?? ''),
    }
  }

  return {
    probeColumn,
    allCheckbox,
    cellText,
    rowLabel,
    rowRepeated,
    cellError,
    cellHit,
    rowChecked: (row: number) => rowAt(row)?.checked ?? false,
    columnFiltered: (col: number) => shown.filteredColumns.value.has(col),
  }
}
