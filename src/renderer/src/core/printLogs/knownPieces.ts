import type { PrintLog } from '../document/records'
import { indexOr } from '../serial/rowOrigin'

/**
 * How many labels of an order its copy knows to be out: those of its own jobs, and those of others
 * that its user had read of before a job began.
 */
export function knownPieces(logs: readonly PrintLog[]): number {
  return logs.reduce(
    (known, { outBefore, reprintOf, submittedPieces }) =>
      Math.max(known, indexOr(outBefore, 0)) + (reprintOf === null ? submittedPieces : 0),
    0,
  )
}
