/*
 * Translates a local print log into the record that the print service takes, and counts the pieces
 * of an order by the same rule. That rule separates a reprint that repeats labels from one that
 * sends what a stopped job had left: the latter is reported as an ordinary print. The context
 * decides whether the record names a task or a distribution.
 */
import type { PrintRecordInput } from '@contract/index'
import { cutText } from '../cutText'
import type { PrintLog } from '../document/records'
import { isScanCheckLogResult, type ScanCheckLogResult } from '../rendering/scanCheckLog'
import { quantityAt } from '../serial/logSerial'
import { loggedLabels, loggedTemplateIds, newPiecesOf } from './loggedLabels'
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

export function buildPrintRecord(log: PrintLog, context: CloudPrintContext): PrintRecordInput {
  // A job that goes on with a stopped one loses its link here: it is sent with a null reprintOf
  // and isReprint false.
  const reprintOf = repeatsLabels(log) ? log.reprintOf : null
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
    isReprint: reprintOf !== null,
    reprintOf,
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

/** What the office counts as printed of an order. */
export function piecesOfOrder(logs: readonly PrintLog[]): number {
  // A stopped job of 10 pieces and the job that sends the other 14 make 24; a reprint that repeats
  // 5 of them adds nothing.
  return logs.reduce((sum, log) => sum + (repeatsLabels(log) ? 0 : log.submittedPieces), 0)
}

/** To the office, whoever sends what a stopped job has left goes on with the order. */
function repeatsLabels(log: PrintLog): boolean {
  // One group of labels whose new pieces differ from its planned ones is enough, and then none of
  // the log's pieces count for the order.
  if (log.reprintOf === null) return false
  return loggedLabels(log, loggedTemplateIds(log)).some(
    (labels) => newPiecesOf(log, labels) !== labels.planned,
  )
}

/**
 * Takes over just these four fields, whatever else the logged result carries, and copies each
 * failure so that the record shares no failure object with the log.
 */
export function copyScanCheck(result: ScanCheckLogResult): ScanCheckLogResult {
  const { checkedPieces, passedPieces, failures, lastCheckedAt } = result
  const copies = failures.map((failure) => ({ ...failure }))
  return { checkedPieces, passedPieces, failures: copies, lastCheckedAt }
}

function recordRows(log: PrintLog): PrintRecordRow[] {
  const rows = log.rowIds.map((rowId, index) => ({ rowId, planned: quantityAt(log, index) }))
  // Without a submission order just the total is known, so it is spread over the rows.
  if (!log.submissionOrder) return distributePrintRecordRows(rows, log.submittedPieces)
  const submitted = submittedPiecesByRow(log)
  // A row's quantity counts for each template: 3 pieces with a template count of 2 are 6 planned.
  // A row of which nothing was submitted gets 0.
  return rows.map(({ rowId, planned }) => ({
    rowId,
    planned: planned * templateCountOf(log),
    submitted: submitted.get(rowId) ?? 0,
  }))
}
