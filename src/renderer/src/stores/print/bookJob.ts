import { scene } from '@/config/scene'
import type { AutoClearResult, PrintChannel } from '@/core/autoClear/autoClearResult'
import { baseSubmittedPieces } from '@/core/printJobs/jobTemplates'
import type { PrintLogContext, PrintLogOutcome } from '@/core/printLogs/printLog'
import type { JobSerial } from '@/core/serial/jobSerial'
import { errorLogDetail } from '@/utils/errorMessages'
import { useAutoClearApplier, type AutoClearJob } from '../autoClear/autoClearApplier'
import { writeLog } from '../pageLog'
import { useLastPrintBatch } from '../printFollowUp/lastPrintBatch'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useProjectStore } from '../project/projectStore'
import { useSheetStore } from '../sheet/sheetStore'

export interface FinishedJob {
  readonly channel: PrintChannel
  readonly facts: AutoClearJob
  /** Null while the user keeps no records. */
  readonly logContext: PrintLogContext | null
  readonly outcome: PrintLogOutcome
  readonly serial: JobSerial | null
  /** A reprint uses up neither serial numbers nor quantities. */
  readonly isReprint: boolean
  /** Called once the record is written. */
  readonly prepareScanCheck: (logId: string) => void
}

export interface Booking {
  readonly logId: string | null
  readonly autoClear: AutoClearResult | null
}

/** Enters a finished job into the project that it was printed from, and into no other. */
export function bookJob(job: FinishedJob): Booking {
  const isSameProject = job.facts.sheetGeneration === useSheetStore().sheetGeneration
  if (!isSameProject) reportNotBooked(job)
  const logId = isSameProject ? writeRecord(job) : null
  if (job.isReprint) return { logId, autoClear: null }
  if (isSameProject) advanceSerial(job)
  return { logId, autoClear: clearQuantities(job) }
}

function reportNotBooked({ channel, outcome: { status, submittedPieces } }: FinishedJob): void {
  writeLog('warn', '打印结束时工程已更换，本次作业未记账', { channel, status, submittedPieces })
  useProjectStore().showTransientNotice(scene.controlBar.directPrint.notBooked(submittedPieces))
}

function writeRecord(job: FinishedJob): string | null {
  const { logContext, serial, facts } = job
  if (!logContext) return null
  // Columns that came or went while it printed have moved this one too.
  const barcodeColumnKey =
    useAutoClearApplier().followColumnKey(logContext.barcodeColumnKey, facts.columnMovesVersion) ??
    ''
  const context = { ...logContext, barcodeColumnKey, serial }
  const { id } = usePrintLogStore().record(context, job.outcome)
  useLastPrintBatch().publish(job.channel, id)
  attempt('准备扫码核对失败', () => job.prepareScanCheck(id))
  return id
}

function advanceSerial({ facts, serial, outcome: { submittedPieces } }: FinishedJob): void {
  const { rows, submissionOrder: order } = facts
  const usedPieces = order ? baseSubmittedPieces(order, submittedPieces) : submittedPieces
  const plannedPerRow = rows.map(({ plannedPieces }) => plannedPieces)
  attempt('推进下次起始号失败', () =>
    usePrintLogStore().advanceSerialStart(serial, plannedPerRow, usedPieces),
  )
}

function clearQuantities({ facts, outcome, channel }: FinishedJob): AutoClearResult | null {
  const { applyFailed } = scene.autoClear.logs
  return attempt(applyFailed, () => useAutoClearApplier().apply(facts, outcome, channel))
}

/** The labels are out: a step that fails must not keep the later ones from being booked. */
function attempt<Answer>(logMessage: string, step: () => Answer): Answer | null {
  try {
    return step()
  } catch (error) {
    writeLog('error', logMessage, errorLogDetail(error))
    return null
  }
}
