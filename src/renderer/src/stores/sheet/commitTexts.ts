import { changedRows, revertRows, writeRows } from './cellChanges'
import { changeOfNames } from './columnNames'
import type { SheetContext } from './sheetContext'
import type { CellPatch, ColumnNamePatch } from './sheetContract'

/** One undo step for texts of the cells and of the names row. */
export function commitTexts(
  sheet: SheetContext,
  label: string,
  patches: Iterable<CellPatch>,
  headers: readonly ColumnNamePatch[] = [],
  tickedRows?: ReadonlySet<number>,
): boolean {
  const { document, history } = sheet
  const rows = changedRows(document, patches, tickedRows)
  const names = changeOfNames(document, headers)
  if (rows.length === 0 && !names) return false
  return history.record(label, {
    do() {
      writeRows(document, rows, 'after')
      names?.do()
    },
    undo(onProgress) {
      const reverting = revertRows(document, rows, onProgress)
      return reverting ? reverting.then(() => names?.undo()) : names?.undo()
    },
  })
}
