import { changedCells, revertCells, writeCells } from './cellChanges'
import { changeOfNames } from './columnNames'
import type { SheetContext } from './sheetContext'
import type { CellPatch, ColumnNamePatch } from './sheetContract'

/** One undo step for texts of the cells and of the names row. */
export function commitTexts(
  { document, history }: SheetContext,
  label: string,
  patches: readonly CellPatch[],
  headers: readonly ColumnNamePatch[] = [],
): boolean {
  const cells = changedCells(document, patches)
  const names = changeOfNames(document, headers)
  if (cells.length === 0 && !names) return false
  return history.record(label, {
    do() {
      writeCells(document, cells, 'after')
      names?.do()
    },
    undo(onProgress) {
      names?.undo()
      return revertCells(document, cells, onProgress)
    },
  })
}
