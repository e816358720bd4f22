import type { PrecheckIssue } from '@/utils/errorMessages'
import { isPositiveCount } from '../printLogs/multiTemplatePlan'
import type { PrecheckResult } from './precheck'

export interface PrintPlan {
  readonly totalPieces: number
  readonly batches: readonly { readonly pieceCount: number }[]
  readonly remarks?: readonly string[]
}

/** A failed job is "stopped" with a reason. */
export type PrintJobState = 'idle' | 'printing' | 'paused' | 'stopped' | 'completed'

export interface PrintJobProgress {
  readonly state: PrintJobState
  /** It is held with a batch on its way: nobody knows yet how many labels have left. */
  readonly isSettling: boolean
  readonly submittedPieces: number
  /** The pieces of the batch that failed: they may come out all the same. */
  readonly doubtfulPieces: number
  readonly totalPieces: number
  /** From 1, for display. */
  readonly currentBatch: number
  readonly totalBatches: number
  readonly percent: number
  readonly failureReason: string | null
  /** The office has ended the job, so its rest is not to be printed. */
  readonly isForbidden: boolean
  readonly remainingPieces: number
  readonly nextBatchIndex: number
  readonly submittedBatches: PrintPlan['batches']
  /** For the user, when the job has ended. */
  readonly remarks: readonly string[]
}

export interface PrintTerminalResult {
  readonly status: 'completed' | 'stopped' | 'failed'
  readonly progress: PrintJobProgress
}

interface PrintJobOptions {
  /** Hears the end of every started job, once. */
  readonly onTerminal?: (result: PrintTerminalResult) => void
}

interface Job {
  readonly plan: PrintPlan
  state: Exclude<PrintJobState, 'idle'>
  submittedPieces: number
  doubtfulPieces: number
  nextBatchIndex: number
  failureReason: string | null
  isForbidden: boolean
  terminalReported: boolean
  /** The report of a stop waits for this batch: its pieces may still reach the printer. */
  batchInFlight: boolean
}

/** The bookkeeper of one job at a time. It renders nothing, sends nothing and never throws. */
export function createPrintStateMachine({ onTerminal }: PrintJobOptions = {}) {
  let job: Job | null = null

  function getProgress(): PrintJobProgress {
    return job ? progressOf(job) : emptyProgress()
  }

  function start(
    plan: PrintPlan,
    precheck: Pick<PrecheckResult, 'canProceed' | 'blocks'>,
  ): { started: boolean; blocks: readonly PrecheckIssue[] } {
    if (!precheck.canProceed) return { started: false, blocks: precheck.blocks }
    if (job || !isUsablePlan(plan)) return { started: false, blocks: [] }
    job = {
      plan,
      state: 'printing',
      submittedPieces: 0,
      doubtfulPieces: 0,
      nextBatchIndex: 0,
      failureReason: null,
      isForbidden: false,
      terminalReported: false,
      batchInFlight: false,
    }
    return { started: true, blocks: [] }
  }

  function move(from: PrintJobState, to: Job['state']): boolean {
    if (job?.state !== from) return false
    job.state = to
    return true
  }

  function stop(): boolean {
    if (!move('printing', 'stopped') && !move('paused', 'stopped')) return false
    if (!job?.batchInFlight) reportTerminal('stopped')
    return true
  }

  function markBatchInFlight(): void {
    if (job) job.batchInFlight = true
  }

  function recordBatchSubmitted(batchIndex: number): boolean {
    const batch = job?.nextBatchIndex === batchIndex ? job.plan.batches[batchIndex] : undefined
    if (job && batch) {
      job.submittedPieces += batch.pieceCount
      job.nextBatchIndex += 1
      if (job.nextBatchIndex === job.plan.batches.length && job.state !== 'stopped') {
        job.state = 'completed'
        reportTerminal('completed')
      }
    }
    settle()
    return batch !== undefined
  }

  function recordBatchFailure(
    batchIndex: number,
    failureReason: string,
    doubtfulPieces = 0,
    { isForbidden = false }: { readonly isForbidden?: boolean } = {},
  ): boolean {
    if (job?.nextBatchIndex !== batchIndex || failureReason === '') {
      settle()
      return false
    }
    job.doubtfulPieces = doubtfulPieces
    job.state = 'stopped'
    job.batchInFlight = false
    job.failureReason = failureReason
    job.isForbidden = isForbidden
    reportTerminal('failed')
    return true
  }

  function close(): boolean {
    if (job?.state !== 'completed' && job?.state !== 'stopped') return false
    job = null
    return true
  }

  /** For a job that was not let in: it never was. */
  function withdraw(): void {
    job = null
  }

  /** Nothing is on its way any more: a stop that waited takes effect. */
  function settle(): void {
    if (!job) return
    job.batchInFlight = false
    if (job.state === 'stopped') reportTerminal('stopped')
  }

  function reportTerminal(status: PrintTerminalResult['status']): void {
    if (!job || job.terminalReported) return
    job.terminalReported = true
    try {
      onTerminal?.({ status, progress: getProgress() })
    } catch {
      // The labels are out whatever the listener makes of it: the job must end as it ended.
    }
  }

  return {
    getProgress,
    start,
    pause: () => move('printing', 'paused'),
    resume: () => move('paused', 'printing'),
    stop,
    markBatchInFlight,
    recordBatchSubmitted,
    recordBatchFailure,
    settle,
    close,
    withdraw,
  }
}

export function emptyProgress(): PrintJobProgress {
  return {
    state: 'idle',
    isSettling: false,
    submittedPieces: 0,
    doubtfulPieces: 0,
    totalPieces: 0,
    currentBatch: 0,
    totalBatches: 0,
    percent: 0,
    failureReason: null,
    isForbidden: false,
    remainingPieces: 0,
    nextBatchIndex: 0,
    submittedBatches: [],
    remarks: [],
  }
}

function progressOf(job: Job): PrintJobProgress {
  const { state, submittedPieces, doubtfulPieces, nextBatchIndex, failureReason, isForbidden } = job
  const { totalPieces, batches, remarks = [] } = job.plan
  return {
    state,
    isSettling: state !== 'printing' && job.batchInFlight,
    submittedPieces,
    doubtfulPieces,
    totalPieces,
    currentBatch: Math.min(nextBatchIndex + 1, batches.length),
    totalBatches: batches.length,
    percent: Math.floor((submittedPieces * 100) / totalPieces),
    failureReason,
    isForbidden,
    remainingPieces: totalPieces - submittedPieces,
    nextBatchIndex,
    submittedBatches: batches.slice(0, nextBatchIndex).map((batch) => ({ ...batch })),
    remarks,
  }
}

function isUsablePlan({ totalPieces, batches }: PrintPlan): boolean {
  return (
    isPositiveCount(totalPieces) &&
    batches.every(({ pieceCount }) => isPositiveCount(pieceCount)) &&
    batches.reduce((sum, { pieceCount }) => sum + pieceCount, 0) === totalPieces
  )
}
