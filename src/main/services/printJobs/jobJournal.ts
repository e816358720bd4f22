import { appendFile, mkdir, readdir, readFile, rm, stat, utimes, writeFile } from 'node:fs/promises'
import { basename, extname, join } from 'node:path'
import { isPrintJobReport } from '@bridge/checks/printJobReport'
import type { PrintJobHome, PrintJobOutcome, PrintJobReport } from '@bridge/records'
import { isRecord, parseJson } from '@/core/document/jsonRecord'
import { systemCodeOf } from '../files/fileErrors'
import { createWorkQueues } from '../files/workQueues'

/** What has become of a job by now. */
export interface JobNotes {
  /** As the project was opened last, in a page that may be gone. */
  loadId: string
  home: PrintJobHome
  /** With the batch that may still be in flight: a label that may be out counts as out. */
  submittedPieces: number
  notedAt: string
  /** Missing while it prints, and for good when the program died. */
  outcome?: PrintJobOutcome
  /** The account's queue has its record, or it needs none. */
  isReported?: boolean
  /** The project's file holds it. */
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

/** Both must outlast a power cut that follows at once. */
const FLUSHED = { flush: true, mode: 0o600 }

export type JobJournal = ReturnType<typeof createJobJournal>

/**
 * The print jobs that no project file holds yet. Each has two files: the report that opened it,
 * which may be large and is written once, and a line for each thing that became known since.
 */
export function createJobJournal(folder: () => string, now: () => number = Date.now) {
  const queues = createWorkQueues()
  const pathOf = (jobId: string, extension: string) => join(folder(), jobId + extension)
  const inTurn = <T>(jobId: string, work: () => Promise<T>) => queues.run(jobId, work)

  function open(report: PrintJobReport, notes: JobNotes): Promise<void> {
    return inTurn(report.jobId, async () => {
      await mkdir(folder(), { recursive: true })
      await writeFile(pathOf(report.jobId, REPORT), JSON.stringify(report), FLUSHED)
      await appendFile(pathOf(report.jobId, NOTES), lineOf(notes), FLUSHED)
    })
  }

  function note(jobId: string, notes: Partial<JobNotes>): Promise<void> {
    return inTurn(jobId, () => appendFile(pathOf(jobId, NOTES), lineOf(notes), FLUSHED))
  }

  /** An entry goes when both its project and its account have it. */
  function settle(jobId: string, notes: Pick<JobNotes, 'isReported' | 'isSaved'>): Promise<void> {
    return inTurn(jobId, async () => {
      await appendFile(pathOf(jobId, NOTES), lineOf(notes), FLUSHED)
      const { isReported, isSaved } = notesOf(await readFile(pathOf(jobId, NOTES), 'utf8')) ?? {}
      if (isReported && isSaved) await removeFiles(jobId)
    })
  }

  /** A job without notes is none: they go first. */
  async function removeFiles(jobId: string): Promise<void> {
    await rm(pathOf(jobId, NOTES), { force: true })
    await rm(pathOf(jobId, REPORT), { force: true })
  }

  async function entries(): Promise<JournalEntry[]> {
    const names = (await unlessGone(readdir(folder()))) ?? []
    const jobIds = names
      .filter((name) => extname(name) === NOTES)
      .map((name) => basename(name, NOTES))
    const read = await Promise.all(jobIds.map((jobId) => inTurn(jobId, () => readEntry(jobId))))
    return read.filter((entry) => entry !== null)
  }

  async function readEntry(jobId: string): Promise<JournalEntry | null> {
    const path = pathOf(jobId, NOTES)
    const text = await unlessGone(readFile(path, 'utf8'))
    // It was settled since the folder was read.
    if (text === null) return null
    const notes = notesOf(text)
    const isForgotten = now() - (await stat(path)).mtimeMs > KEPT_MS
    if (notes) return { jobId, notes, isForgotten }
    await removeFiles(jobId)
    return null
  }

  /** As far as the job got. Null when its file is damaged, or gone since the entry was read. */
  async function reportOf({ jobId, notes }: JournalEntry): Promise<PrintJobReport | null> {
    const text = await inTurn(jobId, () => unlessGone(readFile(pathOf(jobId, REPORT), 'utf8')))
    const opening = parseJson(text ?? '')
    if (!isPrintJobReport(opening)) return null
    return { ...opening, ...outcomeOf(notes) }
  }

  return {
    open,
    note,
    settle,
    remove: (jobId: string) => inTurn(jobId, () => removeFiles(jobId)),
    entries,
    reportOf,
    /** Its project was opened: the entry stays as long again. */
    refresh: (jobId: string) =>
      unlessGone(utimes(pathOf(jobId, NOTES), now() / 1000, now() / 1000)),
  }
}

export function outcomeOf({ outcome, submittedPieces, notedAt }: JobNotes): PrintJobOutcome {
  return outcome ?? { status: 'stopped', finishedAt: notedAt, submittedPieces }
}

async function unlessGone<T>(reading: Promise<T>): Promise<T | null> {
  try {
    return await reading
  } catch (error) {
    if (systemCodeOf(error) === 'ENOENT') return null
    throw error
  }
}

/** Begins with a break: a line that a power cut left half written must not swallow the next. */
function lineOf(notes: Partial<JobNotes>): string {
  return `\n${JSON.stringify(notes)}`
}

function notesOf(text: string): JobNotes | null {
  const lines = text.split('\n').map(parseJson).filter(isRecord)
  const notes: unknown = Object.assign({}, ...lines)
  return isNotes(notes) ? notes : null
}

function isNotes(notes: unknown): notes is JobNotes {
  return (
    isRecord(notes) &&
    isRecord(notes.home) &&
    typeof notes.submittedPieces === 'number' &&
    typeof notes.notedAt === 'string'
  )
}
