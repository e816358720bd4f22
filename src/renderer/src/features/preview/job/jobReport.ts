import type { PreviewPrintJobResult, PreviewSnapshot } from '@bridge/records'
import { scene } from '@/config/scene'
import type { Template } from '@/core/document/records'
import { now } from '@/core/identifiers'
import { jobTemplateReport } from '@/core/printJobs/jobTemplates'
import { captureJobRows, plannedPiecesOf, type PrintSource } from '@/core/printJobs/printSource'
import type { PrintTerminalResult } from '@/core/printJobs/printStateMachine'
import type { BatchRecord } from '@/core/printLogs/batchSheet'
import { snapshotBatchSheetRows } from '@/core/printLogs/rowSnapshots'

/** What is kept of the snapshot on display, beside its copy in the stores. */
export type SnapshotFacts = Pick<
  PreviewSnapshot,
  'printConfig' | 'purpose' | 'reprintOf' | 'loadId'
>

/** Fixes what is known when a job starts. The answered function adds how it ended. */
export function prepareJobReport(
  source: PrintSource,
  template: Template,
  { printConfig, purpose = 'print', reprintOf = null, loadId }: SnapshotFacts,
): (result: PrintTerminalResult) => PreviewPrintJobResult {
  const jobId = crypto.randomUUID()
  const startedAt = now()
  const rows = captureJobRows(source)
  const { id: templateId, name: templateName } = source.templates?.[0] ?? template
  return ({ status, progress, serial }) => ({
    ...jobTemplateReport(source, rows),
    jobId,
    purpose,
    reprintOf,
    status,
    startedAt,
    finishedAt: now(),
    printerName: source.deviceName,
    templateId,
    templateName,
    labelSize: scene.preview.labelSizeValue(source.label.width, source.label.height),
    rangeMode: printConfig.rangeMode,
    qtyColumnKey: printConfig.qtyColumnKey ?? '',
    barcodeColumnKey: printConfig.barcodeColumnKey ?? '',
    multiplier: source.multiplier,
    submittedPieces: progress.submittedPieces,
    plannedPieces: plannedPiecesOf(rows, source.templates),
    rows,
    serial,
    loadId,
  })
}

/** For the batch print sheet: this window has no print log to take it from. */
export function completedBatchOf(source: PrintSource, report: PreviewPrintJobResult): BatchRecord {
  const rowIds = report.rows.map(({ rowId }) => rowId)
  return {
    rowIds,
    rowQuantities: report.rows.map(({ plannedPieces }) => plannedPieces),
    rowSnapshots: snapshotBatchSheetRows(source.columns, source.rows, rowIds),
    finishedAt: report.finishedAt,
  }
}
