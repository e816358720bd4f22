import { handoverTexts } from '@/config/handoverTexts'
import { scene } from '@/config/scene'
import { positionsFrom } from '@/core/sheet/data/positions'
import { commitTexts } from './commitTexts'
import type { SheetContext } from './sheetContext'
import type { CellPatch, ClearRange, ColumnNamePatch } from './sheetContract'

const QUANTITIES = scene.autoClear.undoLabel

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
    const rows = document.currentRows()
    const printed = patches.flatMap(({ rowIndex }) => rows[rowIndex]?.id ?? [])
    const change = sayingOfQuantities(() => notePrint(printed))
    return commitTexts(sheet, QUANTITIES, patches, [], change)
  }

  function cutToRest(
    patches: readonly CellPatch[],
    rowIds: ReadonlySet<string>,
    former: ReadonlyMap<string, string>,
  ): void {
    const changed = new Map(
      [...former].flatMap(([one, other]) => [
        [one, other],
        [other, one],
      ]),
    )
    const idNow = (id: string) => changed.get(id) ?? id
    const changeIds = () => document.writeIds(document.currentRows().map(({ id }) => idNow(id)))
    const cut = () => {
      const known = [...document.rowsKnownAgain.value, ...former.values()]
      const cutNow = new Set([...rowIds].map(idNow))
      document.rowsKnownAgain.value = without(new Set(known), cutNow)
      document.cutRows.value = new Set([...document.cutRows.value, ...cutNow])
    }
    const change = sayingOfQuantities(cut, changeIds)
    if (commitTexts(sheet, QUANTITIES, patches, [], change)) return
    // A row may lack all that it asks for, or have no quantity. Steps before this one know its id.
    if (former.size > 0) sheet.history.record(QUANTITIES, change)
    else cut()
  }

  function notePrint(rowIds: readonly string[]): void {
    const printed = new Set(rowIds)
    document.rowsKnownAgain.value = without(document.rowsKnownAgain.value, printed)
    document.cutRows.value = without(document.cutRows.value, printed)
  }

  /** What the sheet says of quantities comes and goes with them, as later prints have left it. */
  function sayingOfQuantities(say: () => void, changeIds = () => {}) {
    const { rowsKnownAgain, cutRows } = document
    const said = () => [rowsKnownAgain.value, cutRows.value] as const
    const before = said()
    let after: typeof before | null = null
    return {
      do() {
        changeIds()
        if (after) [rowsKnownAgain.value, cutRows.value] = after
        else say()
      },
      undo() {
        after = said()
        changeIds()
        ;[rowsKnownAgain.value, cutRows.value] = before
      },
    }
  }

  function restoreSentCells(patches: readonly CellPatch[]): boolean {
    return commitTexts(sheet, handoverTexts.restore, patches)
  }

  return {
    setCell,
    setCells,
    setColumnName,
    clearCells,
    applyAutoClear,
    cutToRest,
    notePrint,
    restoreSentCells,
  }
}

function without(all: ReadonlySet<string>, taken: ReadonlySet<string>): ReadonlySet<string> {
  return new Set([...all].filter((id) => !taken.has(id)))
}

function indexesWithin(oneEnd: number, otherEnd: number, length: number): number[] {
  const first = Math.max(0, Math.min(oneEnd, otherEnd))
  const last = Math.min(length - 1, Math.max(oneEnd, otherEnd))
  return positionsFrom(first, Math.max(0, last - first + 1))
}
