import type { PrintRecordInput } from '@contract/index'
import { cutText } from '../cutText'
import type { PrintLog } from '../document/records'
import { isScanCheckLogResult, type ScanCheckLogResult } from '../rendering/scanCheckLog'
import { quantityAt } from '../serial/logSerial'
import { loggedLabels, newPiecesOf } from './loggedLabels'
import {
  distributePrintRecordRows,
  submittedPiecesByRow,
  templateCountOf,
  type PrintRecordRow,
} from './submittedPieces'

/** The cloud content that the open project is a working copy of. */
export type CloudPrintContext = {
  readonly templateVersionId: string
  readonly datasetVersionId: string
  readonly clientAppVersion: string
} & (
  | { readonly kind: 'task'; readonly taskId: string; readonly taskRevision: number }
  | { readonly kind: 'distribution'; readonly distributionId: string; readonly revision: number }
)

/** The service refuses a record with a longer one, and the print would never be reported. */
const MAX_PRINTER_NAME_LENGTH = 120

/**
 * A reprint that sends what had not been sent is none to the office: it counts every label but the
 * repeated ones. Where a job has both, those have a record of their own.
 */
export function buildPrintRecords(log: PrintLog, context: CloudPrintContext): PrintRecordInput[] {
  const record = buildPrintRecord(log, context)
  if (!record.isReprint) return [record]
  const added = addedRows(log)
  if (piecesOf(added, 'planned') === 0) return [record]
  const addition = { ...withRows(record, added), isReprint: false, reprintOf: null }
  const repeated = record.rows.map(({ rowId, planned, submitted }, index) => ({
    rowId,
    planned: planned - (added[index]?.planned ?? 0),
    submitted: submitted - (added[index]?.submitted ?? 0),
  }))
  if (piecesOf(repeated, 'planned') === 0) return [addition]
  return [addition, { ...withRows(record, repeated), id: secondId(log.id), scanCheck: null }]
}

/** Also a job that was begun anew from its first label. */
export function repeatsLabels({ reprintOf, newPieces }: PrintLog): boolean {
  return reprintOf !== null || newPieces !== undefined
}

/** Where labels are repeated, the others. Older records do not tell, and have none. */
export function addedRows(log: PrintLog): PrintRecordRow[] {
  const rows = log.rowIds.map((rowId) => ({ rowId, planned: 0, submitted: 0 }))
  const templateIds = log.templates?.map(({ id }) => id) ?? [log.templateId]
  for (const labels of loggedLabels(log, templateIds)) {
    const row = rows[labels.rowIndex]
    const planned = newPiecesOf(log, labels) ?? 0
    if (!row) continue
    row.planned += planned
    // The repeated ones left first.
    row.submitted += Math.max(0, labels.sent - (labels.planned - planned))
  }
  return rows
}

function withRows<Counted extends PrintRecordInput>(record: Counted, rows: PrintRecordRow[]) {
  const plannedPieces = piecesOf(rows, 'planned')
  const submittedPieces = piecesOf(rows, 'submitted')
  return { ...record, rows, plannedPieces, submittedPieces }
}

function piecesOf(rows: readonly PrintRecordRow[], which: 'planned' | 'submitted'): number {
  return rows.reduce((sum, row) => sum + row[which], 0)
}

/** The same each time: the service knows by it what it has counted. */
function secondId(id: string): string {
  const last = Number.parseInt(id.slice(-1), 16)
  return id.slice(0, -1) + (15 - last).toString(16)
}

function buildPrintRecord(log: PrintLog, context: CloudPrintContext): PrintRecordInput {
  const common = {
    id: log.id,
    templateVersionId: context.templateVersionId,
    datasetVersionId: context.datasetVersionId,
    status: log.status,
    startedAt: log.startedAt,
    finishedAt: log.finishedAt,
    plannedPieces: log.plannedPieces,
    submittedPieces: log.submittedPieces,
    rows: recordRows(log),
    isReprint: repeatsLabels(log),
    reprintOf: log.reprintOf,
    printerName: cutText(log.printerName, MAX_PRINTER_NAME_LENGTH),
    clientAppVersion: context.clientAppVersion,
    scanCheck: isScanCheckLogResult(log.scanCheck) ? copyScanCheck(log.scanCheck) : null,
  }
  if (context.kind === 'task') {
    return { ...common, taskId: context.taskId, taskRevision: context.taskRevision }
  }
  const { kind, distributionId, revision } = context
  return { ...common, source: { kind, distributionId, revision } }
}

export function copyScanCheck(result: ScanCheckLogResult): ScanCheckLogResult {
  const { checkedPieces, passedPieces, failures, lastCheckedAt } = result
  const copies = failures.map((failure) => ({ ...failure }))
  return { checkedPieces, passedPieces, failures: copies, lastCheckedAt }
}

function recordRows(log: PrintLog): PrintRecordRow[] {
  const rows = log.rowIds.map((rowId, index) => ({ rowId, planned: quantityAt(log, index) }))
  if (!log.submissionOrder) return distributePrintRecordRows(rows, log.submittedPieces)
  const submitted = submittedPiecesByRow(log)
  return rows.map(({ rowId, planned }) => ({
    rowId,
    planned: planned * templateCountOf(log),
    submitted: submitted.get(rowId) ?? 0,
  }))
}
