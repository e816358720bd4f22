import type { PrintConfig, PrintLog } from '../document/records'
import { firstJobOf } from '../printLogs/firstJob'
import { labelBalance } from '../printLogs/labelBalance'
import { loggedTemplateIds } from '../printLogs/loggedLabels'
import { countOfCells } from '../quantity/rowCount'
import { quantityAt } from '../serial/logSerial'
import type { AutoClearPatch } from './autoClearPatches'

interface Sheet {
  readonly columns: readonly { readonly key: string }[]
  readonly rows: readonly { readonly id: string; readonly cells: readonly string[] }[]
}

/**
 * What a reprint has sent of an order that was stopped stands in the sheet as still due. A quantity
 * that does not come from that order stays.
 */
export function restQuantityPatches(
  reprint: PrintLog,
  logsBefore: readonly PrintLog[],
  { columns, rows }: Sheet,
  { qtyColumnKey, multiplier }: Pick<PrintConfig, 'qtyColumnKey' | 'multiplier'>,
): AutoClearPatch[] {
  const job = reprint.reprintOf === null ? null : firstJobOf(reprint, logsBefore)
  const colIndex = columns.findIndex(({ key }) => key === qtyColumnKey)
  if (!job || colIndex === -1) return []
  const templateIds = loggedTemplateIds(job)
  const planned = new Map(job.rowIds.map((rowId, index) => [rowId, quantityAt(job, index)]))
  const balances = [logsBefore, [...logsBefore, reprint]].map((logs) => labelBalance(logs))
  const reprinted = new Set(reprint.rowIds)

  return rows.flatMap(({ id, cells }, rowIndex) => {
    if (!reprinted.has(id)) return []
    const [before = [], after = []] = balances.map(({ missing }) =>
      templateIds.map((templateId) => missing(id, templateId)),
    )
    const { count } = countOfCells(cells, colIndex, multiplier)
    const ordered = planned.get(id) ?? 0
    const isOfJob = count === ordered || before.includes(count)
    const left = Math.max(...after)
    const isSent = after.some((pieces, index) => pieces !== before[index])
    // One cell cannot say that a template is done and another is not: then it says the whole order,
    // by which a start knows that some of it is out.
    const due = after.every((pieces) => pieces === left) ? left : ordered
    if (count === 0 || !isSent || !isOfJob || due === count || due % multiplier !== 0) return []
    return { rowIndex, colIndex, value: String(due / multiplier) }
  })
}
