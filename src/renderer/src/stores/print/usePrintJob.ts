import { computed, shallowRef } from 'vue'
import { blockingReasonsOf } from '@/core/printJobs/precheck'
import {
  paperChangeAfter,
  planJob,
  type PaperChange,
  type PlannedJob,
} from '@/core/printJobs/planJob'
import type { PrintSource } from '@/core/printJobs/printSource'
import { createPrintStateMachine, type PrintJobOptions } from '@/core/printJobs/printStateMachine'
import { isBarcodeEncoderLoaded, loadBarcodeEncoder } from '@/core/rendering/barcodes/symbolEncoder'
import type { PrecheckIssue } from '@/utils/errorMessages'
import { createBatchSender, type BatchSender } from './batchSender'

export interface PrintStartResult {
  readonly started: boolean
  /** For the user. Empty also when another job is still open. */
  readonly blockingReasons: readonly string[]
  readonly warnings: readonly PrecheckIssue[]
}

/** Runs one job at a time, batch after batch. What follows a job is its owner's matter. */
export function usePrintJob(options: PrintJobOptions = {}) {
  const machine = createPrintStateMachine(options)
  const progress = shallowRef(machine.getProgress())
  const paperChange = shallowRef<PaperChange | null>(null)
  let current: { readonly job: PlannedJob; readonly sendBatch: BatchSender } | null = null
  let isSubmitting = false

  /**
   * Once the encoder is there, the first batch is on its way before this yields. It settles only
   * when the job pauses or ends, so the end may be reported before the answer comes.
   */
  async function start(source: PrintSource): Promise<PrintStartResult> {
    if (!isBarcodeEncoderLoaded()) await loadBarcodeEncoder()
    const planning = planJob(source, new Date())
    if (!planning.ok) return { started: false, blockingReasons: [planning.reason], warnings: [] }
    const { job } = planning
    const { warnings } = job.precheck
    if (!refreshed(machine.start(job.plan, job.precheck).started)) {
      return { started: false, blockingReasons: blockingReasonsOf(job.precheck), warnings }
    }
    current = { job, sendBatch: createBatchSender(job, machine.markBatchInFlight) }
    paperChange.value = null
    await submitPendingBatches()
    return { started: true, blockingReasons: [], warnings }
  }

  async function submitPendingBatches(): Promise<void> {
    if (isSubmitting || !current) return
    const { job, sendBatch } = current
    isSubmitting = true
    try {
      while (progress.value.state === 'printing') {
        const batchIndex = progress.value.nextBatchIndex
        const { success, failureReason } = await sendBatch(batchIndex)
        if (success) machine.recordBatchSubmitted(batchIndex)
        else machine.recordBatchFailure(batchIndex, failureReason)
        holdForPaperChange(paperChangeAfter(job, batchIndex))
        progress.value = machine.getProgress()
      }
    } finally {
      isSubmitting = false
    }
  }

  function holdForPaperChange(change: PaperChange | null): void {
    if (!change) return
    machine.pause()
    if (machine.getProgress().state === 'paused') paperChange.value = change
  }

  function resume(): void {
    if (!refreshed(machine.resume())) return
    paperChange.value = null
    void submitPendingBatches()
  }

  function stop(): boolean {
    if (!refreshed(machine.stop())) return false
    paperChange.value = null
    return true
  }

  /** Refused under a batch in flight: its outcome still belongs to this job. */
  function close(): boolean {
    if (isSubmitting || !refreshed(machine.close())) return false
    current = null
    paperChange.value = null
    return true
  }

  function refreshed(answer: boolean): boolean {
    progress.value = machine.getProgress()
    return answer
  }

  return {
    progress: computed(() => progress.value),
    paperChange: computed(() => paperChange.value),
    start,
    /** Takes effect after the batch in flight. */
    pause: () => refreshed(machine.pause()),
    resume,
    stop,
    close,
  }
}
