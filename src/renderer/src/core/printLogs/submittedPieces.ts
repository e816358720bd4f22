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
  const shares = log.submissionOrder ?? rowShares(log, 1)
  return piecesByRow(shares, log.submittedPieces)
}

/** What each row has got of every one of these templates. The first pieces of a row go out first. */
export function piecesOfEachTemplate(
  { submissionOrder = [], submittedPieces }: PrintLog,
  templateIds: readonly string[],
): Map<string, number> {
  const take = handOut(submittedPieces)
  const fewest = new Map<string, number>()
  for (const { rowId, templateId, pieceCount } of submissionOrder) {
    const pieces = take(pieceCount)
    if (!templateIds.includes(templateId)) continue
    fewest.set(rowId, Math.min(pieces, fewest.get(rowId) ?? pieces))
  }
  return fewest
}

export function multiTemplateUnsubmittedRowIds(log: PrintLog): string[] {
  const needs = rowShares(log, templateCountOf(log))
  const needed = new Map(needs.map(({ rowId, pieceCount }) => [rowId, pieceCount]))
  const received = piecesByRow(log.submissionOrder ?? needs, log.submittedPieces)
  return log.rowIds.filter((rowId) => (received.get(rowId) ?? 0) < (needed.get(rowId) ?? 0))
}

export function templateCountOf(log: Pick<PrintLog, 'templates'>): number {
  return Math.max(1, log.templates?.length ?? 1)
}

type Share = Pick<SubmissionSegment, 'rowId' | 'pieceCount'>

function rowShares(log: PrintLog, templateCount: number): Share[] {
  return log.rowIds.map((rowId, index) => ({
    rowId,
    pieceCount: quantityAt(log, index) * templateCount,
  }))
}

function piecesByRow(shares: readonly Share[], submittedPieces: number): Map<string, number> {
  const pieces = new Map<string, number>()
  let left = wholeCount(submittedPieces)
  for (const { rowId, pieceCount } of shares) {
    if (left === 0) break
    const share = Math.min(left, wholeCount(pieceCount))
    pieces.set(rowId, (pieces.get(rowId) ?? 0) + share)
    left -= share
  }
  return pieces
}

function wholeCount(value: number): number {
  return Number.isFinite(value) ? Math.max(0, Math.floor(value)) : 0
}
