import type { SheetColumn } from '@/core/document/records'
import { fitToRows, makeColumns, reorderColumns } from '@/core/sheet/data/columns'
import { insertAt, removeAt } from '@/core/sheet/data/positions'
import { toLength } from '@/core/sheet/data/storedRow'
import { gridTextMeasure, headerMeasure } from './headerMeasure'
import type { CellPatch, ColumnNamePatch } from './sheetContract'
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

/** All columns from `position` on that hold one of these texts. */
export function writtenColumns(
  position: number,
  patches: readonly CellPatch[],
  headers: readonly ColumnNamePatch[],
): ColumnBlock {
  const texts = [...headers, ...patches]
  const last = texts.reduce((highest, { colIndex }) => Math.max(highest, colIndex), position)
  const names = toLength([], last + 1 - position)
  for (const { colIndex, value } of headers) names[colIndex - position] = value
  const rows: { cells: string[] }[] = []
  for (const { rowIndex, colIndex, value } of patches) {
    while (rows.length <= rowIndex) rows.push({ cells: toLength([], names.length) })
    const { cells } = rows[rowIndex] ?? {}
    if (cells) cells[colIndex - position] = value
  }
  const made = makeColumns(names, headerMeasure)
  const measureCell = gridTextMeasure('cell')
  return {
    columns: measureCell ? fitToRows(made, 0, rows, measureCell) : made,
    cells: rows.map(({ cells }) => cells),
  }
}
