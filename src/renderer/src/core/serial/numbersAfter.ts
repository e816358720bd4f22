import type { PrintLog } from '../document/records'
import { usedPiecesByRow } from '../printJobs/jobTemplates'
import { doubtfulPiecesOf } from '../printLogs/doubtfulPieces'
import { nextSerialStart } from './jobNumbering'
import { quantityAt, readLogSerial } from './logSerial'
import type { PiecePosition } from './rowOrigin'

/**
 * Where the next job's numbers start; null after a replay. Labels that were not sent wait in the
 * record, with their numbers. Where the sheet asks for them again, the next job takes those.
 */
export function numbersAfter(
  log: PrintLog,
  { clearsQuantities }: { readonly clearsQuantities: boolean },
): PiecePosition | null {
  const { submittedPieces, plannedPieces, qtyColumnKey, submissionOrder } = log
  const serial = readLogSerial(log)
  if (!serial || serial.rows) return null
  const plannedPerRow = log.rowIds.map((_, index) => quantityAt(log, index))
  const isRestInSheet = submittedPieces === 0 || (clearsQuantities && qtyColumnKey !== '')
  if (!isRestInSheet) return nextSerialStart(serial, plannedPerRow, plannedPieces)
  const usedPieces = submittedPieces + doubtfulPiecesOf(log)
  if (!submissionOrder) return nextSerialStart(serial, plannedPerRow, usedPieces)
  const usedPerRow = [...usedPiecesByRow(submissionOrder, usedPieces).values()]
  const usedNumbers = usedPerRow.reduce((sum, pieces) => sum + pieces, 0)
  return nextSerialStart(serial, plannedPerRow, usedNumbers)
}
