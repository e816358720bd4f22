import type { PrintConfig, PrintLog } from '../document/records'
import type { LabelBalance } from '../printLogs/labelBalance'
import { isQuantityOf, type LastJob } from '../printLogs/rowAccount'
import { countOfCells, qtyColumnIndexOf } from '../quantity/rowCount'
import { quantityAt } from '../serial/logSerial'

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

/**
 * For a file that was saved before these jobs: what its rows ask for is no decision against what the
 * last of them has left.
 */
export function withQuantitiesTold(
  logs: readonly PrintLog[],
  jobIds: ReadonlySet<string>,
  sheet: Sheet,
  config: CountConfig,
): PrintLog[] {
  const counts = countsById(sheet, config)
  if (!counts) return [...logs]
  const told = logs.toReversed().map((log) => {
    if (log.reprintOf !== null || !jobIds.has(log.id)) return log
    const quantitiesTold = log.rowIds.map((id, index) => {
      const count = quantityAt(log, index) > 0 ? counts.get(id) : undefined
      if (count !== undefined) counts.delete(id)
      return count ?? null
    })
    return { ...log, quantitiesTold }
  })
  return told.toReversed()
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
