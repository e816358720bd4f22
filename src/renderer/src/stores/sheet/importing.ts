import { shallowRef } from 'vue'
import { prepareImport, type ImportMode } from '@/core/sheet/data/prepareImport'
import { changeWithBindings } from './changeWithBindings'
import { headerMeasure } from './headerMeasure'
import { swapSheets } from './swapSheets'
import type { ImportResult } from './sheetContract'
import type { SheetContext } from './sheetContext'

const IMPORT_LABEL = '导入数据'

export function importing({ document, history, policy }: SheetContext) {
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
    return history.record(IMPORT_LABEL, changeWithBindings({ change: apply }, { change: revert }))
  }

  return { lastImportResult, importRows }
}
