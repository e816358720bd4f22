import { scene } from '@/config/scene'
import { validPositions } from '@/core/sheet/data/positions'
import type { SheetContext } from './sheetContext'

/** The ticks by which the user chooses the rows to print. */
export function rowChecks({ document, history }: SheetContext) {
  const { currentRows, placeRows } = document

  function setRowChecked(rowIndex: number, checked: boolean): boolean {
    return setAllChecked(checked, [rowIndex])
  }

  function setAllChecked(checked: boolean, visibleRowIndexes: readonly number[]): boolean {
    if (typeof checked !== 'boolean') throw new TypeError('勾选状态必须为布尔值')
    const changed = validPositions(visibleRowIndexes, currentRows().length).filter(
      (rowIndex) => currentRows()[rowIndex]?.checked !== checked,
    )
    if (changed.length === 0) return false
    const turn = () => {
      const placed = changed.flatMap((rowIndex) => {
        const row = currentRows()[rowIndex]
        return row ? { rowIndex, row: { ...row, checked: !row.checked } } : []
      })
      placeRows(placed)
    }
    return history.record(scene.changeChecked, { do: turn, undo: turn })
  }

  return { setRowChecked, setAllChecked }
}
