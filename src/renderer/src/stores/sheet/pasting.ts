/*
 * Brings pasted and typed texts into the sheet as history steps. Pasted columns are worked out as
 * a complete next state and committed like an import. A pasted region changes texts in place,
 * unless it needs more rows: then, as with a typed row, the rows are added and filled in one step.
 * The policy is asked before any change is prepared.
 */
import { scene } from '@/config/scene'
import { insertAt, positionsFrom, removeAt } from '@/core/sheet/data/positions'
import { preparePaste } from '@/core/sheet/data/preparePaste'
import { newRow } from '@/core/sheet/data/storedRow'
import { changedRows, writeRows } from './cellChanges'
import { commitSheet, presentSheet } from './commitSheet'
import { changeOfNames } from './columnNames'
import { commitTexts } from './commitTexts'
import { gridTextMeasure, headerMeasure } from './headerMeasure'
import type { SheetContext } from './sheetContext'
import type { CellPatch, ColumnNamePatch } from './sheetContract'

export function pasting(sheet: SheetContext) {
  const { document, history, policy } = sheet

  function pasteColumns(
    headers: readonly ColumnNamePatch[],
    cells: readonly CellPatch[],
    orderedRows: ReadonlySet<number> | null = null,
  ): boolean {
    // Unlike pasteRegion, this does not ask for new rows, so the right to write these cells and
    // headers is enough.
    if (!policy.canWrite(cells, headers)) return policy.refuse()
    const current = presentSheet(document)
    const [measureHeader, measureCell] = [headerMeasure, gridTextMeasure('cell')]
    const next = preparePaste({ current, headers, cells, orderedRows, measureHeader, measureCell })
    return commitSheet(sheet, scene.pasteCells, next)
  }

  function pasteRegion(
    patches: readonly CellPatch[],
    appendRowCount: number,
    headers: readonly ColumnNamePatch[] = [],
    areOtherProducts = false,
  ): boolean {
    // A wrong count is an error of the caller and not a refusal, so -1 or 1.5 throws before the
    // policy is asked.
    if (!Number.isInteger(appendRowCount) || appendRowCount < 0) {
      throw new RangeError('补行数量必须是非负整数')
    }
    // Adding rows needs a sheet that is not read-only, whatever canWrite says about the cells.
    const isLocked = appendRowCount > 0 && policy.editPolicy.value.readOnly
    if (isLocked || !policy.canWrite(patches, headers)) return policy.refuse()
    // Other products tick the rows they are pasted into. Otherwise the set is empty.
    const tickedRows = new Set(areOtherProducts ? patches.map(({ rowIndex }) => rowIndex) : [])
    if (appendRowCount > 0) {
      return commitWithNewRows(scene.pasteCells, patches, appendRowCount, headers, tickedRows)
    }
    return commitTexts(sheet, scene.pasteCells, patches, headers, tickedRows)
  }

  function typeRow(colIndex: number, value: string): boolean {
    if (policy.editPolicy.value.readOnly) return policy.refuse()
    // The index just past the end: with 3 rows the text goes to index 3, the one row that is
    // added.
    const rowIndex = document.currentRows().length
    return commitWithNewRows(scene.editCell, [{ rowIndex, colIndex, value }], 1)
  }

  /** Its undo takes the new rows away as a whole, so there is nothing to do in batches. */
  function commitWithNewRows(
    label: string,
    patches: readonly CellPatch[],
    count: number,
    headers: readonly ColumnNamePatch[] = [],
    tickedRows?: ReadonlySet<number>,
  ): boolean {
    // Changes, names and new rows are prepared once, from the sheet before the step. A redo
    // therefore puts the same row objects back instead of making new ones.
    const rows = changedRows(document, patches, tickedRows)
    const names = changeOfNames(document, headers)
    const positions = positionsFrom(document.currentRows().length, count)
    const added = filledRows(patches, positions)
    return history.record(label, {
      do() {
        // The new rows go in before the texts are written. Undo writes the old texts while those
        // rows are still there and then removes them by the same positions.
        document.replaceRows(insertAt(document.currentRows(), positions, added))
        writeRows(document, rows, 'after')
        names?.do()
      },
      undo() {
        writeRows(document, rows, 'before')
        document.replaceRows(removeAt(document.currentRows(), positions))
        names?.undo()
      },
    })
  }

  // Patches may also point at rows that were there before; those are not in the map and are passed
  // over, as are columns past the last one. With new rows at 3 and 4, a patch for row 1 changes
  // nothing here and is left to writeRows.
  function filledRows(patches: readonly CellPatch[], positions: readonly number[]) {
    const columnCount = document.columns.value.length
    const rows = new Map(positions.map((rowIndex) => [rowIndex, newRow(columnCount, true)]))
    for (const { rowIndex, colIndex, value } of patches) {
      const cells = rows.get(rowIndex)?.cells
      if (cells?.[colIndex] !== undefined) cells[colIndex] = value
    }
    return [...rows.values()]
  }

  return { pasteColumns, pasteRegion, typeRow }
}
