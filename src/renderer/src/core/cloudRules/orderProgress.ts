import type { PrintConfig, SheetColumn } from '../document/records'
import { isInPrintRange, isSameRange, type PrintRange } from '../quantity/printRange'
import type { StoredRow } from '../sheet/data/storedRow'

/** An order as the office sent it. */
export interface SentOrder {
  /** -1 without a quantity column. */
  readonly qtyIndex: number
  readonly columnNames: readonly string[]
  /** The cells by the row's id. */
  readonly rows: ReadonlyMap<string, readonly string[]>
  readonly range: PrintRange
}

interface Sheet {
  readonly columns: readonly Pick<SheetColumn, 'key' | 'name'>[]
  readonly rows: readonly { readonly id: string; readonly cells: readonly string[] }[]
}

/** What stands in the factory's copy. */
interface OrderInHand {
  readonly columns: Sheet['columns']
  readonly rows: readonly StoredRow[]
  readonly printConfig: PrintRange
  readonly printLogs: readonly unknown[]
}

export function sentOrder(
  { columns, rows }: Sheet,
  { qtyColumnKey, ...range }: Pick<PrintConfig, 'qtyColumnKey'> & PrintRange,
): SentOrder {
  return {
    qtyIndex: columns.findIndex(({ key }) => key === qtyColumnKey),
    columnNames: columns.map(({ name }) => name),
    rows: new Map(rows.map(({ id, cells }) => [id, cells])),
    range,
  }
}

/**
 * Whether work on the order has begun, be it done or not: then another revision comes only when the
 * factory wants it. Sorting the rows is no work.
 */
export function isInWork(sent: SentOrder, order: OrderInHand): boolean {
  return order.printLogs.length > 0 || hasOwnQuantities(sent, order) || hasEditedCells(sent, order)
}

/** Quantities that were typed or printed, and rows that are to wait. */
function hasOwnQuantities(sent: SentOrder, { rows, printConfig }: OrderInHand): boolean {
  const { qtyIndex, range } = sent
  const isOfficesRange = printConfig.rangeMode === 'rows' && isSameRange(printConfig, range)
  return rows.some(
    (row, index) =>
      (!isOfficesRange && !isInPrintRange(printConfig, index, row)) ||
      (row.cells[qtyIndex] ?? '') !== (sent.rows.get(row.id)?.[qtyIndex] ?? ''),
  )
}

function hasEditedCells(sent: SentOrder, { columns, rows }: Sheet): boolean {
  const { columnNames, qtyIndex } = sent
  if (columns.length !== columnNames.length || rows.length !== sent.rows.size) return true
  if (columns.some(({ name }, index) => name !== columnNames[index])) return true
  return rows.some(({ id, cells }) => {
    const cellsBefore = sent.rows.get(id)
    return !cellsBefore || isEdited(cells, cellsBefore, qtyIndex)
  })
}

function isEdited(cells: readonly string[], sent: readonly string[], qtyIndex: number): boolean {
  for (let index = Math.max(cells.length, sent.length) - 1; index >= 0; index--) {
    if (index !== qtyIndex && (cells[index] ?? '') !== (sent[index] ?? '')) return true
  }
  return false
}
