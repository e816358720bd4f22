import type { PrintConfig } from '../document/records'
import type { LabelBalance } from '../printLogs/labelBalance'
import { isQuantityOf, type LastJob } from '../printLogs/rowAccount'
import { countOfCells, qtyColumnIndexOf } from '../quantity/rowCount'

type CountConfig = Pick<PrintConfig, 'qtyColumnKey' | 'multiplier'>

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
  { qtyColumnKey, multiplier }: CountConfig,
): LabelBalance {
  const counts = countsById({ columns, rows }, { qtyColumnKey, multiplier })
  if (!counts) return balance
  return {
    ...balance,
    leftOf(job, rowId, templateId) {
      const isKept = isStillOrdered(balance.lastJob(rowId, templateId), counts.get(rowId))
      return (isKept ? balance.leftOf : balance.repeatedLeftOf)(job, rowId, templateId)
    },
  }
}

function countsById({ columns, rows }: Sheet, { qtyColumnKey, multiplier }: CountConfig) {
  const qtyColumnIndex = qtyColumnIndexOf(columns, qtyColumnKey)
  if (qtyColumnIndex === null || qtyColumnIndex === -1) return null
  return new Map(
    rows.map(({ id, cells }) => [id, countOfCells(cells, qtyColumnIndex, multiplier).count]),
  )
}

/** Whether the row's quantity is still that of its last job. */
export function isStillOrdered(lastJob: LastJob | null, quantity: number | undefined): boolean {
  return quantity === undefined || isQuantityOf(lastJob?.inSheet ?? [], quantity)
}
