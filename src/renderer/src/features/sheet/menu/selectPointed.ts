import type { GridHit } from '@/core/sheet/gridGeometry'
import type { GridView } from '../grid/useGridView'
import type { SheetSelection } from '../selection/useSelection'

export interface PointedHost {
  readonly selection: SheetSelection
  readonly view: GridView
  readonly cellAt: (point: MouseEvent) => GridHit | null
}

/**
 * Before a menu opens: a cell, row or column outside the selection becomes the selection. False
 * where there is nothing that a command could work on.
 */
export function selectPointed(event: MouseEvent, { selection, view, cellAt }: PointedHost) {
  const col = indexUnder(event, 'column')
  if (col !== null) {
    if (col >= view.columnLayout.value.dataColCount) return false
    if (!selection.isColumnSelected(col)) selection.selectColumn(col)
    return true
  }
  const row = indexUnder(event, 'row')
  if (row !== null) {
    if (row > view.rowLayout.value.dataRowCount) return false
    if (!selection.isRowSelected(row)) selection.selectRow(row)
    return true
  }
  const cell = cellAt(event)
  if (!cell) return false
  const { rowIndex, colIndex } = cell
  if (!selection.isCellSelected(rowIndex, colIndex)) selection.selectCell(rowIndex, colIndex)
  return true
}

/** Column letters and row numbers carry their index. */
function indexUnder({ target }: MouseEvent, axis: 'column' | 'row'): number | null {
  if (!(target instanceof Element)) return null
  const index = target.closest<HTMLElement>(`[data-${axis}]`)?.dataset[axis]
  return index === undefined ? null : Number(index)
}
