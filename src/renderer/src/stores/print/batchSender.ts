import type { PrintBatchFacts, PrintResult } from '@bridge/records'
import { batchDocument, type BatchDocument } from '@/core/printJobs/batchDocument'
import { currentBatchLabels } from '@/core/printJobs/batchLabels'
import type { PlannedJob } from '@/core/printJobs/planJob'
import { BarcodeCache } from '@/core/rendering/barcodes/barcodeCache'
import { UnprintableRowError } from '@/core/rendering/renderRow'
import type { LabelBitmap } from '@/core/rendering/types'
import { printBatchSubmissionFailed, unexpectedError } from '@/utils/errorMessages'
import { writeLog } from '../pageLog'

interface SentBatch {
  readonly answer: PrintResult
  /** The pieces of a batch that failed. */
  readonly doubtfulPieces: number
}

/** Never rejects: every failure comes back as a sentence for the user. */
export type BatchSender = (batchIndex: number) => Promise<SentBatch>

/** Draws the batches of one job and hands them to the main process. */
export function createBatchSender(
  job: PlannedJob,
  jobId: string,
  onRequest: () => void,
): BatchSender {
  const { deviceName: printerName, settings } = job.source
  const barcodeCache = new BarcodeCache<LabelBitmap>()

  async function send(batchIndex: number): Promise<SentBatch> {
    const began = performance.now()
    const labels = currentBatchLabels(job, batchIndex, barcodeCache)
    const rendered = performance.now()
    const run = job.batchRuns[batchIndex]
    const pieces = job.pagination.batches[batchIndex]?.endIndexExclusive
    if (!run || pieces === undefined) throw new Error('Missing paper run')
    onRequest()
    const facts = { progress: { jobId, pieces }, settings }
    const drawn = labels.map(({ html }) => html)
    const answer = await submitBatch(batchDocument(drawn, run, job.source), printerName, facts)
    writeLog('info', '打印批次提交耗时', {
      batchIndex,
      method: settings.output,
      renderMs: Math.round(rendered - began),
      submitMs: Math.round(performance.now() - rendered),
    })
    if (answer.success) return { answer, doubtfulPieces: 0 }
    const { failureReason: detail, mayBeOut = 0, isForbidden } = answer
    writeLog('error', '系统未接受打印批次', { printerName, batchIndex, detail })
    const pages = mayBeOut === 'all' ? Infinity : mayBeOut
    const doubtfulPieces = Math.min(labels.length, pages * (run.page?.perPage ?? 1))
    const failureReason = detail || printBatchSubmissionFailed(printerName)
    return { answer: { success: false, failureReason, isForbidden }, doubtfulPieces }
  }

  return (batchIndex) =>
    send(batchIndex).catch((error: unknown) => {
      writeLog('error', '打印批次提交失败', { printerName, batchIndex, error })
      return failed(error instanceof UnprintableRowError ? error.message : unexpectedError)
    })
}

function failed(failureReason: string): SentBatch {
  return { answer: { success: false, failureReason }, doubtfulPieces: 0 }
}

function submitBatch(
  { html, pageSize, copies }: BatchDocument,
  printerName: string,
  facts: PrintBatchFacts,
) {
  return copies
    ? api.print.printRaster(html, printerName, pageSize, copies, facts)
    : api.print.printSilent(html, printerName, pageSize, facts)
}
