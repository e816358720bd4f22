import { scene } from '@/config/scene'
import { insertAt, positionsFrom, removeAt } from '@/core/sheet/data/positions'
import { changedRows, writeRows } from './cellChanges'
import { changeOfNames } from './columnNames'
import { commitTexts } from './commitTexts'
import { newRow } from '@/core/sheet/data/storedRow'
import type { SheetContext } from './sheetContext'
import type { CellPatch, ColumnNamePatch } from './sheetContract'

export function pasting(sheet: SheetContext) {
  const { document, history, policy } = sheet

  function pasteRegion(
    patches: readonly CellPatch[],
    appendRowCount: number,
    headers: readonly ColumnNamePatch[] = [],
  ): boolean {
    if (!Number.isInteger(appendRowCount) || appendRowCount < 0) {
      throw new RangeError('补行数量必须是非负整数')
    }
    const isLocked = appendRowCount > 0 && policy.editPolicy.value.readOnly
    if (isLocked || !policy.canWrite(patches, headers)) return policy.refuse()
    if (appendRowCount === 0) return commitTexts(sheet, scene.pasteCells, patches, headers)
    return commitWithNewRows(patches, appendRowCount, headers)
  }

  /** Its undo takes the new rows away as a whole, so there is nothing to do in batches. */
  function commitWithNewRows(
    patches: readonly CellPatch[],
    count: number,
    headers: readonly ColumnNamePatch[],
  ): boolean {
    const rows = changedRows(document, patches)
    const names = changeOfNames(document, headers)
    const positions = positionsFrom(document.currentRows().length, count)
    const added = filledRows(patches, positions)
    return history.record(scene.pasteCells, {
      do() {
        document.replaceRows(insertAt(document.currentRows(), positions, added))
        writeRows(document, rows, 'after')
        names?.do()
      },
      undo() {
        names?.undo()
        writeRows(document, rows, 'before')
        document.replaceRows(removeAt(document.currentRows(), positions))
      },
    })
  }

  function filledRows(patches: readonly CellPatch[], positions: readonly number[]) {
    const columnCount = document.columns.value.length
    const rows = new Map(positions.map((rowIndex) => [rowIndex, newRow(columnCount, true)]))
    for (const { rowIndex, colIndex, value } of patches) {
      const cells = rows.get(rowIndex)?.cells
      if (cells?.[colIndex] !== undefined) cells[colIndex] = value
    }
    return [...rows.values()]
  }

  return { pasteRegion }
}
