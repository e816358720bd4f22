import type { PrintLog } from '../document/records'
import { indexOr } from '../serial/rowOrigin'
import { loggedLabels, newPiecesOf } from './labelBalance'

/**
 * How many labels of an order its copy knows to be out: those of its own jobs, and those of others
 * that its user had read of before a job began.
 */
export function knownPieces(logs: readonly PrintLog[]): number {
  return logs.reduce(
    (known, log) => Math.max(known, indexOr(log.outBefore, 0)) + orderedPieces(log),
    0,
  )
}

/** As the office counts them: a repeated label brings no order nearer to its end. */
export function orderedPieces(log: PrintLog): number {
  if (log.reprintOf === null) return log.submittedPieces
  const templateIds = log.templates?.map(({ id }) => id) ?? [log.templateId]
  return loggedLabels(log, templateIds).reduce((sum, labels) => {
    const repeated = labels.planned - (newPiecesOf(log, labels) ?? 0)
    // They left first.
    return sum + Math.max(0, labels.sent - repeated)
  }, 0)
}
