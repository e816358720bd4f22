import { indexToColumnKey } from '@/core/document/columnKeys'
import { moveToSheet } from '@/core/sheet/data/columnMoves'
import { isBlankSheet } from '@/core/sheet/data/isBlankSheet'
import { reverse, type ColumnPositions } from '@/core/sheet/data/matchColumns'
import type { ImportState } from '@/core/sheet/data/prepareImport'
import { tryColumnKeyToIndex } from '@/core/sheet/gridGeometry'
import { changeWithBindings } from './changeWithBindings'
import type { SheetContext } from './sheetContext'
import type { SheetDocument } from './sheetDocument'
import { swapSheets } from './swapSheets'

interface NextSheet {
  readonly state: ImportState
  /** For each of its columns the position that it had before; null for a new one. */
  readonly positionsBefore: ColumnPositions
  /** It is a new table, whichever rows it has taken over. */
  readonly replaces?: boolean
}

/** What a new table finds: a sheet without any text is an empty sheet. */
export function presentSheet({ columns, currentRows, printConfig }: SheetDocument): ImportState {
  const sheet = { columns: columns.value, rows: currentRows() }
  return {
    ...(isBlankSheet(sheet) ? { columns: [], rows: [] } : sheet),
    printConfig: printConfig.value,
  }
}

/** One undo step for a whole sheet in the place of another. */
export function commitSheet(
  { document, history, followersOfStep, announce }: SheetContext,
  label: string,
  { state, positionsBefore, replaces = false }: NextSheet,
): boolean {
  const before = {
    columns: document.columns.value,
    rows: [...document.currentRows()],
    printConfig: document.printConfig.value,
  }
  const positionsAfter = reverse(positionsBefore, before.columns.length)
  const { apply, revert } = swapSheets(document, {
    before: { state: before, sources: positionsAfter },
    after: { state, sources: positionsBefore },
  })
  // A sheet that keeps rows keeps the first.
  const isNewTable = replaces || state.rows[0]?.id !== before.rows[0]?.id
  const followOutside = followersOfStep()
  const following = (swap: () => void, sources: ColumnPositions) => ({
    findMove: moveToSheet(sources),
    change() {
      followOutside((key) => {
        const position = positionOf(tryColumnKeyToIndex(key) ?? -1, sources)
        return position === null ? null : indexToColumnKey(position)
      })
      swap()
      announce({ axis: 'columns', mapIndex: (index) => positionOf(index, sources), isNewTable })
    },
  })
  const forward = following(apply, positionsBefore)
  const back = following(revert, positionsAfter)
  return history.record(label, changeWithBindings(document, forward, back))
}

function positionOf(index: number, sources: ColumnPositions): number | null {
  const position = sources.indexOf(index)
  return position === -1 ? null : position
}
