import type { SheetActions } from './sheetContract'

/** The actions that change the project, unless they answer false. */
export const sheetMutationActions = [
  'setSheet',
  'setPrintConfig',
  'setQtyColumn',
  'setPrintRange',
  'setCell',
  'setCells',
  'pasteRegion',
  'setColumnName',
  'setColumnWidth',
  'setRowChecked',
  'setAllChecked',
  'appendRows',
  'clearCells',
  'deleteRows',
  'importRows',
  'applyAutoClear',
  'undo',
  'redo',
  'insertRows',
  'insertColumns',
  'deleteColumns',
  'sortRows',
  'setFrozenColumnCount',
  'setFrozenHeader',
] as const satisfies readonly (keyof SheetActions)[]
