import { scene } from '@/config/scene'
import type { PrintChannel } from '@/core/autoClear/autoClearResult'
import { LOST_COLUMN_KEY } from '@/core/document/columnKeys'
import type { PrintLog } from '@/core/document/records'
import type { PrintJobReport } from '@/core/printJobs/jobReport'
import { readJobTemplateReport } from '@/core/printJobs/jobTemplates'
import { plannedPiecesOf } from '@/core/printJobs/printSource'
import { printLogOf } from '@/core/printLogs/printLog'
import { unsentLabels } from '@/core/printLogs/unsentLabels'
import { printedRowIds, skusIn } from '@/core/productData/linkedColumns'
import { readJobSerial } from '@/core/serial/jobSerial'
import { quantitiesOf } from '@/core/serial/logSerial'
import { useAutoClearApplier } from '../autoClear/autoClearApplier'
import { logIfFails } from '../pageLog'
import { useLastPrintBatch } from '../printFollowUp/lastPrintBatch'
import { useScanCheck } from '../printFollowUp/scanCheck'
import { useDoubtfulLabels } from '../printLog/doubtfulLabels'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useProjectStore } from '../project/projectStore'
import { useSheetStore } from '../sheet/sheetStore'

/**
 * Enters a finished job into the project that it was printed from, once, and into no other. False:
 * it was not entered now. The journal keeps a job whose project is not open.
 */
export function bookJob(
  report: PrintJobReport,
  channel: PrintChannel,
  prepareScanCheck: (logId: string) => void = (logId) => void scanReported(logId, report),
): boolean {
  const project = useProjectStore()
  if (!isOfOpenProject(report) || !project.noteBookedJob(report.jobId)) return false
  useDoubtfulLabels().markRead()
  if (report.keepsLog !== false) {
    const logId = writeRecord(report)
    useLastPrintBatch().publish(channel, logId)
    logIfFails('准备扫码核对失败', () => prepareScanCheck(logId))
  } else useDoubtfulLabels().noteUnlogged(report.doubtfulPieces ?? 0)
  if (report.isUpdate) settleProducts(printLogOf(report))
  noteUse(report, channel)
  return true
}

/** The numbers and quantities of the labels that are out. */
export function noteUse(report: PrintJobReport, channel: PrintChannel): void {
  logIfFails('推进下次起始号失败', () => usePrintLogStore().advanceSerialStart(printLogOf(report)))
  const clear = report.purpose === 'print' ? clearQuantities : clearFinishedRows
  logIfFails(scene.autoClear.logs.applyFailed, () => clear(report, channel))
}

export function isOfOpenProject({ loadId }: PrintJobReport): boolean {
  return loadId === undefined || loadId === useProjectStore().loadId
}

function writeRecord(report: PrintJobReport): string {
  const { followColumnKey } = useAutoClearApplier()
  const { barcodeColumnKey, qtyColumnKey, columnMovesVersion } = report
  const log = printLogOf({
    ...report,
    // Columns that came or went while it printed have moved these too.
    barcodeColumnKey: followColumnKey(barcodeColumnKey, columnMovesVersion) ?? '',
    qtyColumnKey: followColumnKey(qtyColumnKey, columnMovesVersion) ?? LOST_COLUMN_KEY,
  })
  usePrintLogStore().append(log)
  return log.id
}

/** Products that had changed behind their labels are due no longer. */
function settleProducts(log: PrintLog): void {
  const { productLink: link, setProductLink } = useProjectStore()
  if (!link) return
  const { columns, rows: sheetRows } = useSheetStore()
  const [printed, unsent] = [printedRowIds([log]), unsentLabels(log, [log])]
  const rows = sheetRows.filter(({ id }) => printed.has(id) && unsent(id) === 0)
  const settled = skusIn({ columns, rows }, link.columnKeys)
  setProductLink({ ...link, reprintSkus: link.reprintSkus.filter((sku) => !settled.has(sku)) })
}

function scanReported(logId: string, report: PrintJobReport): boolean {
  const templates = readJobTemplateReport(report)
  return useScanCheck().preparePreviewResult(logId, report, readJobSerial(report.serial), templates)
}

function clearQuantities(report: PrintJobReport, channel: PrintChannel): void {
  const job = {
    rows: report.rows,
    qtyColumnKey: report.qtyColumnKey || null,
    multiplier: report.multiplier,
    columnMovesVersion: report.columnMovesVersion,
    submissionOrder: readJobTemplateReport(report)?.submissionOrder,
  }
  useAutoClearApplier().apply(job, report, channel)
}

/**
 * A reprint has quantities of its own. But where a start has led to the rest of a job, the sheet still
 * asks for the rows that are complete with it.
 */
function clearFinishedRows(report: PrintJobReport, channel: PrintChannel): void {
  const { logs } = usePrintLogStore()
  const log = logs.find(({ id }) => id === report.reprintOf)
  if (!report.isRest || !log) return
  const { rows: sheetRows, qtyColumnIndex, printConfig } = useSheetStore()
  const { qtyColumnKey, multiplier } = printConfig
  const cells = new Map(sheetRows.map((row) => [row.id, row.cells[qtyColumnIndex ?? -1]]))
  const quantities = quantitiesOf(log)
  const unsent = unsentLabels(log, logs)
  const rows = report.rows
    .filter(({ rowId }) => unsent(rowId) === 0)
    .map(({ rowId }) => ({
      rowId,
      qtyCellAtStart: cells.get(rowId) ?? '',
      plannedPieces: quantities.get(rowId) ?? 0,
    }))
  const end = { status: report.status, submittedPieces: plannedPiecesOf(rows) }
  useAutoClearApplier().apply({ rows, qtyColumnKey, multiplier }, end, channel)
}
