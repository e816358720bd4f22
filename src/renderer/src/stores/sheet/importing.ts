import { shallowRef } from 'vue'
import { indexToColumnKey } from '@/core/document/columnKeys'
import type { SheetColumn } from '@/core/document/records'
import { tryColumnKeyToIndex } from '@/core/sheet/gridGeometry'
import { moveToSheet } from '@/core/sheet/data/columnMoves'
import { reverse, type ColumnPositions } from '@/core/sheet/data/matchColumns'
import { prepareImport, type ImportMode } from '@/core/sheet/data/prepareImport'
import { changeWithBindings } from './changeWithBindings'
import { gridTextMeasure, headerMeasure } from './headerMeasure'
import { swapSheets } from './swapSheets'
import type { ImportResult, MoveKey } from './sheetContract'
import type { SheetContext } from './sheetContext'

const IMPORT_LABEL = '导入数据'

export function importing({ document, history, policy, followersOfStep }: SheetContext) {
  const lastImportResult = shallowRef<ImportResult | null>(null)

  function importRows(
    mode: ImportMode,
    incomingColumnNames: readonly string[],
    incomingRows: readonly (readonly unknown[])[],
    linkedKeys: readonly (string | null)[] = [],
  ): boolean {
    if (history.isBusy.value) return false
    if (policy.editPolicy.value.readOnly) return policy.refuse()
    const before = {
      columns: document.columns.value,
      rows: [...document.currentRows()],
      printConfig: document.printConfig.value,
    }
    const { state, positionsBefore, ...result } = prepareImport({
      mode,
      current: before,
      incomingColumnNames,
      incomingRows,
      incomingRowIds: incomingRows.map(() => crypto.randomUUID()),
      linkedPositions: linkedKeys.map((key) => positionOf(key, before.columns)),
      measureHeader: headerMeasure,
      measureCell: gridTextMeasure('cell'),
    })
    const rowIds = state.rows.slice(state.rows.length - incomingRows.length).map(({ id }) => id)
    lastImportResult.value = { ...result, rowIds }
    const positionsAfter = reverse(positionsBefore, before.columns.length)
    const { apply, revert } = swapSheets(document, {
      before: { state: before, sources: positionsAfter },
      after: { state, sources: positionsBefore },
    })
    const followOutside = followersOfStep()
    const following = (swap: () => void, sources: ColumnPositions) => ({
      findMove: moveToSheet(sources),
      change() {
        followOutside(moveKeyBy(sources))
        swap()
      },
    })
    const forward = following(apply, positionsBefore)
    const back = following(revert, positionsAfter)
    return history.record(IMPORT_LABEL, changeWithBindings(document, forward, back))
  }

  return { lastImportResult, importRows }
}

function positionOf(key: string | null, columns: readonly SheetColumn[]): number | null {
  const position = columns.findIndex((column) => column.key === key)
  return position === -1 ? null : position
}

function moveKeyBy(sources: ColumnPositions): MoveKey {
  return (key) => {
    const position = sources.indexOf(tryColumnKeyToIndex(key) ?? -1)
    return position === -1 ? null : indexToColumnKey(position)
  }
}
