import type { PrintConfig } from '../document/records'
import { isQuantityOf, type LabelBalance, type LastJob } from '../printLogs/labelBalance'
import { countOfCells, qtyColumnIndexOf } from '../quantity/rowCount'

interface Sheet {
  readonly columns: readonly { readonly key: string }[]
  readonly rows: readonly { readonly id: string; readonly cells: readonly string[] }[]
}

/**
 * Where quantities are cleared once they are printed, they are the order: whoever has typed another
 * one since wants that, and not what a stopped job had left of the row.
 */
export function withSheetAsOrder(
  balance: LabelBalance,
  { columns, rows }: Sheet,
  { qtyColumnKey, multiplier }: Pick<PrintConfig, 'qtyColumnKey' | 'multiplier'>,
): LabelBalance {
  const qtyColumnIndex = qtyColumnIndexOf(columns, qtyColumnKey)
  if (qtyColumnIndex === null || qtyColumnIndex === -1) return balance
  const counts = new Map(
    rows.map(({ id, cells }) => [id, countOfCells(cells, qtyColumnIndex, multiplier).count]),
  )
  return {
    ...balance,
    leftOf(job, rowId, templateId) {
      const isKept = isStillOrdered(balance.lastJob(rowId, templateId), counts.get(rowId))
      return (isKept ? balance.leftOf : balance.repeatedLeftOf)(job, rowId, templateId)
    },
  }
}

/** Whether the row's quantity is still that of its last job. */
export function isStillOrdered(lastJob: LastJob | null, quantity: number | undefined): boolean {
  return quantity === undefined || isQuantityOf(lastJob?.inSheet ?? [], quantity)
}
