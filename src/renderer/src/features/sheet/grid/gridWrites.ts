import { watch } from 'vue'
import { scene } from '@/config/scene'
import type { CellPosition, CellRange } from '@/core/sheet/cellRange'
import { positionsFrom } from '@/core/sheet/data/positions'
import type { OwnRows, PastedBlock } from '@/core/sheet/data/readPaste'
import type { CellPatch, ClearRange, ColumnNamePatch } from '@/stores/sheet/sheetContract'
import type { SheetStore } from '@/stores/sheet/sheetStore'
import type { SheetSelection } from '../selection/useSelection'
import type { ShownRows } from './useShownRows'

/** From cells of the grid to changes of the sheet. Row 0 holds the column names. */
export function gridWrites(sheet: SheetStore, shown: ShownRows, selection: SheetSelection) {
  /** The id of the row that the last text typed below all others has made. */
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

  function writeCell(shownPosition: number, colIndex: number, value: string): void {
    const rowIndex = shown.storeIndexOf(shownPosition + 1) ?? sheet.totalRows
    const isNewRow = rowIndex === sheet.totalRows
    if (colIndex >= sheet.columns.length || isNewRow) typeNew({ rowIndex, colIndex, value })
    else if (value === '' && isOnlyText(rowIndex, colIndex)) sheet.deleteRows([rowIndex])
    else sheet.setCell(rowIndex, colIndex, value)
  }

  function typeNew(patch: CellPatch): void {
    const { rowIndex, colIndex, value } = patch
    if (value === '') return
    const rowCount = sheet.totalRows
    if (colIndex >= sheet.columns.length) writeBeside(scene.editCell, [patch])
    else withNewRows([rowIndex], () => sheet.typeRow(colIndex, value))
    typedRowId = sheet.rows[rowCount]?.id ?? typedRowId
  }

  function writeColumnName(colIndex: number, value: string): void {
    if (colIndex < sheet.columns.length) sheet.setColumnName(colIndex, value)
    else if (value) writeBeside(scene.editCell, [], [{ colIndex, value }])
  }

  /** The filters decide again, but no row may vanish under the hand. */
  function writeBeside(
    label: string,
    cells: readonly CellPatch[],
    headers?: readonly ColumnNamePatch[],
  ): void {
    const rowIndexes = cells.map(({ rowIndex }) => rowIndex)
    withNewRows([...shown.visibleRowIndexes.value, ...rowIndexes], () =>
      sheet.writeBeside(label, cells, headers),
    )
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

  function applyPaste(block: PastedBlock): void {
    if (block.kind === 'columns' || block.kind === 'cells') return pasteAt(block)
    const [names = [], ...rows] = block.lines
    if (block.kind === 'ownRows') return pasteOwnRows(block, rows)
    const importRows = () => sheet.importRows(block.kind, names, rows)
    if (block.kind === 'overwrite') importRows()
    else withNewRows(positionsFrom(sheet.totalRows, rows.length), importRows)
  }

  function pasteAt(block: Extract<PastedBlock, { start: CellPosition }>): void {
    const { kind, start, lines } = block
    const shownCount = shown.visibleRowIndexes.value.length
    const placed = lines.map((cells, down) => {
      const row = start.row + down
      // Below the last row shown lie those that the paste appends to the sheet.
      const rowIndex = shown.storeIndexOf(row) ?? sheet.totalRows + row - shownCount - 1
      return cells.map((value, right) => ({ rowIndex, colIndex: start.col + right, value }))
    })
    const headers = (start.row === 0 && placed.shift()) || []
    const patches = placed.flat()
    if (kind === 'cells' && start.col >= sheet.columns.length) {
      return writeBeside(scene.pasteCells, patches, headers)
    }
    const appendRowCount = Math.max(0, start.row + lines.length - shownCount - 1)
    const paste = () =>
      kind === 'columns'
        ? sheet.pasteColumns(headers, patches)
        : sheet.pasteRegion(patches, appendRowCount, headers, block.areOtherProducts)
    if (appendRowCount === 0 && kind === 'cells') paste()
    else
      withNewRows(
        patches.map(({ rowIndex }) => rowIndex),
        paste,
      )
  }

  /** The rows stay themselves: jobs and product data know them by their ids. */
  function pasteOwnRows({ rowIndexes, orderedRows }: OwnRows, lines: PastedBlock['lines']): void {
    const patches = rowIndexes.flatMap((rowIndex, line) =>
      (lines[line] ?? []).map((value, colIndex) => ({ rowIndex, colIndex, value })),
    )
    if (orderedRows) sheet.pasteColumns([], patches, orderedRows)
    else sheet.setCells(patches)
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
      commitText(() => writeColumnName(colIndex, text)),
    applyPaste,
    applyClear: (range: CellRange) => clearRanges([range]),
    clearSelectionContents: () => clearRanges(selection.ranges.value),
    toggleRowCheck,
    checkShown,
  }
}
