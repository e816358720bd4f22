import { watch } from 'vue'
import type { CellRange } from '@/core/sheet/cellRange'
import { findOwnRows } from '@/core/sheet/data/ownRows'
import { positionsFrom } from '@/core/sheet/data/positions'
import type { ImportMode } from '@/core/sheet/data/prepareImport'
import type { ClearRange } from '@/stores/sheet/sheetContract'
import type { SheetStore } from '@/stores/sheet/sheetStore'
import type { SheetSelection } from '../selection/useSelection'
import type { PlacedPaste } from './gridClipboard'
import type { ShownRows } from './useShownRows'

/** From cells of the grid to changes of the sheet. Row 0 holds the column names. */
export function gridWrites(sheet: SheetStore, shown: ShownRows, selection: SheetSelection) {
  /** Of the row that the last text typed below all others has made. */
  let typedRowId = ''
  /** Typed during a long undo. Nobody who scans code after code sees that one runs. */
  const waitingTexts: (() => void)[] = []
  // At once: a save waits for the undo as well.
  watch(
    () => sheet.historyBusy,
    () => waitingTexts.splice(0).forEach((write) => write()),
    { flush: 'sync' },
  )

  function commitText(write: () => void): void {
    if (sheet.historyBusy) waitingTexts.push(write)
    else write()
  }

  function writeCell(shownPosition: number, colIndex: number, text: string): void {
    const rowIndex = shown.storeIndexOf(shownPosition + 1)
    if (rowIndex === undefined) typeRow(colIndex, text)
    else if (text === '' && isOnlyText(rowIndex, colIndex)) sheet.deleteRows([rowIndex])
    else sheet.setCell(rowIndex, colIndex, text)
  }

  function typeRow(colIndex: number, text: string): void {
    if (text === '') return
    const rowIndex = sheet.totalRows
    withNewRows([rowIndex], () => sheet.typeRow(colIndex, text))
    typedRowId = sheet.rows[rowIndex]?.id ?? ''
  }

  /** A row that began with a text goes with it. */
  function isOnlyText(rowIndex: number, colIndex: number): boolean {
    const row = sheet.rows[rowIndex]
    return row?.id === typedRowId && row.cells.every((text, col) => col === colIndex || text === '')
  }

  /**
   * Rows come below all others: the filters would hide them at once, and what they hid would be
   * pasted twice. A current cell that was below goes along into them.
   */
  function withNewRows(rowIndexes: readonly number[], write: () => boolean): void {
    const cell = selection.isInNewRow() ? selection.currentCell.value : null
    if (!write()) return
    shown.keepInserted(rowIndexes.map((rowIndex) => sheet.rows[rowIndex]?.id ?? ''))
    if (cell) selection.selectCell(cell.row, cell.col)
  }

  function applyPaste({ kind, start, lines }: PlacedPaste): void {
    if (kind === 'overwrite' || kind === 'append') return applyTable(kind, start.row, lines)
    const shownCount = shown.visibleRowIndexes.value.length
    const placed = lines.map((cells, down) => {
      const row = start.row + down
      // Below the last row shown lie those that the paste appends to the sheet.
      const rowIndex = shown.storeIndexOf(row) ?? sheet.totalRows + row - shownCount - 1
      return cells.map((value, right) => ({ rowIndex, colIndex: start.col + right, value }))
    })
    const headers = (start.row === 0 && placed.shift()) || []
    const patches = placed.flat()
    const appendRowCount = Math.max(0, start.row + lines.length - shownCount - 1)
    const paste = () =>
      kind === 'columns'
        ? sheet.pasteColumns(headers, patches)
        : sheet.pasteRegion(patches, appendRowCount, headers)
    if (appendRowCount === 0 && kind === 'cells') paste()
    else
      withNewRows(
        patches.map(({ rowIndex }) => rowIndex),
        paste,
      )
  }

  /** Rows that the sheet has already stay themselves: jobs and product data know them by their ids. */
  function applyTable(mode: ImportMode, row: number, lines: PlacedPaste['lines']): void {
    const [names = [], ...rows] = lines
    const importRows = () => sheet.importRows(mode, names, rows)
    const below = positionsFrom(sheet.totalRows, rows.length)
    if (mode === 'append') return withNewRows(below, importRows)
    const visible = shown.visibleRowIndexes.value
    // An order that came in below others is corrected where it stands.
    const pasted = row > 1 ? visible.slice(row - 1, row - 1 + rows.length) : visible
    const places = findOwnRows(sheet, pasted, lines)
    if (!places) return void importRows()
    sheet.setCells(
      places.flatMap((rowIndex, line) =>
        names.map((_, colIndex) => ({ rowIndex, colIndex, value: rows[line]?.[colIndex] ?? '' })),
      ),
    )
    shown.clearFilters()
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
    commitCell: (...cell: Parameters<typeof writeCell>) => commitText(() => writeCell(...cell)),
    commitColumnName: (colIndex: number, text: string) =>
      commitText(() => sheet.setColumnName(colIndex, text)),
    applyPaste,
    applyClear: (range: CellRange) => clearRanges([range]),
    clearSelectionContents: () => clearRanges(selection.ranges.value),
    toggleRowCheck,
    checkShown,
  }
}
