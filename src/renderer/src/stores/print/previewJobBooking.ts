/*
 * Turns the results that the preview window reports into bookings. The handler remembers the jobs
 * it has seen, translates a new result into facts, log context and outcome, and passes these to
 * `bookJob`. The log entry is described from the result rather than from the sheet on screen,
 * which may have changed since the job started.
 */
import type { PreviewPrintJobResult } from '@bridge/records'
import { readJobTemplateReport, type JobTemplateReport } from '@/core/printJobs/jobTemplates'
import type { PrintLogContext } from '@/core/printLogs/printLog'
import { readJobSerial } from '@/core/serial/jobSerial'
import { useAutoClearApplier } from '../autoClear/autoClearApplier'
import { useScanCheck } from '../printFollowUp/scanCheck'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useProjectStore } from '../project/projectStore'
import { useSettingsStore } from '../settings/settingsStore'
import { bookJob, type Booking } from './bookJob'

/** Books the jobs that the preview window reports, each once. */
export function createPreviewJobResultHandler(): (result: PreviewPrintJobResult) => Booking {
  const autoClear = useAutoClearApplier()
  const project = useProjectStore()
  const settings = useSettingsStore()
  // Belongs to one handler: a second handler would not know these ids and would book a repeated
  // report again.
  const handledJobIds = new Set<string>()

  return (result) => {
    const { jobId, startedAt, status, finishedAt, submittedPieces } = result
    if (handledJobIds.has(jobId)) return { logId: null, autoClear: null }
    // Noted before the booking begins, so a report that arrives again meanwhile already gets the
    // empty booking.
    handledJobIds.add(jobId)
    const report = readJobTemplateReport(result)
    const serial = readJobSerial(result.serial)
    // A preview that stayed open may have printed the project before this one.
    const isOtherLoad = result.loadId !== undefined && result.loadId !== project.loadId
    // Generation and column moves are looked up for `startedAt`, since the sheet may have changed
    // between start and report. A result of another load gets no generation; one without a
    // `loadId` is treated as belonging to the current project.
    return bookJob({
      channel: 'preview',
      facts: {
        rows: result.rows,
        qtyColumnKey: result.qtyColumnKey || null,
        multiplier: result.multiplier,
        sheetGeneration: isOtherLoad ? null : autoClear.generationAt(startedAt),
        columnMovesVersion: autoClear.columnMovesVersionAt(startedAt),
        submissionOrder: report?.submissionOrder,
      },
      logContext: settings.keepPrintLogs ? logContextOf(result, report) : null,
      outcome: { status, finishedAt, submittedPieces },
      serial,
      isReprint: result.purpose === 'reprint',
      // A function, because the log id is not known at this point.
      prepareScanCheck: (logId) =>
        useScanCheck().preparePreviewResult(logId, result, serial, report),
    })
  }
}

function logContextOf(
  result: PreviewPrintJobResult,
  report: JobTemplateReport | null,
): PrintLogContext {
  // A null `report` adds nothing when spread. `rowIds` and `rowQuantities` run parallel: the same
  // index means the same row in both, so neither may be filtered or sorted alone.
  return {
    id: result.jobId,
    startedAt: result.startedAt,
    templateId: result.templateId,
    templateName: result.templateName,
    ...report,
    printerName: result.printerName,
    labelSize: result.labelSize,
    rangeMode: result.rangeMode,
    rowIds: result.rows.map(({ rowId }) => rowId),
    rowQuantities: result.rows.map(({ plannedPieces }) => plannedPieces),
    plannedPieces: result.plannedPieces,
    qtyColumnKey: logQtyColumnKey(result),
    barcodeColumnKey: result.barcodeColumnKey,
    reprintOf: result.reprintOf,
  }
}

/** A reprint counts by a column that exists only in the preview window. */
function logQtyColumnKey({ purpose, reprintOf, qtyColumnKey }: PreviewPrintJobResult): string {
  if (purpose !== 'reprint') return qtyColumnKey
  // Takes the key from the log entry of the job that is repeated, and is empty if no such entry is
  // found.
  return usePrintLogStore().logs.find(({ id }) => id === reprintOf)?.qtyColumnKey ?? ''
}
