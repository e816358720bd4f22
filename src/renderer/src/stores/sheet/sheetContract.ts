import type {
  PrintConfig,
  RangeMode,
  SheetColumn,
  SheetData,
  SheetRow,
} from '@/core/document/records'
import type { Progress, StepResult } from '@/core/history/commandStack'
import type { PlacedRow } from '@/core/productData/boundFileChanges'
import type { ColumnMatch } from '@/core/sheet/data/matchColumns'
import type { ImportMode } from '@/core/sheet/data/prepareImport'
import type { StoredRow } from '@/core/sheet/data/storedRow'

export interface SheetState {
  readonly name: string
  /** Their keys are the letters of their positions. */
  readonly columns: readonly SheetColumn[]
  /**
   * Whoever reads an entry is told when that row changes. `watch(() => store.rows)` sees only a new
   * list: one where rows came, went or moved.
   */
  readonly rows: readonly StoredRow[]
  readonly frozenHeader: boolean
  readonly frozenColumnCount: number
  readonly printConfig: Readonly<PrintConfig>
  /** Null when no quantity column is chosen; -1 when the chosen one is gone. */
  readonly qtyColumnIndex: number | null
  /** Null unless it is gone: then nothing prints. */
  readonly lostQtyColumnKey: string | null
  readonly totalRows: number
  readonly checkedRows: number
  /** Over the rows in the print range, like the two that follow. */
  readonly totalPieces: number
  readonly skippedRows: number
  readonly abnormalRows: number
  /** As of the last load, import, structure change or choice of the barcode column. */
  readonly duplicateRowIndexes: ReadonlySet<number>
  readonly lastImportResult: ImportResult | null
  /**
   * Counts whole-sheet loads. Slow work on the sheet notes it at its start and writes only while it
   * is unchanged: another project may have been opened.
   */
  readonly sheetGeneration: number
  readonly editPolicy: EditPolicy
  /** Counts the edits that the policy refused. */
  readonly editBlocked: number
  readonly canUndo: boolean
  readonly canRedo: boolean
  /** A large undo is between its batches: every other history step is refused. */
  readonly historyBusy: boolean
  /** Counts the undos and redos that were carried out. */
  readonly replayCount: number
}

/** Unless said otherwise, false means that nothing changed: refused, or nothing to do. */
export interface SheetActions {
  setSheet(sheet: SheetData): void
  /**
   * Rows as the file has them by now. No undo step knows them, so that the history ends. Whoever
   * brings new barcodes looks for duplicates next: in a large sheet, both at once stop the page.
   */
  takeRows(changed: readonly PlacedRow[]): void
  scanDuplicates(): void
  /** A copy for saving. */
  getSheet(): SheetData
  /** All of the sheet but the rows. */
  getFrame(): Omit<SheetData, 'rows'>
  onStructureChange(listener: StructureListener): () => void
  /** Answers how to take it away again. */
  addColumnFollower(follower: ColumnFollower): () => void
  addStepFollower(follower: StepFollower): () => void

  /** The index of the first row that counts in `skippedRows` or `abnormalRows`, or -1. */
  firstRowOf(kind: 'skipped' | 'abnormal'): number
  /** Whether a row gives labels. */
  isPrinted(rowIndex: number): boolean
  setPrintConfig(config: PrintConfig): void
  /** True also for the column that was chosen already. */
  setQtyColumn(columnKey: string | null): boolean
  /** Sheet row numbers; without them the range reaches from the first data row to the last. */
  setPrintRange(rangeMode: RangeMode, rangeStart?: number, rangeEnd?: number): void

  setEditPolicy(policy: EditPolicy): void
  canEditColumn(colIndex: number): boolean
  canEditColumnName(): boolean

  /** `onProgress` hears of changed cells. */
  undo(onProgress?: Progress): StepResult
  redo(): StepResult

