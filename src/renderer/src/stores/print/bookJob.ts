import { scene } from '@/config/scene'
import type { PrintChannel } from '@/core/autoClear/autoClearResult'
import type { PrintLog } from '@/core/document/records'
import { numbersUsedBy, type PrintJobReport } from '@/core/printJobs/jobReport'
import type { PrintJobRow } from '@/core/printJobs/printSource'
import { repeatsLabels } from '@/core/printLogs/cloudRecord'
import { printedRowIds, printLogOf } from '@/core/printLogs/printLog'
import { readJobTemplateReport } from '@/core/printJobs/jobTemplates'
import { readJobSerial } from '@/core/serial/jobSerial'
import { useAutoClearApplier } from '../autoClear/autoClearApplier'
import { logIfFails } from '../pageLog'
import { useLastPrintBatch } from '../printFollowUp/lastPrintBatch'
import { useScanCheck } from '../printFollowUp/scanCheck'
import { useDoubtfulLabels } from '../printLog/doubtfulLabels'
import { useDueReprints } from '../printLog/dueReprints'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useProjectStore } from '../project/projectStore'
import { useSheetStore } from '../sheet/sheetStore'
import { usePrintedElsewhere } from '../workingCopy/printedElsewhere'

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
  const logsBefore = project.printLogs
  const brought = rowsBroughtSince(report)
  const printed =
    report.submittedPieces > 0
      ? printedRowIds(printLogOf(report)).filter((id) => !brought.has(id))
      : []
  if (report.keepsLog !== false) {
    const logId = writeRecord(report, printed)
    useLastPrintBatch().publish(channel, logId)
    logIfFails('准备扫码核对失败', () => prepareScanCheck(logId))
  } else useDoubtfulLabels().noteUnlogged(report.doubtfulPieces ?? 0)
  noteUse(report, channel)
  useSheetStore().notePrint(printed)
  logIfFails(scene.autoClear.logs.applyFailed, () =>
    useAutoClearApplier().applyRest(printLogOf(report), logsBefore),
  )
  logIfFails('更新待重打的行失败', () => useDueReprints().settle(report))
  return true
}

/** The numbers and quantities of the labels that are out. */
export function noteUse(report: PrintJobReport, channel: PrintChannel): void {
  logIfFails('推进下次起始号失败', () => usePrintLogStore().noteNumbers(numbersUsedBy(report)))
  // It has quantities of its own.
  if (report.purpose === 'reprint') return
  logIfFails(scene.autoClear.logs.applyFailed, () => clearQuantities(report, channel))
}

export function isOfOpenProject({ loadId }: PrintJobReport): boolean {
  return loadId === undefined || loadId === useProjectStore().loadId
}

/** A table that came while the job ran is as new to it as one that came later. */
function rowsBroughtSince({ startedAt }: PrintJobReport): ReadonlySet<string> {
  const { rowsKnownAgain, lastTableAt } = useSheetStore()
  return lastTableAt > Date.parse(startedAt) ? rowsKnownAgain : new Set()
}

function writeRecord(report: PrintJobReport, printed: readonly string[]): string {
  const { followColumnKey } = useAutoClearApplier()
  const { barcodeColumnKey, columnMovesVersion } = report
  const log = printLogOf({
    ...report,
    // Columns that came or went while it printed have moved this one too.
    barcodeColumnKey: followColumnKey(barcodeColumnKey, columnMovesVersion) ?? '',
  })
  usePrintLogStore().append(usePrintedElsewhere().withOutBefore(withRowsOrderedAnew(log, printed)))
  return log.id
}

/** What the sheet knows of its rows ends with their print. */
function withRowsOrderedAnew(log: PrintLog, printed: readonly string[]): PrintLog {
  if (repeatsLabels(log)) return log
  const { rowsKnownAgain } = useSheetStore()
  const known = new Set(printed.filter((id) => rowsKnownAgain.has(id)))
  const rowsOrderedAnew = log.rowIds.flatMap((id, place) => (known.has(id) ? place : []))
  return rowsOrderedAnew.length > 0 ? { ...log, rowsOrderedAnew } : log
}

function scanReported(logId: string, report: PrintJobReport): boolean {
  const templates = readJobTemplateReport(report)
  return useScanCheck().preparePreviewResult(logId, report, readJobSerial(report.serial), templates)
}

function clearQuantities(report: PrintJobReport, channel: PrintChannel): void {
  const brought = rowsBroughtSince(report)
  // The next order may ask for just as many: its user is asked before these are printed again.
  const ownQuantity = ({ rowId, qtyCellAtStart }: PrintJobRow) =>
    brought.has(rowId) ? '' : qtyCellAtStart
  const job = {
    rows: report.rows.map((row) => ({ ...row, qtyCellAtStart: ownQuantity(row) })),
    qtyColumnKey: report.qtyColumnKey || null,
    multiplier: report.multiplier,
    columnMovesVersion: report.columnMovesVersion,
    submissionOrder: readJobTemplateReport(report)?.submissionOrder,
  }
  useAutoClearApplier().apply(job, report, channel)
}
