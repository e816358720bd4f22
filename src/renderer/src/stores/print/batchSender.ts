import type { PrintBatchFacts, PrintResult } from '@bridge/records'
import { batchDocument, type BatchDocument } from '@/core/printJobs/batchDocument'
import { currentBatchLabels } from '@/core/printJobs/batchLabels'
import type { PlannedJob } from '@/core/printJobs/planJob'
import { BarcodeCache } from '@/core/rendering/barcodes/barcodeCache'
import { UnprintableRowError } from '@/core/rendering/renderRow'
import type { LabelBitmap } from '@/core/rendering/types'
import { errorLogDetail, printBatchSubmissionFailed, unexpectedError } from '@/utils/errorMessages'
import { writeLog } from '../pageLog'

/** Never rejects: every failure comes back as a sentence for the user. */
export type BatchSender = (batchIndex: number) => Promise<PrintResult>

/** Draws the batches of one job and hands them to the main process. */
export function createBatchSender(
  job: PlannedJob,
  jobId: string,
  onRequest: () => void,
): BatchSender {
  const { deviceName: printerName, settings } = job.source
  const barcodeCache = new BarcodeCache<LabelBitmap>()

  async function send(batchIndex: number): Promise<PrintResult> {
    const began = performance.now()
    const labels = currentBatchLabels(job, batchIndex, barcodeCache)
    const rendered = performance.now()
    const run = job.batchRuns[batchIndex]
    const pieces = job.pagination.batches[batchIndex]?.endIndexExclusive
    if (!run || pieces === undefined) throw new Error('Missing paper run')
    onRequest()
    const facts = { progress: { jobId, pieces }, settings }
    const answer = await submitBatch(batchDocument(labels, run, job.source), printerName, facts)
    writeLog('info', '打印批次提交耗时', {
      batchIndex,
      method: settings.output,
      renderMs: Math.round(rendered - began),
      submitMs: Math.round(performance.now() - rendered),
    })
    if (answer.success) return answer
    const detail = answer.failureReason
    writeLog('error', '系统未接受打印批次', { printerName, batchIndex, detail })
    return { success: false, failureReason: detail || printBatchSubmissionFailed(printerName) }
  }

  return (batchIndex) =>
    send(batchIndex).catch((error: unknown) => {
      const detail = errorLogDetail(error)
      writeLog('error', '打印批次提交失败', { printerName, batchIndex, detail })
      const failureReason = error instanceof UnprintableRowError ? error.message : unexpectedError
      return { success: false, failureReason }
    })
}

function submitBatch(
  { html, pageSize, copies }: BatchDocument,
  printerName: string,
  facts: PrintBatchFacts,
) {
  const isTestPage = false
  return copies
    ? api.print.printRaster(html, printerName, pageSize, copies, isTestPage, facts)
    : api.print.printSilent(html, printerName, pageSize, isTestPage, facts)
}
