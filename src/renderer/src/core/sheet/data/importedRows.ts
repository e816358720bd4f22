import { plainQuantity } from '@/core/quantity/rowCount'
import type { StoredRow } from './storedRow'

/** Gives every imported row exactly one text for each column and tells whether any was changed. */
export function sanitizeImportedRows(
  incoming: readonly (readonly unknown[])[],
  columnCount: number,
): { rows: string[][]; corrected: boolean } {
  const rows = incoming.map((row) =>
    Array.from({ length: columnCount }, (_, index) => String(row[index] ?? '')),
  )
  const corrected = rows.some((cells, rowIndex) => {
    const given = incoming[rowIndex] ?? []
    return given.length !== columnCount || cells.some((cell, i) => cell !== given[i])
  })
  return { rows, corrected }
}

/** Writes the quantities from this row on as they are counted. */
export function withCountableQuantities(
  rows: readonly StoredRow[],
  { firstIndex, columnIndex }: { firstIndex: number; columnIndex: number },
): readonly StoredRow[] {
  return rows.map((row, index) => {
    const shown = row.cells[columnIndex] ?? ''
    const quantity = plainQuantity(shown)
    if (index < firstIndex || quantity === shown) return row
    return { ...row, cells: row.cells.with(columnIndex, quantity) }
  })
}
