import { scene } from '@/config/scene'
import type { PrintChannel } from '@/core/autoClear/autoClearResult'
import type { PrintJobReport } from '@/core/printJobs/jobReport'
import { printLogOf } from '@/core/printLogs/printLog'
import { readJobTemplateReport } from '@/core/printJobs/jobTemplates'
import { readJobSerial } from '@/core/serial/jobSerial'
import { useAutoClearApplier } from '../autoClear/autoClearApplier'
import { logIfFails } from '../pageLog'
import { useLastPrintBatch } from '../printFollowUp/lastPrintBatch'
import { useScanCheck } from '../printFollowUp/scanCheck'
import { useDoubtfulLabels } from '../printLog/doubtfulLabels'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useProjectStore } from '../project/projectStore'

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
  noteUse(report, channel)
  return true
}

/** The numbers and quantities of the labels that are out. */
export function noteUse(report: PrintJobReport, channel: PrintChannel): void {
  logIfFails('推进下次起始号失败', () => usePrintLogStore().advanceSerialStart(printLogOf(report)))
  // It has quantities of its own.
  if (report.purpose === 'reprint') return
  logIfFails(scene.autoClear.logs.applyFailed, () => clearQuantities(report, channel))
}

export function isOfOpenProject({ loadId }: PrintJobReport): boolean {
  return loadId === undefined || loadId === useProjectStore().loadId
}

function writeRecord(report: PrintJobReport): string {
  const { followColumnKey } = useAutoClearApplier()
  const { barcodeColumnKey, columnMovesVersion } = report
  const log = printLogOf({
    ...report,
    // Columns that came or went while it printed have moved this one too.
    barcodeColumnKey: followColumnKey(barcodeColumnKey, columnMovesVersion) ?? '',
  })
  usePrintLogStore().append(log)
  return log.id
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
