import { shallowRef } from 'vue'
import type { SheetColumn } from '@/core/document/records'
import { counterparts } from '@/core/sheet/data/matchColumns'
import { prepareImport, type ImportMode } from '@/core/sheet/data/prepareImport'
import { changeWithBindings } from './changeWithBindings'
import { headerMeasure } from './headerMeasure'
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
  ): boolean {
    if (history.isBusy.value) return false
    if (policy.editPolicy.value.readOnly) return policy.refuse()
    const before = {
      columns: document.columns.value,
      rows: [...document.currentRows()],
      printConfig: document.printConfig.value,
    }
    const { state, columnMatch, corrected } = prepareImport({
      mode,
      current: before,
      incomingColumnNames,
      incomingRows,
      incomingRowIds: incomingRows.map(() => crypto.randomUUID()),
      measureHeader: headerMeasure,
    })
    lastImportResult.value = { columnMatch, corrected }
    const { apply, revert } = swapSheets(document, before, state)
    const followOutside = followersOfStep()
    const following = (swap: () => void, moveKey: MoveKey) => ({
      change() {
        followOutside(moveKey)
        swap()
      },
    })
    const forward = following(apply, moveByName(before.columns, state.columns, mode))
    const back = following(revert, moveByName(state.columns, before.columns, mode))
    return history.record(IMPORT_LABEL, changeWithBindings(forward, back))
  }

  return { lastImportResult, importRows }
}

function moveByName(
  from: readonly SheetColumn[],
  to: readonly SheetColumn[],
  mode: ImportMode,
): MoveKey {
  return (key) => {
    const position = counterparts(to, from)[from.findIndex((column) => column.key === key)]
    const column = to[position ?? -1]
    // Two nameless columns of different sheets have nothing to do with each other.
    return column && (mode === 'append' || column.name.trim() !== '') ? column.key : null
  }
}
