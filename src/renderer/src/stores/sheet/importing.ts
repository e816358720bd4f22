/*
 * Makes one history step out of an incoming table. The present sheet and the table go through
 * prepareImport; the new state goes on to commitSheet, and the rest of the outcome is kept as the
 * last import's result.
 */
import { shallowRef } from 'vue'
import type { SheetColumn } from '@/core/document/records'
import { prepareImport, type ImportMode } from '@/core/sheet/data/prepareImport'
import { commitSheet, presentSheet } from './commitSheet'
import { gridTextMeasure, headerMeasure } from './headerMeasure'
import type { ImportResult } from './sheetContract'
import type { SheetContext } from './sheetContext'

const IMPORT_LABEL = '导入数据'

export function importing(sheet: SheetContext) {
  const { document, history, policy } = sheet
  const lastImportResult = shallowRef<ImportResult | null>(null)

  function importRows(
    mode: ImportMode,
    incomingColumnNames: readonly string[],
    incomingRows: readonly (readonly unknown[])[],
    linkedKeys: readonly (string | null)[] = [],
    rowIds: readonly (string | undefined)[] = [],
  ): boolean {
    if (history.isBusy.value) return false
    if (policy.editPolicy.value.readOnly) return policy.refuse()
    const current = presentSheet(document)
    // A row without a given id gets a new one, so `rowIds` may be shorter than the rows or empty.
    // Linked keys are turned into positions in the sheet as it stands before the import.
    const { state, positionsBefore, ...result } = prepareImport({
      mode,
      current,
      incomingColumnNames,
      incomingRows,
      incomingRowIds: incomingRows.map((_, index) => rowIds[index] ?? crypto.randomUUID()),
      linkedPositions: linkedKeys.map((key) => positionOf(key, current.columns)),
      measureHeader: headerMeasure,
      measureCell: gridTextMeasure('cell'),
    })
    lastImportResult.value = result
    return commitSheet(sheet, IMPORT_LABEL, {
      state,
      positionsBefore,
      replaces: mode === 'overwrite',
    })
  }

  return { lastImportResult, importRows }
}

/**
 * For the columns A, B and C, 'B' gives 1. A key that no column has gives null, just like no link
 * at all.
 */
function positionOf(key: string | null, columns: readonly SheetColumn[]): number | null {
  const position = columns.findIndex((column) => column.key === key)
  return position === -1 ? null : position
}
