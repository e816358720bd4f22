import { join } from 'node:path'
import type { PrintJobAdmission, PrintJobHome, PrintJobReport } from '@bridge/records'
import type { ShellWindow } from '@shell/desktopShell'
import { printLogOf } from '@/core/printLogs/printLog'
import { buildPrintRecord } from '@/core/printLogs/cloudRecord'
import { realPathOf } from '../cloud/guards/pathForms'
import type { Program } from '../program'
import { sendEvent } from '../requests/sendEvent'
import { createJobJournal, hasBegunToPrint, type JournalEntry } from './jobJournal'
import { createRunningJob, NONE_SENT, type SentPieces, type StartedJob } from './runningJob'

interface Services extends Pick<Program, 'cloud' | 'log' | 'windows'> {
  /** Answers the data folder. */
  readonly folder: () => string
}

export type PrintJobs = ReturnType<typeof createPrintJobs>

/** The home of a job whose project no page has named. */
const NOWHERE: PrintJobHome = { path: null, createdAt: '', cloud: null }

/**
 * Sees to it that each job is booked once, whatever becomes of its page: in the queue of the account
 * that printed it, and in the project that it came from, be it at that project's next opening.
 */
export function createPrintJobs({ cloud, log, windows, folder }: Services) {
  const journal = createJobJournal(() => join(folder(), 'print-journal'), log)
  const running = createRunningJob({ noteSent, onEnd: book })
  /** By load id: the preview window may still show a project that the main one has closed. */
  const homes = new Map<string, PrintJobHome>()
  /** What the main window shows. */
  let openLoadId = ''

  async function begin(window: ShellWindow, opening: PrintJobReport): Promise<PrintJobAdmission> {
    if (running.report()) return { admitted: false, refusal: 'jobOpen' }
    const { loadId = '', startedAt: notedAt } = opening
    const home = homes.get(loadId) ?? NOWHERE
    running.begin({ window, report: opening, home })
    tellPrinting(window, true)
    const [refusal] = await Promise.all([
      window === windows.getMainWindow() ? null : windows.updatePreview(),
      tryJournal(() => journal.open(opening, { loadId, home, ...NONE_SENT, notedAt })),
    ])
    if (!refusal) return { admitted: true }
    await withdraw(opening.jobId)
    return { admitted: false, refusal }
  }

  async function withdraw(jobId: string): Promise<void> {
    const job = running.release(jobId)
    if (!job) return
    tellPrinting(job.window, false)
    await tryJournal(() => journal.remove(jobId))
  }

  function noteSent(jobId: string, sent: SentPieces): Promise<boolean> {
    const notedAt = new Date().toISOString()
    return tryJournal(() => journal.note(jobId, { ...sent, notedAt }))
  }

  async function book({ window, report, home }: StartedJob): Promise<boolean> {
    const { jobId, status, finishedAt, submittedPieces, doubtfulPieces } = report
    const mainWindow = windows.getMainWindow()
    // Its own page books a job of the main window, unless that shows another project by now.
    if (window !== mainWindow || report.loadId !== openLoadId) {
      const isOpen = await isSameProject(home, homes.get(openLoadId))
      sendEvent(mainWindow, 'preview:onJobResult', isOpen ? forOpenProject(report) : report)
    }
    tellPrinting(window, false)
    const outcome = { status, finishedAt, submittedPieces, doubtfulPieces }
    const isRecorded = await tryJournal(() => journal.note(jobId, { outcome }))
    await tryJournal(() => reportToAccount(report, home))
    return isRecorded
  }

  function tellPrinting(window: ShellWindow, isPrinting: boolean): void {
    if (window === windows.getMainWindow()) return
    windows.setPreviewPrinting(isPrinting)
    sendEvent(windows.getMainWindow(), 'preview:onPrintingChanged', isPrinting)
  }

  /** The queue knows a record by its id: what was interrupted here can be done again. */
  async function reportToAccount(report: PrintJobReport, { cloud: copy }: PrintJobHome) {
    if (copy && report.keepsLog !== false) {
      const { enqueueRecordOf } = await cloud()
      const result = await enqueueRecordOf(copy, buildPrintRecord(printLogOf(report), copy.context))
      if (!result.ok) throw new Error(result.code)
    }
    await journal.settle(report.jobId, { isReported: true })
  }

  /**
   * The main window shows this project from now on, or the project has another file. Answers its
   * jobs that no page has booked for good, oldest first.
   */
  async function claim(loadId: string, home: PrintJobHome): Promise<string[]> {
    openLoadId = loadId
    homes.set(loadId, home)
    await running.lastEnd()
    const unbooked: string[] = []
    for (const entry of await journal.entries()) {
      const { jobId, notes } = entry
      await tryJournal(async () => {
        if (notes.loadId === loadId) return moveHome(entry, home)
        if (!(await isUnbooked(entry, home))) return
        unbooked.push(jobId)
        await journal.note(jobId, { loadId })
      })
    }
    return unbooked
  }

  async function claimedJobs(jobId: string): Promise<PrintJobReport[]> {
    const reports: PrintJobReport[] = []
    await tryJournal(async () => reports.push(...(await journal.reportsOf(jobId))))
    return reports.map(forOpenProject)
  }

  /** The account that printed the job stays the same, also when the copy becomes a local file. */
  async function moveHome({ jobId, notes }: JournalEntry, { path, createdAt }: PrintJobHome) {
    if (notes.home.path === path) return
    await journal.note(jobId, { home: { ...notes.home, path, createdAt } })
  }

  async function isUnbooked({ jobId, notes, isForgotten }: JournalEntry, home: PrintJobHome) {
    if (jobId === running.report()?.jobId) return false
    if (!hasBegunToPrint(notes)) {
      await tryJournal(() => journal.remove(jobId))
      return false
    }
    if (!notes.isReported) {
      const [report] = await journal.reportsOf(jobId)
      if (report) void tryJournal(() => reportToAccount(report, notes.home))
      else await tryJournal(() => journal.remove(jobId))
    }
    const isOurs = !notes.isSaved && (await isSameProject(notes.home, home))
    // Each start shows an empty project first: the one that the job waits for may be the next.
    if (!isOurs && home.path !== null && notes.isReported && isForgotten)
      await tryJournal(() => journal.remove(jobId))
    return isOurs
  }

  /** The columns have not moved since its file was read. */
  function forOpenProject(report: PrintJobReport): PrintJobReport {
    return { ...report, loadId: openLoadId, columnMovesVersion: undefined }
  }

  function rowsInPrint(loadId: string): string[] {
    const report = running.report()
    const rows = report?.loadId === loadId ? report.rows : []
    return rows.flatMap(({ rowId, plannedPieces }) => (plannedPieces > 0 ? rowId : []))
  }

  /** A disk that fails must not stop the printer: the pages book what they see, and say so. */
  async function tryJournal(work: () => Promise<unknown>): Promise<boolean> {
    try {
      await work()
      return true
    } catch (error) {
      log.error('打印作业日志操作失败', error)
      return false
    }
  }

  return {
    begin,
    withdraw,
    end: running.end,
    sendBatch: running.sendBatch,
    homeOf: running.homeOf,
    claim,
    claimedJobs,
    rowsInPrint,
    settle: (jobIds: readonly string[]) =>
      tryJournal(() => Promise.all(jobIds.map((id) => journal.settle(id, { isSaved: true })))),
  }
}

async function isSameProject(one: PrintJobHome, other: PrintJobHome = NOWHERE): Promise<boolean> {
  if (one.createdAt !== other.createdAt || one.createdAt === '') return false
  if (one.path === null || other.path === null) return one.path === other.path
  return one.path === other.path || (await realPathOf(one.path)) === (await realPathOf(other.path))
}
