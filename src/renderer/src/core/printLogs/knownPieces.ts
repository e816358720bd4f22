import type { PrintLog } from '../document/records'
import { indexOr } from '../serial/rowOrigin'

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

/** As the office counts them: repeated labels bring no order nearer to its end. */
export function orderedPieces({ reprintOf, submittedPieces }: PrintLog): number {
  return reprintOf === null ? submittedPieces : 0
}
