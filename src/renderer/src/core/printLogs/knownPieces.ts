import type { PrintLog } from '../document/records'
import { indexOr } from '../serial/rowOrigin'
import { addedRows, repeatsLabels } from './cloudRecord'

/**
 * How many labels of an order its copy knows to be out: those of its own jobs, and those of others
 * that its user had read of before a job began. What he did about them held for the quantities that
 * the order had then.
 */
export function knownPieces(logs: readonly PrintLog[]): number {
  return piecesBehind(logs, (log) => (log.isOfRevisionBefore === true ? 0 : log.outBefore))
}

/** Those whose running numbers it has counted, in all revisions. */
export function countedPieces(logs: readonly PrintLog[]): number {
  return piecesBehind(logs, (log) => log.outBefore)
}

function piecesBehind(logs: readonly PrintLog[], outBefore: (log: PrintLog) => unknown): number {
  return logs.reduce(
    (known, log) => Math.max(known, indexOr(outBefore(log), 0)) + orderedPieces(log),
    0,
  )
}

/** As the office counts them: a repeated label brings no order nearer to its end. */
export function orderedPieces(log: PrintLog): number {
  if (!repeatsLabels(log)) return log.submittedPieces
  return addedRows(log).reduce((sum, { submitted }) => sum + submitted, 0)
}
