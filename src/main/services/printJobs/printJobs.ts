import { join } from 'node:path'
import type { PrintJobAdmission, PrintJobHome, PrintJobReport } from '@bridge/records'
import type { ShellWindow } from '@shell/desktopShell'
import { printLogOf } from '@/core/printJobs/jobReport'
import { buildPrintRecord } from '@/core/printLogs/cloudRecord'
import { readJobSerial } from '@/core/serial/jobSerial'
import { errorLogDetail } from '@/utils/errorMessages/errorLogDetail'
import { realPathOf } from '../cloud/guards/pathForms'
import type { Program } from '../program'
import { sendEvent } from '../requests/sendEvent'
import { createJobJournal, type JournalEntry } from './jobJournal'
import { createNumbering } from './numbering'
import { createRunningJob, type StartedJob } from './runningJob'

interface Services extends Pick<Program, 'cloud' | 'log' | 'windows'> {
  /** Answers the data folder. */
  readonly folder: () => string
}

export type PrintJobs = ReturnType<typeof createPrintJobs>

/** Of a job whose project no page has named. */
const NOWHERE: PrintJobHome = { path: null, createdAt: '', cloud: null }

/**
 * Sees to it that each job is booked once, whatever becomes of its page: in the queue of the account
 * that printed it, and in the project that it came from, be it at that project's next opening.
 */
export function createPrintJobs({ cloud, log, windows, folder }: Services) {
  const journal = createJobJournal(() => join(folder(), 'print-journal'))
  const numbering = createNumbering()
  const running = createRunningJob({ noteSubmitted, onEnd: book })
  /** By load id: the preview window may still show a project that the main one has closed. */
  const homes = new Map<string, PrintJobHome>()
  /** What the main window shows. */
  let openLoadId = ''

  async function begin(window: ShellWindow, opening: PrintJobReport): Promise<PrintJobAdmission> {
    if (running.report()) return { admitted: false }
    const { loadId = '', startedAt: notedAt } = opening
    const home = homes.get(loadId) ?? NOWHERE
    const numbersFrom = numbering.laterStart(opening, home)
    const serial = numbersFrom
      ? {
          ...readJobSerial(opening.serial),
          pieceOffset: numbersFrom.pieceIndex,
          rowOffset: numbersFrom.rowIndex,
        }
      : opening.serial
    const report = { ...opening, serial }
    running.begin({ window, report, home })
    tellPrinting(window, true)
    await attempt(() => journal.open(report, { loadId, home, submittedPieces: 0, notedAt }))
    return { admitted: true, numbersFrom }
  }

  function noteSubmitted(jobId: string, submittedPieces: number): Promise<void> {
    const notedAt = new Date().toISOString()
    return attempt(() => journal.note(jobId, { submittedPieces, notedAt }))
  }

  async function book({ window, report, home }: StartedJob): Promise<void> {
    const { jobId, status, finishedAt, submittedPieces } = report
    numbering.noteUsed(report, home)
    const mainWindow = windows.getMainWindow()
    // Its own page books a job of the main window, unless that shows another project by now.
    if (window !== mainWindow || report.loadId !== openLoadId) {
      const isOpen = await isSameProject(home, homes.get(openLoadId))
      sendEvent(mainWindow, 'preview:onJobResult', isOpen ? forOpenProject(report) : report)
    }
    tellPrinting(window, false)
    await attempt(() => journal.note(jobId, { outcome: { status, finishedAt, submittedPieces } }))
    await attempt(() => reportToAccount(report, home))
  }

  function tellPrinting(window: ShellWindow, isPrinting: boolean): void {
    if (window === windows.getMainWindow()) return
    windows.setPreviewPrinting(isPrinting)
    sendEvent(windows.getMainWindow(), 'preview:onPrintingChanged', isPrinting)
  }

  /** The queue knows a record by its id: what was interrupted here can be done again. */
  async function reportToAccount(report: PrintJobReport, { cloud: copy }: PrintJobHome) {
    if (copy && report.keepsLog !== false) {
      const record = buildPrintRecord(printLogOf(report), copy.context)
      const result = await (await cloud()).enqueueRecordOf(copy, record)
      if (!result.ok) throw new Error(result.code)
    }
    await journal.settle(report.jobId, { isReported: true })
  }

  /**
   * The main window shows this project from now on, or the project has another file. Answers its
   * jobs that no file holds yet.
   */
  async function claim(loadId: string, home: PrintJobHome): Promise<PrintJobReport[]> {
    openLoadId = loadId
    homes.set(loadId, home)
    await running.lastEnd()
    const reports: PrintJobReport[] = []
    for (const entry of await journal.entries()) {
      const { notes, jobId } = entry
      if (notes.loadId === loadId) await moveHome(entry, home)
      else if (jobId !== running.report()?.jobId) reports.push(...(await unbooked(entry, home)))
    }
    return reports
  }

  /** The account that printed the job stays the same, also when the copy becomes a local file. */
  async function moveHome({ jobId, notes }: JournalEntry, { path, createdAt }: PrintJobHome) {
    if (notes.home.path === path) return
    await journal.note(jobId, { home: { ...notes.home, path, createdAt } })
  }

  async function unbooked(entry: JournalEntry, home: PrintJobHome): Promise<PrintJobReport[]> {
    const { jobId, notes, isForgotten } = entry
    const isOurs = !notes.isSaved && (await isSameProject(notes.home, home))
    if (!isOurs && notes.isReported) {
      if (isForgotten) await journal.remove(jobId)
      return []
    }
    const report = await journal.reportOf(entry)
    // It came to its end before a label could leave.
    if (!report || (!notes.outcome && notes.submittedPieces === 0)) {
      await journal.remove(jobId)
      return []
    }
    if (!notes.isReported) void attempt(() => reportToAccount(report, notes.home))
    if (!isOurs) return []
    numbering.noteUsed(report, home)
    await journal.refresh(jobId)
    return [forOpenProject(report)]
  }

  /** The columns have not moved since its file was read. */
  function forOpenProject(report: PrintJobReport): PrintJobReport {
    return { ...report, loadId: openLoadId, columnMovesVersion: undefined }
  }

  function rowsInPrint(loadId: string): string[] {
    const report = running.report()
    return report?.loadId === loadId ? report.rows.map(({ rowId }) => rowId) : []
  }

  /** A disk that fails must not stop the printer: the pages book what they see. */
  async function attempt(work: () => Promise<unknown>): Promise<void> {
    try {
      await work()
    } catch (error) {
      log.error('打印作业日志操作失败', errorLogDetail(error))
    }
  }

  return {
    begin,
    end: running.end,
    sendBatch: running.sendBatch,
    homeOf: running.homeOf,
    claim,
    rowsInPrint,
    saved: (jobIds: readonly string[]) =>
      Promise.all(jobIds.map((id) => attempt(() => journal.settle(id, { isSaved: true })))),
  }
}

async function isSameProject(one: PrintJobHome, other: PrintJobHome = NOWHERE): Promise<boolean> {
  if (one.createdAt !== other.createdAt || one.createdAt === '') return false
  if (one.path === null || other.path === null) return one.path === other.path
  return one.path === other.path || (await realPathOf(one.path)) === (await realPathOf(other.path))
}
