/*
 * Maps each action of the sheet menu to a function that works on the current selection. Cells,
 * targets and layout are read when a command runs, so the record can be built once and kept while
 * the selection changes. Commands that need a cell or targets do nothing when there are none.
 * Deleting also shrinks the selection, and a few outcomes are explained to the user through the
 * host's notify.
 */
import { sheetOpsTexts } from '@/config/sheetOpsTexts'
import { DEFAULT_COLUMN_WIDTH, FROZEN_COLUMNS_WIDTH } from '@/core/sheet/gridGeometry'
import { resolveColumnTargets, resolveRowTargets } from '@/core/sheet/menuTargets'
import type { SheetMenuAction } from '@/core/sheet/sheetMenu'
import type { SortDirection } from '@/stores/sheet/sheetContract'
import type { SheetStore } from '@/stores/sheet/sheetStore'
import type { GridView } from '../grid/useGridView'
import type { ShownRows } from '../grid/useShownRows'
import type { SheetSelection } from '../selection/useSelection'

export interface CommandHost {
  readonly sheet: SheetStore
  readonly shown: ShownRows
  readonly selection: SheetSelection
  readonly view: GridView
  readonly executeClipboard: (command: 'copy' | 'cut' | 'paste') => void
  readonly clearSelectionContents: () => void
  readonly notify: (text: string) => void
}

/** What each entry of the sheet's menu does. */
export function gridCommands(host: CommandHost): Record<SheetMenuAction, () => void> {
  const { sheet, shown, selection } = host
  // Resolved against the visible rows, so the targets depend on what is shown and not on the
  // ranges alone.
  const rowTargets = () => resolveRowTargets(selection.ranges.value, shown.visibleRowIndexes.value)
  const columnTargets = () => resolveColumnTargets(selection.ranges.value)

  function sort(direction: SortDirection): void {
    const cell = selection.currentCell.value
    // The column of the current cell decides, however many columns are selected.
    if (cell) sheet.sortRows(cell.col, direction)
  }

  function insertRowsAtSelection(): void {
    const targets = rowTargets()
    if (!targets) return
    const ids = sheet.insertRows(targets.insertAt, targets.insertCount)
    // The new rows are handed on by id, and only if the sheet did insert them.
    if (ids) shown.keepInserted(ids)
  }

  function deleteRowsAtSelection(): void {
    const targets = rowTargets()
    if (!targets || targets.deleteIndexes.length === 0) return
    // The old ranges may point at rows that are gone, so they are given up, but only after a
    // deletion that took place.
    if (sheet.deleteRows(targets.deleteIndexes)) collapseSelection()
  }

  function insertColumnsAtSelection(): void {
    const targets = columnTargets()
    if (targets) sheet.insertColumns(targets.insertAt, targets.insertCount)
  }

  function deleteColumnsAtSelection(): void {
    const targets = columnTargets()
    // At least one column has to stay: of three columns two can be deleted, while a selection of
    // all three does nothing.
    if (!targets || targets.deleteIndexes.length >= sheet.columns.length) return
    // Remembered before the deletion, so the notice appears only when this deletion took the
    // quantity column away, not when there was none before.
    const hadQtyColumn = sheet.qtyColumnIndex !== null
    if (!sheet.deleteColumns(targets.deleteIndexes)) return
    collapseSelection()
    if (hadQtyColumn && sheet.qtyColumnIndex === null) {
      host.notify(sheetOpsTexts.notice.qtyColumnDeleted)
    }
  }

  /** To the current cell, or the nearest one that is left. */
  function collapseSelection(): void {
    const cell = selection.currentCell.value
    if (cell) selection.selectCell(cell.row, cell.col)
  }

  function freezeToCurrentColumn(): void {
    const cell = selection.currentCell.value
    if (!cell) return
    const { viewport, scrollBars, columnLayout } = host.view
    // Everything up to and including the current column is frozen: column index 2 gives a count of
    // 3.
    const count = cell.col + 1
    // The offset at the count is where the first unfrozen column starts, which equals the width of
    // the frozen ones. If there is no such offset, the width of all the data is used.
    const frozenWidth = columnLayout.value.offsets[count] ?? columnLayout.value.totalDataWidth
    // At least one column must still be able to scroll.
    const room =
      viewport.value.width - FROZEN_COLUMNS_WIDTH - scrollBars.value.width - DEFAULT_COLUMN_WIDTH
    // A width that exactly fills the room is still accepted.
    if (frozenWidth > room) host.notify(sheetOpsTexts.notice.freezeTooWide)
    else sheet.setFrozenColumnCount(count)
  }

  // The return type asks for every action, so a new one in SheetMenuAction does not compile until
  // it has a command here.
  return {
    copy: () => host.executeClipboard('copy'),
    cut: () => host.executeClipboard('cut'),
    paste: () => host.executeClipboard('paste'),
    sortAscending: () => sort('asc'),
    sortDescending: () => sort('desc'),
    insertRows: insertRowsAtSelection,
    deleteRows: deleteRowsAtSelection,
    insertColumns: insertColumnsAtSelection,
    deleteColumns: deleteColumnsAtSelection,
    clearContents: host.clearSelectionContents,
    freezeColumns: freezeToCurrentColumn,
    unfreezeColumns: () => sheet.setFrozenColumnCount(0),
    freezeHeader: () => sheet.setFrozenHeader(true),
    unfreezeHeader: () => sheet.setFrozenHeader(false),
  }
}
