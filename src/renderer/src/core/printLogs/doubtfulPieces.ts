import type { PrintLog } from '../document/records'
import { indexOr } from '../serial/rowOrigin'

/**
 * The last labels of a job that was cut off: they were on their way, and nobody knows whether they
 * are out. 0 once somebody has read of them.
 */
export function doubtfulPiecesOf({ doubtfulPieces }: Pick<PrintLog, 'doubtfulPieces'>): number {
  return indexOr(doubtfulPieces, 0)
}

export function withoutDoubt(log: PrintLog): PrintLog {
  const { doubtfulPieces: _read, ...known } = log
  return known
}
