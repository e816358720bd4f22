import type { SheetColumn } from '../document/records'
import { rowNumberOf } from '../quantity/printRange'
import type { LabelSource } from './labelSource'

export interface PrecheckRow {
  /** As the user counts. */
  readonly rowNumber: number
  readonly rowId: string
  readonly cells: readonly string[]
}

export interface PrecheckRows {
  readonly rows: readonly PrecheckRow[]
  /** The rows that give at least one label: nothing is wrong with one that is not printed. */
  readonly printableRowIndexes: ReadonlySet<number>
  readonly columns: readonly SheetColumn[]
}

export function precheckRowsOf(source: Pick<LabelSource, 'rows' | 'rowNumbers'>): PrecheckRow[] {
  return source.rows.map(({ id, cells }, index) => ({
    rowNumber: source.rowNumbers[index] ?? rowNumberOf(index),
    rowId: id,
    cells,
  }))
}

export function printableRows({ rows, printableRowIndexes }: PrecheckRows): PrecheckRow[] {
  return rows.filter((_row, index) => printableRowIndexes.has(index))
}
