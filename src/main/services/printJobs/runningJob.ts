import type {
  PrintBatchFacts,
  PrintJobHome,
  PrintJobOutcome,
  PrintJobReport,
  PrintResult,
} from '@bridge/records'
import type { ShellWindow } from '@shell/desktopShell'
import { statusMessageTexts } from '@/config/statusMessageTexts'

/** After any of these only the main process knows what the job has sent. */
const PAGE_ENDS = ['closed', 'pageGone', 'unloaded'] as const

export type SentPieces = Required<Pick<PrintJobOutcome, 'submittedPieces' | 'doubtfulPieces'>>

export const NONE_SENT: SentPieces = { submittedPieces: 0, doubtfulPieces: 0 }

const ignore = () => {}

export interface StartedJob {
  readonly window: ShellWindow
  readonly report: PrintJobReport
  readonly home: PrintJobHome
}

interface RunningJob extends StartedJob {
  readonly cutOff: () => void
  sent: SentPieces
  /** Settles with that batch. */
  batch: Promise<unknown>
}

interface RunningJobEvents {
  /** Written before the batch leaves, and when it is known what came of it. False: no disk took it. */
  readonly noteSent: (jobId: string, sent: SentPieces) => Promise<boolean>
  /** Settles when the job is booked, or will be whatever comes. False: no disk knows of it. */
  readonly onEnd: (ended: StartedJob) => Promise<boolean>
}

/** The one job that prints, in whichever window. */
export function createRunningJob({ noteSent, onEnd }: RunningJobEvents) {
  let running: RunningJob | null = null
  let lastEnd = Promise.resolve(true)

  function begin(started: StartedJob): void {
    const cutOff = () => void job.batch.then(() => endNow(job))
    const job: RunningJob = { ...started, cutOff, sent: NONE_SENT, batch: Promise.resolve() }
    for (const event of PAGE_ENDS) job.window.on(event, cutOff)
    running = job
  }

  function sendBatch(
    { progress }: PrintBatchFacts,
    submit: () => Promise<PrintResult>,
  ): Promise<PrintResult> {
    if (!progress) return submit()
    const job = running
    // Its labels would be in no record.
    if (job?.report.jobId !== progress.jobId) {
      return Promise.resolve({ success: false, failureReason: statusMessageTexts.jobEnded })
    }
    const sending = send(job, progress.pieces, submit)
    job.batch = sending.catch(ignore)
    return sending
  }

  async function send(job: RunningJob, pieces: number, submit: () => Promise<PrintResult>) {
    const { submittedPieces } = job.sent
    const count = (sent: SentPieces) => noteSent(job.report.jobId, (job.sent = sent))
    const inFlight = { submittedPieces, doubtfulPieces: pieces - submittedPieces }
    const isRecorded = await count(inFlight)
    let sent: SentPieces = { submittedPieces, doubtfulPieces: 0 }
    try {
      const result = await submit()
      if (result.success) sent = { submittedPieces: pieces, doubtfulPieces: 0 }
      else if (result.mayBeOut) sent = inFlight
      return { ...result, isRecorded }
    } finally {
      await count(sent)
    }
  }

  /** Lets the next job in. Null: this one has ended already. */
  function release(jobId: string): RunningJob | null {
    const job = running
    if (job?.report.jobId !== jobId) return null
    running = null
    for (const event of PAGE_ENDS) job.window.off(event, job.cutOff)
    return job
  }

  function end(jobId: string, outcome: PrintJobOutcome): Promise<boolean> {
    // At once: the user may have pressed the next start already.
    const job = release(jobId)
    if (!job) return lastEnd
    const { window, home } = job
    lastEnd = onEnd({ window, home, report: { ...job.report, ...outcome } })
    return lastEnd
  }

  function endNow({ report, sent }: RunningJob): Promise<boolean> {
    const finishedAt = new Date().toISOString()
    return end(report.jobId, { status: 'stopped', finishedAt, ...sent })
  }

  return {
    report: () => running?.report ?? null,
    /** Where the job of this batch comes from. Null for a batch of no job that runs. */
    homeOf: ({ progress }: PrintBatchFacts) =>
      running?.report.jobId === progress?.jobId ? (running?.home ?? null) : null,
    begin,
    sendBatch,
    release,
    end,
    /** Settles when the last job that has ended is booked. */
    lastEnd: () => lastEnd,
  }
}
