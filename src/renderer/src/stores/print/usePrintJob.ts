import { computed, ref, shallowRef } from 'vue'
import type { PrintJobReport } from '@bridge/records'
import { statusMessageTexts } from '@/config/statusMessageTexts'
import { now } from '@/core/identifiers'
import { blockingReasonsOf } from '@/core/printJobs/precheck'
import {
  paperChangeAfter,
  planJob,
  type PaperChange,
  type PlannedJob,
} from '@/core/printJobs/planJob'
import type { PrintSource } from '@/core/printJobs/printSource'
import {
  createPrintStateMachine,
  type PrintTerminalResult,
} from '@/core/printJobs/printStateMachine'
import { areLabelToolsLoaded, loadLabelTools } from '@/core/rendering/labelTools'
import type { PrecheckIssue } from '@/utils/errorMessages'
import { writeLog } from '../pageLog'
import { createBatchSender, type BatchSender } from './batchSender'

interface PrintStartResult {
  readonly started: boolean
  /** For the user. Empty also when another job is still open, or when the user is asked first. */
  readonly blockingReasons: readonly string[]
  readonly isHeldBack?: boolean
  readonly warnings: readonly PrecheckIssue[]
}

/** What a job that could start asks its owner before its first label. */
interface StartChecks {
  /** Whether the user has to read something first. */
  readonly isHeldBack: () => Promise<boolean>
  /** Whether the source no longer is what the user has started. */
  readonly isOvertaken: () => boolean
}

interface RunningJob {
  readonly job: PlannedJob
  readonly report: PrintJobReport
  readonly sendBatch: BatchSender
}

const ignore = () => {}

/**
 * Runs one job at a time, batch after batch, under the eyes of the main process: it lets only one
 * job of the program in, and keeps on the disk what has left. What follows a job is its owner's
 * matter; `onTerminal` hears the end of every started job, once.
 */
export function usePrintJob(onTerminal: (report: PrintJobReport) => void) {
  const machine = createPrintStateMachine({ onTerminal: end })
  const progress = shallowRef(machine.getProgress())
  const paperChange = shallowRef<PaperChange | null>(null)
  const isRecorded = ref(true)
  let current: RunningJob | null = null
  let isSubmitting = false
  let recorded = Promise.resolve()
  let tellRecorded = ignore

  /**
   * Settles when the job pauses or ends, or was not let in, so the end may be reported before the
   * answer comes.
   */
  async function start(
    source: PrintSource,
    opening: PrintJobReport,
    { isHeldBack, isOvertaken }: StartChecks,
  ): Promise<PrintStartResult> {
    if (!areLabelToolsLoaded()) await loadLabelTools()
    const planning = planJob(source, new Date())
    if (!planning.ok) return { started: false, blockingReasons: [planning.reason], warnings: [] }
    const { job } = planning
    const { canProceed, warnings } = job.precheck
    if (canProceed && (await isHeldBack())) {
      return { started: false, blockingReasons: [], isHeldBack: true, warnings }
    }
    if (!refreshed(machine.start(job.plan, job.precheck).started)) {
      return { started: false, blockingReasons: blockingReasonsOf(job.precheck), warnings }
    }
    paperChange.value = null
    isRecorded.value = true
    const refusal = await askForAdmission(job, opening, isOvertaken)
    if (refusal) {
      return { started: false, blockingReasons: [statusMessageTexts[refusal]], warnings }
    }
    await submitPendingBatches()
    return { started: true, blockingReasons: [], warnings }
  }

  /** Null when the job is let in. */
  async function askForAdmission(
    job: PlannedJob,
    opening: PrintJobReport,
    isOvertaken: () => boolean,
  ) {
    let isAdmitted = false
    isSubmitting = true
    // A stop has to wait here too: a job that is refused must leave no record.
    machine.markBatchInFlight()
    try {
      const answer = await api.print.beginJob({ ...opening, serial: job.serial })
      if (!answer.admitted) return answer.refusal
      if (isOvertaken()) {
        await api.print.withdrawJob(opening.jobId)
        return 'overtaken'
      }
      isAdmitted = true
      recorded = new Promise((resolve) => (tellRecorded = resolve))
      take(job, opening)
      machine.settle()
      return null
    } finally {
      isSubmitting = false
      if (!isAdmitted) machine.withdraw()
      progress.value = machine.getProgress()
    }
  }

  function take(job: PlannedJob, opening: PrintJobReport): void {
    const report = { ...opening, serial: job.serial }
    const sendBatch = createBatchSender(job, opening.jobId, machine.markBatchInFlight)
    current = { job, report, sendBatch }
  }

  async function submitPendingBatches(): Promise<void> {
    if (isSubmitting || !current) return
    const { job, sendBatch } = current
    isSubmitting = true
    try {
      while (progress.value.state === 'printing') {
        const batchIndex = progress.value.nextBatchIndex
        const { answer, doubtfulPieces } = await sendBatch(batchIndex)
        isRecorded.value = answer.isRecorded !== false
        if (answer.success) machine.recordBatchSubmitted(batchIndex)
        else machine.recordBatchFailure(batchIndex, answer.failureReason, doubtfulPieces, answer)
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

  function end({ status, progress: { submittedPieces, doubtfulPieces } }: PrintTerminalResult) {
    if (!current) return
    const outcome = { status, finishedAt: now(), submittedPieces, doubtfulPieces }
    const report = { ...current.report, ...outcome }
    try {
      onTerminal(report)
    } catch (error) {
      writeLog('error', '打印作业记账失败', error)
    }
    // After its own window has booked it: the next job is let in as soon as this is known.
    api.print
      .endJob(report.jobId, outcome)
      .then((answer) => {
        if (current?.report.jobId === report.jobId) isRecorded.value = answer
      })
      .catch((error: unknown) => {
        writeLog('error', '打印作业结束未能登记', { jobId: report.jobId, error })
      })
      .finally(tellRecorded)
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
    /** False while its labels would be due again after a power cut. */
    isRecorded: computed(() => isRecorded.value),
    start,
    /** Takes effect after the batch in flight. */
    pause: () => refreshed(machine.pause()),
    resume,
    stop,
    close,
    /** Settles when the main process knows how the last job ended. */
    recorded: () => recorded,
  }
}
