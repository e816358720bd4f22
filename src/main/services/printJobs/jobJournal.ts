import { constants } from 'node:fs'
import { appendFile, mkdir, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { basename, extname, join } from 'node:path'
import { isPrintJobReport } from '@bridge/checks/printJobReport'
import type { PrintJobHome, PrintJobOutcome, PrintJobReport } from '@bridge/records'
import { isRecord, parseJson } from '@/core/document/jsonRecord'
import type { FailureLog } from '../files/fileErrors'
import { presentOrNull } from '../files/paths'
import { createWorkQueues } from '../files/workQueues'
import { readFormerReport, readFormerSum } from './formerJournal'

/** What has become of a job by now. */
interface JobNotes {
  /** As the project was opened last, in a page that may be gone. */
  loadId: string
  home: PrintJobHome
  /** The pieces that the spooler has accepted. */
  submittedPieces: number
  /** The pieces of the batch behind them, which was on its way. */
  doubtfulPieces?: number
  notedAt: string
  /** Grows from job to job. */
  place: number
  /** Missing while it prints, and for good when the program died. */
  outcome?: PrintJobOutcome
  /** The account's queue has its record, or it needs none. */
  isReported?: boolean
  /** Its project was saved with it, or left without a save. */
  isSaved?: boolean
}

export interface JournalEntry {
  readonly jobId: string
  readonly notes: JobNotes
  /** Its project was not opened for so long that it is waited for no more. */
  readonly isForgotten: boolean
}

const KEPT_MS = 90 * 24 * 60 * 60_000

const REPORT = '.json'
const NOTES = '.notes'
/** Only of earlier versions. */
const SUM = '.sum'

/** Both must outlast a power cut that follows at once. */
const FLUSHED = { flush: true, mode: 0o600 }

/** Fails for a job that the disk has not taken: its notes alone would be worth nothing. */
const ADDED = { ...FLUSHED, flag: constants.O_APPEND | constants.O_WRONLY }

/**
 * The print jobs that no project has answered for yet. Each has two files: the report that opened
 * it, which may be large and is written once, and a line for each thing that became known since.
 */
export function createJobJournal(folder: () => string, log: FailureLog) {
  const queues = createWorkQueues()
  const pathOf = (jobId: string, extension: string) => join(folder(), jobId + extension)
  const read = (jobId: string, extension: string) =>
    presentOrNull(readFile(pathOf(jobId, extension), 'utf8'))
  const leaveOut = (jobId: string) => (error: unknown) =>
    void log.error('打印作业日志读取失败', { jobId, error })

  function open(report: PrintJobReport, notes: Omit<JobNotes, 'place'>): Promise<void> {
    const { jobId } = report
    return queues.run(jobId, async () => {
      await mkdir(folder(), { recursive: true })
      await writeFile(pathOf(jobId, REPORT), JSON.stringify(report), FLUSHED)
      await writeFile(pathOf(jobId, NOTES), lineOf({ ...notes, place: Date.now() }), FLUSHED)
    })
  }

  function note(jobId: string, notes: Partial<JobNotes>): Promise<void> {
    return queues.run(jobId, () => appendFile(pathOf(jobId, NOTES), lineOf(notes), ADDED))
  }

  /** An entry goes when both its project and its account have it. */
  function settle(
    jobId: string,
    notes: Partial<Pick<JobNotes, 'isReported' | 'isSaved'>>,
  ): Promise<void> {
    return queues.run(jobId, async () => {
      const text = await read(jobId, NOTES)
      if (text === null) return
      const { isReported, isSaved } = { ...notesOf(text), ...notes }
      if (isReported && isSaved) await removeFiles(jobId)
      else await appendFile(pathOf(jobId, NOTES), lineOf(notes), ADDED)
    })
  }

  /** A job without notes is none: they go first. */
  async function removeFiles(jobId: string): Promise<void> {
    for (const extension of [NOTES, REPORT, SUM]) {
      await rm(pathOf(jobId, extension), { force: true })
    }
  }

  /** Oldest first. One that cannot be read now may be there the next time. */
  async function entries(): Promise<JournalEntry[]> {
    const names = (await presentOrNull(readdir(folder()))) ?? []
    const jobIds = names
      .filter((name) => extname(name) === NOTES)
      .map((name) => basename(name, NOTES))
    const found = await Promise.all(
      jobIds.map((jobId) => queues.run(jobId, () => readEntry(jobId)).catch(leaveOut(jobId))),
    )
    return found
      .flatMap((entry) => entry ?? [])
      .toSorted((one, other) => one.notes.place - other.notes.place)
  }

  async function readEntry(jobId: string): Promise<JournalEntry | null> {
    const text = await read(jobId, NOTES)
    // It was settled since the folder was read.
    if (text === null) return null
    const notes = notesOf(text)
    const isForgotten = Date.now() - (await stat(pathOf(jobId, NOTES))).mtimeMs > KEPT_MS
    if (isNotes(notes)) return { jobId, notes, isForgotten }
    await removeFiles(jobId)
    return null
  }

  /** As far as the job got. None when its file is damaged, or gone since the entry was read. */
  async function reportsOf(jobId: string): Promise<PrintJobReport[]> {
    return queues.run(jobId, async () => {
      const notes = notesOf((await read(jobId, NOTES)) ?? '')
      const sum = await read(jobId, SUM)
      if (sum !== null) return readFormerSum(sum)
      const text = (await read(jobId, REPORT)) ?? ''
      const opening = parseJson(text) ?? readFormerReport(text)
      return isNotes(notes) && isPrintJobReport(opening)
        ? [{ ...opening, ...outcomeOf(notes) }]
        : []
    })
  }

  return {
    open,
    note,
    settle,
    remove: (jobId: string) => queues.run(jobId, () => removeFiles(jobId)),
    entries,
    reportsOf,
  }
}

function outcomeOf(notes: JobNotes): PrintJobOutcome {
  const { outcome, submittedPieces, doubtfulPieces, notedAt: finishedAt } = notes
  return outcome ?? { status: 'stopped', finishedAt, submittedPieces, doubtfulPieces }
}

/** False for a job that came to its end before a label could leave. */
export function hasBegunToPrint({ outcome, submittedPieces, doubtfulPieces = 0 }: JobNotes) {
  return outcome !== undefined || submittedPieces + doubtfulPieces > 0
}

/** Begins with a break: a line that a power cut left half written must not swallow the next. */
function lineOf(notes: Partial<JobNotes>): string {
  return `\n${JSON.stringify(notes)}`
}

function notesOf(text: string): Partial<JobNotes> {
  return Object.assign({}, ...text.split('\n').map(parseJson).filter(isRecord))
}

function isNotes(notes: Partial<JobNotes>): notes is JobNotes {
  return (
    isRecord(notes.home) &&
    typeof notes.submittedPieces === 'number' &&
    typeof notes.place === 'number' &&
    typeof notes.notedAt === 'string'
  )
}
