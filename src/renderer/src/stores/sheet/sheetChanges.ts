import type { SheetActions } from './sheetContract'
import { useSheetStore } from './sheetStore'

/** Whether an action changes the project, unless it answers false. */
const CHANGES_PROJECT: Readonly<Record<keyof SheetActions, boolean>> = {
  setSheet: true,
  takeRows: true,
  setPrintConfig: true,
  setQtyColumn: true,
  setPrintRange: true,
  setCell: true,
  setCells: true,
  pasteColumns: true,
  pasteRegion: true,
  typeRow: true,
  writeBeside: true,
  clearCells: true,
  applyAutoClear: true,
  setColumnName: true,
  setColumnWidth: true,
  setRowChecked: true,
  setAllChecked: true,
  importRows: true,
  appendRows: true,
  insertRows: true,
  deleteRows: true,
  insertColumns: true,
  deleteColumns: true,
  sortRows: true,
  setFrozenColumnCount: true,
  setFrozenHeader: true,
  undo: true,
  redo: true,

  scanDuplicates: false,
  getSheet: false,
  getFrame: false,
  firstRowOf: false,
  isPrinted: false,
  canEditColumn: false,
  canEditColumnName: false,
  setEditPolicy: false,
  onStructureChange: false,
  addColumnFollower: false,
  addStepFollower: false,
}

/** Answers how to stop. */
export function onSheetChange(listener: () => void): () => void {
  return useSheetStore().$onAction(({ name, after }) => {
    if (!CHANGES_PROJECT[name]) return
    after((result) => {
      if (result !== false) listener()
    })
  })
}
