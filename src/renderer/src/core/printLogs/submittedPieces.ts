import type { PrintLog, SubmissionSegment } from '../document/records'
import { quantityAt } from '../serial/logSerial'
import { isIndex } from '../serial/rowOrigin'

/** A record states only how many pieces were sent; which rows got them follows from its order. */

export interface PrintRecordRow {
  rowId: string
  planned: number
  submitted: number
}

/** Each call takes up to so many of the pieces that are left, and answers how many it got. */
export function handOut(submittedPieces: number): (wanted: number) => number {
  let left = wholeCount(submittedPieces)
  return (wanted) => {
    const share = Math.min(left, wholeCount(wanted))
    left -= share
    return share
  }
}

export function distributePrintRecordRows(
  rows: readonly Omit<PrintRecordRow, 'submitted'>[],
  submittedPieces: number,
): PrintRecordRow[] {
  if (!isIndex(submittedPieces)) throw new Error('实际提交张数必须是非负整数')
  const take = handOut(submittedPieces)
  return rows.map(({ rowId, planned }) => {
    if (rowId === '' || !isIndex(planned)) throw new Error('打印行快照格式无效')
    return { rowId, planned, submitted: take(planned) }
  })
}

/** All templates together. Rows behind the last piece have no entry. */
export function submittedPiecesByRow(log: PrintLog): Map<string, number> {
  const pieces = new Map<string, number>()
  let left = wholeCount(log.submittedPieces)
  for (const { rowId, pieceCount } of log.submissionOrder ?? rowShares(log)) {
    if (left === 0) break
    const share = Math.min(left, wholeCount(pieceCount))
    pieces.set(rowId, (pieces.get(rowId) ?? 0) + share)
    left -= share
  }
  return pieces
}

export function templateCountOf(log: Pick<PrintLog, 'templates'>): number {
  return Math.max(1, log.templates?.length ?? 1)
}

function rowShares(log: PrintLog): Pick<SubmissionSegment, 'rowId' | 'pieceCount'>[] {
  return log.rowIds.map((rowId, index) => ({ rowId, pieceCount: quantityAt(log, index) }))
}

function wholeCount(value: number): number {
  return Number.isFinite(value) ? Math.max(0, Math.floor(value)) : 0
}
