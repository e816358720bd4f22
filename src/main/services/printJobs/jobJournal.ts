import { appendFile, mkdir, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { basename, extname, join } from 'node:path'
import { packJobs, readClaimedJobs, type HeldJob } from '@bridge/checks/claimedJobs'
import { isPrintJobReport } from '@bridge/checks/printJobReport'
import type { PrintJobHome, PrintJobOutcome, PrintJobReport } from '@bridge/records'
import { appConfig } from '@/config/appConfig'
import { isRecord, parseJson } from '@/core/document/jsonRecord'
import { joinJobs, jobSumText, NO_JOBS } from '@/core/printJobs/jobSum'
import { reportLines, reportOfLines } from '@/core/printJobs/reportLines'
import { withoutRows } from '@/core/printLogs/keptPrintLogs'
import { writeFileAtomically } from '../files/atomicWrite'
import { systemCodeOf } from '../files/fileErrors'
import { createWorkQueues } from '../files/workQueues'

/** What has become of a job by now. */
interface JobNotes {
  /** As the project was opened last, in a page that may be gone. */
  loadId: string
  home: PrintJobHome
  /** That the spooler has accepted. */
  submittedPieces: number
  /** Of the batch behind them, which was on its way. */
  doubtfulPieces?: number
  notedAt: string
  /** Grows from job to job, also when the clock was set back. */
  place: number
  /** That its record names. */
  rowCount: number
  /** Missing while it prints, and for good when the program died. */
  outcome?: PrintJobOutcome
  /** The account's queue has its record, or it needs none. */
  isReported?: boolean
  /** Its project was saved with it, or left without a save. */
  isSaved?: boolean
  /** Older jobs that its sum stands for too. */
  summed?: string[]
}

export interface JournalEntry {
  readonly jobId: string
  readonly notes: JobNotes
  /** It stands for all older jobs of its project. */
  readonly isSum: boolean
  /** Its project was not opened for so long that it is waited for no more. */
  readonly isForgotten: boolean
}

const KEPT_MS = 90 * 24 * 60 * 60_000

const REPORT = '.json'
const NOTES = '.notes'
const SUM = '.sum'

/** Both must outlast a power cut that follows at once. */
const FLUSHED = { flush: true, mode: 0o600 }

/** No job has this id: reading all entries, and what may remove some, wait for one another. */
const ALL_JOBS = ''

/**
 * The print jobs that no project file holds yet. Each has two files: the report that opened it,
 * which may be large and is written once, and a line for each thing that became known since. The
 * oldest of a project share a sum in the place of their reports.
 */
export function createJobJournal(folder: () => string, now: () => number = Date.now) {
  const queues = createWorkQueues()
  const pathOf = (jobId: string, extension: string) => join(folder(), jobId + extension)
  const inTurn = <T>(jobId: string, work: () => Promise<T>) => queues.run(jobId, work)
  /** The last job, while the disk has not taken it. */
  let refused: { report: PrintJobReport; notes: JobNotes } | null = null
  let lastPlace = 0

  function open(
    report: PrintJobReport,
    notes: Omit<JobNotes, 'place' | 'rowCount'>,
  ): Promise<void> {
    lastPlace = Math.max(now(), lastPlace + 1)
    const rowCount = Math.max(report.rows.length, report.submissionOrder?.length ?? 0)
    refused = { report, notes: { ...notes, place: lastPlace, rowCount } }
    return note(report.jobId, {})
  }

  function note(jobId: string, notes: Partial<JobNotes>): Promise<void> {
    return inTurn(jobId, async () => {
      const unwritten = refused?.report.jobId === jobId ? refused : null
      if (!unwritten) return appendFile(pathOf(jobId, NOTES), lineOf(notes), FLUSHED)
      Object.assign(unwritten.notes, notes)
      await mkdir(folder(), { recursive: true })
      await writeFile(pathOf(jobId, REPORT), reportLines(unwritten.report).join('\n'), FLUSHED)
      await appendFile(pathOf(jobId, NOTES), lineOf(unwritten.notes), FLUSHED)
      if (refused === unwritten) refused = null
    })
  }

  /** An entry goes when both its project and its account have it. */
  function settle(
    jobIds: readonly string[],
    notes: Partial<Pick<JobNotes, 'isReported' | 'isSaved'>>,
  ): Promise<unknown> {
    return queues.run(ALL_JOBS, () => Promise.all(jobIds.map((jobId) => settleOne(jobId, notes))))
  }

  async function settleOne(jobId: string, notes: Partial<JobNotes>): Promise<void> {
    const isKnown = refused?.report.jobId === jobId || (await readNotes(jobId)) !== null
    // Another one, which is settled with it, stands for it.
    if (!isKnown) return
    await note(jobId, notes)
    const { isReported, isSaved } = (await readNotes(jobId)) ?? {}
    if (isReported && isSaved) await remove(jobId)
  }

  /** A job without notes is none: they go first. */
  function remove(jobId: string): Promise<void> {
    return inTurn(jobId, async () => {
      for (const extension of [NOTES, REPORT, SUM]) {
        await rm(pathOf(jobId, extension), { force: true })
      }
    })
  }

  /** Oldest first. */
  const entries = () => queues.run(ALL_JOBS, readEntries)

  async function readEntries(): Promise<JournalEntry[]> {
    const names = (await unlessGone(readdir(folder()))) ?? []
    const jobIds = names
      .filter((name) => extname(name) === NOTES)
      .map((name) => basename(name, NOTES))
    const read = await Promise.all(
      jobIds.map((jobId) => readEntry(jobId, names.includes(jobId + SUM))),
    )
    const found = read.filter((entry) => entry !== null)
    // A power cut may have come between a sum and the end of what it stands for.
    const summed = new Set(found.flatMap(({ isSum, notes }) => (isSum && notes.summed) || []))
    await Promise.all([...summed].filter((jobId) => jobIds.includes(jobId)).map(remove))
    const sorted = found
      .filter(({ jobId }) => !summed.has(jobId))
      .toSorted((a, b) => a.notes.place - b.notes.place)
    lastPlace = Math.max(lastPlace, ...sorted.map(({ notes }) => notes.place))
    return sorted
  }

  async function readEntry(jobId: string, isSum: boolean): Promise<JournalEntry | null> {
    const path = pathOf(jobId, NOTES)
    const notes = await readNotes(jobId)
    // It was settled since the folder was read.
    if (notes === null) return null
    if (isNotes(notes)) {
      const isForgotten = now() - (await stat(path)).mtimeMs > KEPT_MS
      return { jobId, notes, isSum, isForgotten }
    }
    await remove(jobId)
    return null
  }

  /** Null when there are none. */
  async function readNotes(jobId: string): Promise<Partial<JobNotes> | null> {
    const text = await inTurn(jobId, () => unlessGone(readFile(pathOf(jobId, NOTES), 'utf8')))
    return text === null ? null : notesOf(text)
  }

  /** Without those that are gone, or damaged. */
  async function heldJobs(jobIds: readonly string[]): Promise<HeldJob[]> {
    const textOf = createLineReader()
    const jobs = await Promise.all(jobIds.map((jobId) => heldJob(jobId, textOf)))
    return jobs.filter((job) => job !== null)
  }

  /** Null when it is gone, or damaged. */
  async function heldJob(
    jobId: string,
    textOf: (line: Buffer) => string = String,
  ): Promise<HeldJob | null> {
    const read = (extension: string) => unlessGone(readFile(pathOf(jobId, extension)))
    const [notes, sum, report] = await Promise.all([readNotes(jobId), read(SUM), read(REPORT)])
    if (!notes || !isNotes(notes)) return null
    if (sum !== null) return { jobId, lines: [textOf(sum)], outcome: null }
    if (report === null) return null
    return { jobId, lines: linesOf(report).map((line) => textOf(line)), outcome: outcomeOf(notes) }
  }

  /** As far as the job got. Null when its file is damaged, or gone since the entry was read. */
  async function reportOf(jobId: string): Promise<PrintJobReport | null> {
    const { lines, outcome } = (await heldJob(jobId)) ?? { lines: [] }
    const opening = reportOfLines(lines.map(parseJson))
    return isPrintJobReport(opening) ? { ...opening, ...outcome } : null
  }

  /**
   * The last of these jobs stands for all of them from now on, without their rows. False: some were
   * settled since their entries were read.
   */
  function sumUp(older: readonly JournalEntry[]): Promise<boolean> {
    return queues.run(ALL_JOBS, async () => {
      const [last, ...others] = older.map(({ jobId }) => jobId).toReversed()
      const notes = await Promise.all(older.map(({ jobId }) => readNotes(jobId)))
      if (last === undefined || notes.includes(null)) return false
      let sum = NO_JOBS
      for (const { jobId } of older) {
        const job = await heldJob(jobId)
        const [held] = job ? readClaimedJobs(packJobs([job])) : []
        sum = joinJobs(sum, held?.sum ?? NO_JOBS)
      }
      const records = sum.records.slice(-appConfig.printLogLimit).map(withoutRows)
      await note(last, { summed: others, rowCount: 0 })
      await inTurn(last, () =>
        writeFileAtomically(pathOf(last, SUM), jobSumText({ ...sum, records })),
      )
      await rm(pathOf(last, REPORT), { force: true })
      await Promise.all(others.map(remove))
      return true
    })
  }

  return { open, note, settle, remove, entries, heldJobs, reportOf, sumUp }
}

/** Most lines of a project's jobs are the same, and to make texts of them is what takes the time. */
function createLineReader() {
  const known: { line: Buffer; text: string }[] = []
  return (line: Buffer): string => {
    const same = known.find((one) => one.line.equals(line))
    if (same) return same.text
    const text = String(line)
    known.push({ line, text })
    return text
  }
}

function linesOf(report: Buffer): Buffer[] {
  const lines: Buffer[] = []
  let start = 0
  for (let end = report.indexOf('\n'); end >= 0; end = report.indexOf('\n', start)) {
    lines.push(report.subarray(start, end))
    start = end + 1
  }
  return [...lines, report.subarray(start)]
}

export function outcomeOf(notes: JobNotes): PrintJobOutcome {
  const { outcome, submittedPieces, doubtfulPieces, notedAt: finishedAt } = notes
  return outcome ?? { status: 'stopped', finishedAt, submittedPieces, doubtfulPieces }
}

/** False for a job that came to its end before a label could leave. */
export function hasBegunToPrint({ outcome, submittedPieces, doubtfulPieces = 0 }: JobNotes) {
  return outcome !== undefined || submittedPieces + doubtfulPieces > 0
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

function notesOf(text: string): Partial<JobNotes> {
  return Object.assign({}, ...text.split('\n').map(parseJson).filter(isRecord))
}

function isNotes(notes: Partial<JobNotes>): notes is JobNotes {
  return (
    isRecord(notes.home) &&
    typeof notes.submittedPieces === 'number' &&
    typeof notes.place === 'number' &&
    typeof notes.rowCount === 'number' &&
    typeof notes.notedAt === 'string'
  )
}
