import type { PrintLog } from '../document/records'
import { quantityAt } from '../serial/logSerial'
import { submittedPiecesByRow, templateCountOf } from './submittedPieces'

export interface RepeatedRecord {
  readonly log: PrintLog
  readonly rowIds: readonly string[]
}

interface Source {
  readonly log: PrintLog
  readonly quantity: number
  /** No older job left this quantity over. */
  readonly isWhole: boolean
}

/**
 * The newest job that has the last labels of some of these rows, and which rows. What a stopped job
 * left to the next one counts as its own: only it knows the whole quantity.
 */
export function recordToRepeat(
  logs: readonly PrintLog[],
  rowIds: ReadonlySet<string>,
): RepeatedRecord | null {
  const sources = new Map<string, Source>()
  for (const log of logs.toReversed()) {
    // It has the quantities of a repair.
    if (log.reprintOf !== null) continue
    const sent = submittedPiecesByRow(log)
    log.rowIds.forEach((rowId, position) => {
      const pieces = sent.get(rowId)
      if (!pieces || !rowIds.has(rowId)) return
      const quantity = quantityAt(log, position)
      const newer = sources.get(rowId)
      const leftOver = templateCountOf(log) === 1 ? quantity - pieces : 0
      if (!newer || (!newer.isWhole && leftOver === newer.quantity)) {
        sources.set(rowId, { log, quantity, isWhole: false })
      } else {
        sources.set(rowId, { ...newer, isWhole: true })
      }
    })
  }
  const found = [...sources.values()].map(({ log }) => log)
  const log = logs.findLast((candidate) => found.includes(candidate))
  return log
    ? { log, rowIds: [...sources].flatMap(([id, source]) => (source.log === log ? id : [])) }
    : null
}
