import { scene } from '@/config/scene'
import { positionsFrom } from '@/core/sheet/data/positions'
import { commitTexts } from './commitTexts'
import type { SheetContext } from './sheetContext'
import type { CellPatch, ClearRange, ColumnNamePatch } from './sheetContract'

/** Edits of single texts, of given cells and of whole ranges. */
export function cellEdits(sheet: SheetContext) {
  const { document, policy } = sheet

  function setCell(rowIndex: number, colIndex: number, value: string): boolean {
    if (!policy.canEditColumn(colIndex)) return policy.refuse()
    return commitTexts(sheet, scene.editCell, [{ rowIndex, colIndex, value }])
  }

  function setCells(patches: readonly CellPatch[]): boolean {
    if (!policy.canWrite(patches)) return policy.refuse()
    return commitTexts(sheet, scene.pasteCells, patches)
  }

  function setColumnName(colIndex: number, value: string): boolean {
    if (!policy.canEditColumnName()) return policy.refuse()
    return commitTexts(sheet, scene.editCell, [], [{ colIndex, value }])
  }

  function clearCells(
    ranges: readonly ClearRange[],
    headers: readonly ColumnNamePatch[] = [],
  ): boolean {
    if (!policy.canWrite(emptyPatches(ranges), headers)) return policy.refuse()
    return commitTexts(sheet, scene.clearCells, emptyPatches(ranges), headers)
  }

  /** A range is cut at the sheet's edges: one wholly outside clears nothing. */
  function* emptyPatches(ranges: readonly ClearRange[]): Generator<CellPatch> {
    const rowCount = document.currentRows().length
    const columnCount = document.columns.value.length
    for (const range of ranges) {
      if (!Object.values(range).every(Number.isInteger)) continue
      const { startRowIndex, endRowIndex, startColIndex, endColIndex } = range
      const colIndexes = indexesWithin(startColIndex, endColIndex, columnCount)
      for (const rowIndex of indexesWithin(startRowIndex, endRowIndex, rowCount)) {
        for (const colIndex of colIndexes) yield { rowIndex, colIndex, value: '' }
      }
    }
  }

  function applyAutoClear(patches: readonly CellPatch[]): boolean {
    return commitTexts(sheet, scene.autoClear.undoLabel, patches)
  }

  return {
    setCell,
    setCells,
    setColumnName,
    clearCells,
    applyAutoClear,
  }
}

function indexesWithin(oneEnd: number, otherEnd: number, length: number): number[] {
  const first = Math.max(0, Math.min(oneEnd, otherEnd))
  const last = Math.min(length - 1, Math.max(oneEnd, otherEnd))
  return positionsFrom(first, Math.max(0, last - first + 1))
}
