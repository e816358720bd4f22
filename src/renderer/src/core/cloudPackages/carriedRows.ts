import { isClearedQty } from '../cloudRules/orderProgress'
import type { PrintLog, Project, SheetRow } from '../document/records'
import { multiTemplateUnsubmittedRowIds } from '../printLogs/submittedPieces'
import { countOfCells } from '../quantity/rowCount'
import { quantityAt } from '../serial/logSerial'
import { qtyIndexOf, type OfficeChanges } from './officeChanges'

export interface CarriedRow {
  readonly row: SheetRow
  /** Its quantity is the factory's. */
  readonly isKept: boolean
}

export interface RowOptions {
  /** Whether quantities are cleared once they are printed; else the records tell what is out. */
  readonly clearsQuantities: boolean
  /** Whether the factory may edit more than quantities. */
  readonly keepsCells: boolean
}

/** The rows of the next revision with what the factory's copy says of those that it may say. */
export function carriedRows(
  next: Project,
  copy: Project,
  { isTemplateChanged, isRowChanged, positionsBefore }: OfficeChanges,
  { clearsQuantities, keepsCells }: RowOptions,
): CarriedRow[] {
  const [ownIndex, nextIndex] = [qtyIndexOf(copy), qtyIndexOf(next)]
  const ownRows = new Map(copy.sheet.rows.map((row) => [row.id, row]))
  const printed = clearsQuantities ? new Map() : printedQuantities(copy.printLogs)

  function isOut({ id, cells }: SheetRow): boolean {
    if (isClearedQty(cells[ownIndex])) return true
    return printed.get(id) === countOfCells(cells, ownIndex, copy.printConfig.multiplier).count
  }

  function withOwnQty(row: SheetRow, own: SheetRow): CarriedRow {
    const kept = withCell(row, nextIndex, own.cells[ownIndex] ?? '')
    return { row: { ...kept, checked: own.checked }, isKept: true }
  }

  function withOwnCells(row: SheetRow, own: SheetRow): SheetRow {
    const cells = row.cells.map((cell, index) => own.cells[positionsBefore[index] ?? -1] ?? cell)
    return { ...row, cells }
  }

  return next.sheet.rows.map((row) => {
    const own = ownRows.get(row.id)
    if (own && !isTemplateChanged && !isRowChanged(row)) {
      return withOwnQty(keepsCells ? withOwnCells(row, own) : row, own)
    }
    const isToFillIn = row.cells[nextIndex]?.trim() === ''
    return own && isToFillIn && !isOut(own) ? withOwnQty(row, own) : { row, isKept: false }
  })
}

export function withCell(row: SheetRow, index: number, text: string): SheetRow {
  return index === -1 ? row : { ...row, cells: row.cells.with(index, text) }
}

/** The quantity that each row's last job has printed to the end. */
function printedQuantities(logs: readonly PrintLog[]): Map<string, number> {
  const quantities = new Map<string, number>()
  for (const log of logs.filter(({ reprintOf }) => reprintOf === null)) {
    const unfinished = new Set(multiTemplateUnsubmittedRowIds(log))
    log.rowIds.forEach((rowId, index) => {
      if (unfinished.has(rowId)) quantities.delete(rowId)
      else quantities.set(rowId, quantityAt(log, index))
    })
  }
  return quantities
}
