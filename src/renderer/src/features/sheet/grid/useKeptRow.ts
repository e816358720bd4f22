import { nextTick, watch } from 'vue'
import type { CellPosition } from '@/core/sheet/cellRange'
import type { SheetStore } from '@/stores/sheet/sheetStore'
import type { SheetSelection } from '../selection/useSelection'
import { lowerBound } from './ascending'
import type { ShownRows } from './useShownRows'

interface RowHost {
  readonly sheet: SheetStore
  readonly shown: ShownRows
  readonly selection: SheetSelection
  readonly hasKeyboard: () => boolean
  readonly ensureCellVisible: (row: number, col: number) => void
  readonly focusBody: () => void
}

/**
 * The current cell stays in its row when rows above it go out of view, other than by a new filter:
 * whoever types with eyes on the paper would fill in another product.
 */
export function useKeptRow({ sheet, shown, selection, ...host }: RowHost) {
  /** Of a text that was just undone or done again. */
  let way: (() => boolean) | null = null
  watch(
    [() => sheet.replayCount, () => sheet.totalRows, shown.visibleRowIndexes] as const,
    ([replayCount, rowCount, visible], [replayCountBefore, rowCountBefore, visibleBefore]) => {
      const go = way
      way = null
      if (go?.()) return
      const cell = selection.currentCell.value
      // What is typed next where a row was taken away becomes a new one.
      if (cell && rowCount < rowCountBefore && cell.row > visible.length) {
        return selection.selectCell(cell.row, cell.col)
      }
      const rowIndex = cell && visibleBefore[cell.row - 1]
      // Rows that came or went have other indexes.
      if (replayCount === replayCountBefore || rowCount !== rowCountBefore) return
      if (typeof rowIndex !== 'number') return
      const row = lowerBound(visible, rowIndex) + 1
      if (row !== cell?.row) selection.selectCell(row, cell?.col ?? 0)
    },
  )

  /** For rows that are replaced: answers how to go on in the current cell then. */
  function notePlace() {
    const cell = selection.currentCell.value
    const rowId = sheet.rows[shown.storeIndexOf(cell?.row ?? 0) ?? -1]?.id
    const columnKey = sheet.columns[cell?.col ?? -1]?.key
    const hadKeyboard = host.hasKeyboard()

    return async () => {
      await nextTick()
      const rowIndex = sheet.rows.findIndex(({ id }) => id === rowId)
      // Beside the last column there is none.
      const colIndex = [...sheet.columns.map(({ key }) => key), undefined].indexOf(columnKey)
      if (!hadKeyboard || rowIndex < 0 || colIndex < 0) return
      const { gridRow } = shown.reveal(rowIndex)
      selection.selectCell(gridRow, colIndex)
      host.ensureCellVisible(gridRow, colIndex)
      host.focusBody()
    }
  }

  /** Undo leads to the text's cell, where the right one is typed next; redo to where the user was. */
  function withWayBack(cell: CellPosition, write: () => void): void {
    const back = wayTo(cell)
    let onward: typeof way = null
    let isWritten = false
    const forget = sheet.addStepFollower(() => () => {
      if (isWritten) onward = wayTo(selection.currentCell.value ?? cell)
      way = isWritten ? back : onward
      isWritten = !isWritten
    })
    write()
    forget()
  }

  /** Answers false where a filter hides the row, and nothing has to move. */
  function wayTo({ row, col }: CellPosition): () => boolean {
    const rowIndex = shown.storeIndexOf(row)
    return () => {
      const visible = shown.visibleRowIndexes.value
      // Only the names row and the new one have no index.
      const gridRow =
        rowIndex === undefined ? row && visible.length + 1 : visible.indexOf(rowIndex) + 1
      if (gridRow === 0 && row > 0) return false
      selection.selectCell(gridRow, col)
      void nextTick(() => host.ensureCellVisible(gridRow, col))
      return true
    }
  }

  return { notePlace, withWayBack }
}
