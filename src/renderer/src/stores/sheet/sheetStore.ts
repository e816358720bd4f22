/*
 * Assembles the Pinia store of the sheet from parts that share one context with the document, the
 * undo history and the edit policy. Each part gets that context and gives its actions, so what one
 * part writes is visible to the others and in the computed values here. The state is handed out as
 * computed values, which leaves changes to the actions.
 */
import { defineStore } from 'pinia'
import { computed, type ComputedRef } from 'vue'
import { cellEdits } from './cellEdits'
import { columnStructure } from './columnStructure'
import { importing } from './importing'
import { loading } from './loading'
import { pasting } from './pasting'
import { printSettings } from './printSettings'
import { rowChecks } from './rowChecks'
import { rowStructure } from './rowStructure'
import { createSheetContext } from './sheetContext'
import type { SheetActions, SheetState } from './sheetContract'
import { viewSettings } from './viewSettings'

/**
 * Asks the setup for every action and every state field of the contract, the latter as computed
 * refs. A name missing from the returned object is a compile error.
 */
type SheetStoreSetup = SheetActions & {
  [Field in keyof SheetState]: ComputedRef<SheetState[Field]>
}

/** The data sheet of the open project, with its print configuration and its own undo history. */
export const useSheetStore = defineStore('sheet', (): SheetStoreSetup => {
  // Made inside the setup, so each Pinia instance has a document and a history of its own.
  const context = createSheetContext()
  const { document, history, policy } = context
  // The ref is split off from the actions so that it can be wrapped in a computed value below
  // instead of being spread as it is.
  const { sheetGeneration, ...loadingActions } = loading(context)
  const { lastImportResult, ...importActions } = importing(context)
  // A later spread replaces an earlier entry of the same name, so the parts need distinct names.
  // As for lostQtyColumnKey: while the index is -1 it shows the configured key, and with an index
  // such as 3 it is null.
  return {
    name: computed(() => document.name.value),
    columns: computed(() => document.columns.value),
    rows: computed(() => document.rows.value),
    frozenHeader: computed(() => document.frozenHeader.value),
    frozenColumnCount: computed(() => document.frozenColumnCount.value),
    printConfig: computed(() => document.printConfig.value),
    qtyColumnIndex: document.qtyColumnIndex,
    lostQtyColumnKey: computed(() =>
      document.qtyColumnIndex.value === -1 ? document.printConfig.value.qtyColumnKey : null,
    ),
    totalRows: computed(() => document.rows.value.length),
    checkedRows: computed(() => document.checkedRows.value),
    totalPieces: computed(() => document.totals.sums.value.totalPieces),
    skippedRows: computed(() => document.totals.sums.value.skippedRows),
    abnormalRows: computed(() => document.totals.sums.value.abnormalRows),
    duplicateRowIndexes: computed(() => document.duplicateRowIndexes.value),
    lastImportResult: computed(() => lastImportResult.value),
    sheetGeneration: computed(() => sheetGeneration.value),
    editPolicy: computed(() => policy.editPolicy.value),
    editBlocked: computed(() => policy.editBlocked.value),
    canUndo: history.canUndo,
    canRedo: history.canRedo,
    historyBusy: computed(() => history.isBusy.value),
    replayCount: computed(() => history.replayCount.value),
    setEditPolicy: policy.setEditPolicy,
    canEditColumn: policy.canEditColumn,
    canEditColumnName: policy.canEditColumnName,
    undo: history.undo,
    redo: history.redo,
    onStructureChange: context.onStructureChange,
    addColumnFollower: context.addColumnFollower,
    addStepFollower: history.addStepFollower,
    ...loadingActions,
    firstRowOf: document.totals.firstRowOf,
    isPrinted: document.totals.isPrinted,
    ...printSettings(context),
    ...cellEdits(context),
    ...pasting(context),
    ...rowChecks(context),
    ...viewSettings(context),
    ...importActions,
    ...rowStructure(context),
    ...columnStructure(context),
  }
})

export type SheetStore = ReturnType<typeof useSheetStore>
