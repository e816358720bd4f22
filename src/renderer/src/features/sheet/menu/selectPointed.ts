import { hasColumn, hasRow, type CellPosition } from '@/core/sheet/cellRange'
import type { GridHit } from '@/core/sheet/gridGeometry'
import type { GridView } from '../grid/useGridView'
import type { SheetSelection } from '../selection/useSelection'

export interface PointedHost {
  readonly selection: SheetSelection
  readonly view: GridView
  readonly cellAt: (point: MouseEvent) => GridHit | null
}

/**
 * Before a menu opens: a cell, row or column that is not selected as a whole becomes the selection.
 * False where there is nothing that a command could work on.
 */
export function selectPointed(event: MouseEvent, { selection, view, cellAt }: PointedHost) {
  const lastCol = view.columnLayout.value.dataColCount - 1
  const lastRow = view.rowLayout.value.dataRowCount
  const col = indexUnder(event, 'column')
  if (col !== null) {
    if (col > lastCol) return false
    if (!isCovered(selection, { row: 0, col }, { row: lastRow, col })) selection.selectColumn(col)
    return true
  }
  const row = indexUnder(event, 'row')
  if (row !== null) {
    if (row > lastRow) return false
    if (!isCovered(selection, { row, col: 0 }, { row, col: lastCol })) selection.selectRow(row)
    return true
  }
  const cell = cellAt(event)
  if (!cell) return false
  const { rowIndex, colIndex } = cell
  if (!selection.isCellSelected(rowIndex, colIndex)) selection.selectCell(rowIndex, colIndex)
  return true
}

function isCovered({ ranges }: SheetSelection, ...ends: CellPosition[]): boolean {
  return ranges.value.some((range) =>
    ends.every(({ row, col }) => hasRow(range, row) && hasColumn(range, col)),
  )
}

/** Column letters and row numbers carry their index. */
function indexUnder({ target }: MouseEvent, axis: 'column' | 'row'): number | null {
  if (!(target instanceof Element)) return null
  const index = target.closest<HTMLElement>(`[data-${axis}]`)?.dataset[axis]
  return index === undefined ? null : Number(index)
}
