import type { Project, SheetRow } from '../document/records'
import { countOfCells } from '../quantity/rowCount'
import { qtyIndexOf, type OfficeChanges } from './officeChanges'

export interface RowOptions {
  /** Whether quantities are cleared once they are printed: then they say what is left. */
  readonly clearsQuantities: boolean
  /** Whether the factory may edit more than quantities. */
  readonly keepsCells: boolean
}

/**
 * The rows of the next revision with what the factory's copy says of those that it may say: its
 * quantities and ticks, but for quantities that the office has changed.
 */
export function mergedRows(
  next: Project,
  copy: Project,
  { isRowChanged, quantityBefore, positionsBefore }: OfficeChanges,
  { clearsQuantities, keepsCells }: RowOptions,
): SheetRow[] {
  const [ownIndex, nextIndex] = [qtyIndexOf(copy), qtyIndexOf(next)]
  const ownRows = new Map(copy.sheet.rows.map((row) => [row.id, row]))

  function withOwnCells(row: SheetRow, own: SheetRow): SheetRow {
    const cells = row.cells.map((cell, index) => own.cells[positionsBefore[index] ?? -1] ?? cell)
    return { ...row, cells }
  }

  return next.sheet.rows.map((row) => {
    const own = ownRows.get(row.id)
    if (!own) return row
    const sent = row.cells[nextIndex] ?? ''
    const left = own.cells[ownIndex] ?? ''
    const before = quantityBefore(row)
    const known = keepsCells && !isRowChanged(row) ? withOwnCells(row, own) : row
    if (sent === before) return { ...withCell(known, nextIndex, left), checked: own.checked }
    return clearsQuantities ? withCell(row, nextIndex, changedBy({ before, sent, left })) : row
  })
}

/** The office counts garments; some of them have their labels already. */
function changedBy(quantities: { before: string; sent: string; left: string }): string {
  const { before, sent, left } = quantities
  const [countBefore, count, countLeft] = [before, sent, left].map(
    (text) => countOfCells([text], 0, 1).count,
  ) as [number, number, number]
  if (countBefore === 0 || count === 0) return sent
  return String(Math.max(0, countLeft + count - countBefore))
}

export function withCell(row: SheetRow, index: number, text: string): SheetRow {
  return index === -1 ? row : { ...row, cells: row.cells.with(index, text) }
}
