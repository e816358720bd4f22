import type { SheetColumn } from '@/core/document/records'
import { reorderColumns } from '@/core/sheet/data/columns'
import { insertAt, removeAt } from '@/core/sheet/data/positions'
import type { SheetDocument } from './sheetDocument'

export interface ColumnBlock {
  readonly columns: readonly SheetColumn[]
  /** The cells of each row; rows without an entry get blank ones. */
  readonly cells: readonly (readonly string[])[]
}

export function takeColumnsOut(document: SheetDocument, positions: readonly number[]): ColumnBlock {
  const columns = document.columns.value
  const rows = document.currentRows()
  document.columns.value = reorderColumns(removeAt(columns, positions))
  document.replaceRows(rows.map((row) => ({ ...row, cells: removeAt(row.cells, positions) })))
  document.scanDuplicates()
  return {
    columns: positions.flatMap((position) => columns[position] ?? []),
    cells: rows.map(({ cells }) => positions.map((position) => cells[position] ?? '')),
  }
}

export function putColumnsIn(
  document: SheetDocument,
  positions: readonly number[],
  block: ColumnBlock,
): void {
  const blankCells = positions.map(() => '')
  document.columns.value = reorderColumns(
    insertAt(document.columns.value, positions, block.columns),
  )
  document.replaceRows(
    document.currentRows().map((row, rowIndex) => ({
      ...row,
      cells: insertAt(row.cells, positions, block.cells[rowIndex] ?? blankCells),
    })),
  )
  document.scanDuplicates()
}
