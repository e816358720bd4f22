import type { CellPosition, CellRange } from '@/core/sheet/cellRange'
import type { TypedText } from '@/core/typedText'
import type { ClearRange } from '@/stores/sheet/sheetContract'
import type { SheetStore } from '@/stores/sheet/sheetStore'
import type { SheetSelection } from '../selection/useSelection'
import type { PastedCell } from './gridClipboard'
import type { ShownRows } from './useShownRows'

/** From cells of the grid to changes of the sheet. Row 0 holds the column names. */
export function gridWrites(sheet: SheetStore, shown: ShownRows, selection: SheetSelection) {
  function commitCell(shownPosition: number, colIndex: number, text: string): void {
    const rowIndex = shown.storeIndexOf(shownPosition + 1)
    if (rowIndex !== undefined) sheet.setCell(rowIndex, colIndex, text)
  }

  function placeText(typed: (CellPosition & { text: string }) | undefined): TypedText | null {
    if (!typed) return null
    const { row, col, text } = typed
    const rowIndex = row === 0 ? null : shown.storeIndexOf(row)
    return rowIndex === undefined ? null : { rowIndex, colIndex: col, text }
  }

  /**
   * Cells below the last row shown belong to rows that the paste appends to the sheet. These make
   * the filters decide again: what they hid would be pasted twice.
   */
  function applyPaste(cells: readonly PastedCell[], appendRowCount: number): void {
    const shownCount = shown.visibleRowIndexes.value.length
    const names = cells.filter(({ row }) => row === 0)
    const texts = cells.filter(({ row }) => row > 0)
    const patches = texts.map(({ row, col, value }) => ({
      rowIndex: shown.storeIndexOf(row) ?? sheet.totalRows + row - shownCount - 1,
      colIndex: col,
      value,
    }))
    const headers = names.map(({ col, value }) => ({ colIndex: col, value }))
    const isPasted = sheet.pasteRegion(patches, appendRowCount, headers)
    if (isPasted && appendRowCount > 0 && shown.hasFilters.value) {
      shown.keepInserted(patches.map(({ rowIndex }) => sheet.rows[rowIndex]?.id ?? ''))
    }
  }

  /** A range may reach past the rows that a filter left: nothing is cleared for those. */
  function clearRanges(ranges: readonly CellRange[]): void {
    const cleared = ranges.flatMap(({ startRow, endRow, startCol, endCol }): ClearRange[] =>
      shown.visibleRowIndexes.value.slice(Math.max(0, startRow - 1), endRow).map((rowIndex) => ({
        startRowIndex: rowIndex,
        endRowIndex: rowIndex,
        startColIndex: startCol,
        endColIndex: endCol,
      })),
    )
    const names = ranges
      .filter(({ startRow }) => startRow === 0)
      .flatMap(({ startCol, endCol }) =>
        Array.from({ length: endCol - startCol + 1 }, (_, offset) => ({
          colIndex: startCol + offset,
          value: '',
        })),
      )
    sheet.clearCells(cleared, names)
  }

  function toggleRowCheck(gridRow: number): void {
    const rowIndex = shown.storeIndexOf(gridRow)
    const row = rowIndex === undefined ? undefined : sheet.rows[rowIndex]
    if (rowIndex !== undefined && row) sheet.setRowChecked(rowIndex, !row.checked)
  }

  /** Rows that a filter hides keep their ticks. */
  function checkShown(isChecked: boolean): void {
    sheet.setAllChecked(isChecked, shown.visibleRowIndexes.value)
  }

  return {
    commitCell,
    placeText,
    applyPaste,
    applyClear: (range: CellRange) => clearRanges([range]),
    clearSelectionContents: () => clearRanges(selection.ranges.value),
    toggleRowCheck,
    checkShown,
  }
}