  setCell(rowIndex: number, colIndex: number, value: string): boolean
  setCells(patches: readonly CellPatch[]): boolean
  /**
   * Headers and what is below them, beyond the last column and row as far as they reach. The
   * products of a new order are ticked.
   */
  pasteColumns(
    headers: readonly ColumnNamePatch[],
    cells: readonly CellPatch[],
    orderedRows?: ReadonlySet<number> | null,
  ): boolean
  /** `patches` may reach into the rows to be appended. A tick that other products lack was the former row's. */
  pasteRegion(
    patches: readonly CellPatch[],
    appendRowCount: number,
    headers?: readonly ColumnNamePatch[],
    areOtherProducts?: boolean,
  ): boolean
  /** A new row behind all others, ticked, with this one text. */
  typeRow(colIndex: number, value: string): boolean
  /** Texts beside the last column begin new ones, and those below the last row new rows, too. */
  writeBeside(
    label: string,
    patches: readonly CellPatch[],
    headers?: readonly ColumnNamePatch[],
  ): boolean
  clearCells(ranges: readonly ClearRange[], headers?: readonly ColumnNamePatch[]): boolean
  /** The quantities that a finished print used up; the edit policy does not hold it back. */
  applyAutoClear(patches: readonly CellPatch[]): boolean
  setColumnName(colIndex: number, value: string): boolean
  setColumnWidth(colIndex: number, widthPx: number): boolean
  setRowChecked(rowIndex: number, checked: boolean): boolean
  setAllChecked(checked: boolean, visibleRowIndexes: readonly number[]): boolean

  /**
   * `linkedKeys` has the sheet column of imported ones that are known to continue it, whatever that
   * is called; the others go by their names. `rowIds` has those of imported rows that are in the sheet
   * already.
   */
  importRows(
    mode: ImportMode,
    incomingColumnNames: readonly string[],
    incomingRows: readonly (readonly unknown[])[],
    linkedKeys?: readonly (string | null)[],
    rowIds?: readonly (string | undefined)[],
  ): boolean
  /** No undo step: rows that a product-data update adds stay. */
  appendRows(added: readonly SheetRow[]): boolean

  /** Answers the ids of the new rows. */
  insertRows(at: number, count: number): string[] | false
  deleteRows(indexes: readonly number[]): boolean
  insertColumns(at: number, count: number): boolean
  deleteColumns(indexes: readonly number[]): boolean
  sortRows(colIndex: number, direction: SortDirection): boolean

  /** View settings that are saved with the sheet, no undo steps. */
  setFrozenColumnCount(count: number): boolean
  setFrozenHeader(isFrozen: boolean): boolean
}

/** All positions are store indexes: the first data row is 0, whatever a filter hides. */
export interface CellPatch {
  readonly rowIndex: number
  readonly colIndex: number
  readonly value: string
}

export interface ColumnNamePatch {
  readonly colIndex: number
  readonly value: string
}

/** Both ends belong to the range and may come in either order. */
export interface ClearRange {
  readonly startRowIndex: number
  readonly endRowIndex: number
  readonly startColIndex: number
  readonly endColIndex: number
}

/** What the printer role may change. Without `readOnly` everything. */
export interface EditPolicy {
  readonly readOnly: boolean
  readonly qtyEditable: boolean
  readonly cellsEditable?: boolean
}

export interface SheetStructureChange {
  readonly axis: 'rows' | 'columns'
  /** From a position before the change to the one after it; null when it is gone. */
  readonly mapIndex: (index: number) => number | null
  /** Its columns may go on, but its rows are no longer those before. */
  readonly isNewTable?: boolean
}

export type StructureListener = (change: SheetStructureChange) => void

/** Null for a column that is gone. */
export type MoveKey = (columnKey: string) => string | null

/**
 * For column keys that are kept outside the sheet. It is asked once for each step that moves
 * columns, imports too; its answer is called at every do, undo and redo of that step.
 */
export type ColumnFollower = () => (moveKey: MoveKey) => void

/**
 * For what is kept outside the sheet and tells of its rows. It is asked before each step; its answer
 * is called after every do, undo and redo of that step.
 */
export type StepFollower = () => () => void

export type SortDirection = 'asc' | 'desc'

export interface ImportResult {
  readonly columnMatch: ColumnMatch
  /** Some imported cells were missing or no texts. */
  readonly corrected: boolean
  /** Rows printed by a quantity column until now, and each prints one label from now on. */
  readonly lostQtyColumn: boolean
}
