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
    const patches = ranges.flatMap(emptyPatches)
    if (!policy.canWrite(patches, headers)) return policy.refuse()
    return commitTexts(sheet, scene.clearCells, patches, headers)
  }

  /** A range is cut at the sheet's edges: one wholly outside clears nothing. */
  function emptyPatches(range: ClearRange): CellPatch[] {
    if (!Object.values(range).every(Number.isInteger)) return []
    const { startRowIndex, endRowIndex, startColIndex, endColIndex } = range
    const rowIndexes = indexesWithin(startRowIndex, endRowIndex, document.currentRows().length)
    const colIndexes = indexesWithin(startColIndex, endColIndex, document.columns.value.length)
    return rowIndexes.flatMap((rowIndex) =>
      colIndexes.map((colIndex) => ({ rowIndex, colIndex, value: '' })),
    )
  }

  function applyAutoClear(patches: readonly CellPatch[]): boolean {
    return commitTexts(sheet, scene.autoClear.undoLabel, patches)
  }

  return { setCell, setCells, setColumnName, clearCells, applyAutoClear }
}

function indexesWithin(oneEnd: number, otherEnd: number, length: number): number[] {
  const first = Math.max(0, Math.min(oneEnd, otherEnd))
  const last = Math.min(length - 1, Math.max(oneEnd, otherEnd))
  return positionsFrom(first, Math.max(0, last - first + 1))
}
