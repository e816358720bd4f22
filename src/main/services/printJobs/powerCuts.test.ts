import { copyFileSync, existsSync, mkdirSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import { readClaimedJobs } from '@bridge/checks/claimedJobs'
import type { PrintJobHome, PrintJobReport, PrintResult } from '@bridge/records'
import { jobResult } from '@bridge/testing/jobResult'
import { usedQuantityPatches } from '@/core/autoClear/usedQuantities'
import type { SubmissionSegment } from '@/core/document/records'
import { joinJobs, NO_JOBS, type JobSum } from '@/core/printJobs/jobSum'
import { doubtfulPiecesOf } from '@/core/printLogs/doubtfulPieces'
import { handOut } from '@/core/printLogs/submittedPieces'
import { scratchFolder } from '@/testing/scratchFolder'
import { seededRandom } from '@/testing/seededRandom'
import { createScriptedDesktop } from '../testing/scriptedDesktop'
import type { ScriptedWindow } from '../testing/scriptedWindow'
import { createPrintJobs } from './printJobs'

// Now and then by hand: SEEDS=100 npx vitest run --project node powerCuts
const seeds = Array.from({ length: Number(process.env.SEEDS ?? 1) }, (_, i) => i + 1)
const JOBS = 40
/** Of such jobs a project keeps the last three whole: the older ones are summed up. */
const MANY_LABELS = Array.from({ length: 60_000 }, () => ({}) as SubmissionSegment)
const HOME: PrintJobHome = { path: '/orders/a.bvkp', createdAt: 'monday', cloud: null }
const ORDERED = [30, 20, 30]
const STOPPED = { status: 'stopped', finishedAt: jobResult.finishedAt } as const

function openShop(folder: string) {
  const window = createScriptedDesktop(folder).shell.openWindow({} as never) as ScriptedWindow
  const windows = { getMainWindow: () => window, setPreviewPrinting() {} }
  const log = { error: (...problem: unknown[]) => expect.soft(problem).toEqual([]) }
  const jobs = createPrintJobs({ folder: () => folder, log, windows, cloud: null } as never)

  let loadId = ''

  /** What a page books when it opens the project. */
  async function open(): Promise<JobSum> {
    const groups = await jobs.claim((loadId = crypto.randomUUID()), HOME)
    const found = (await Promise.all(groups.map(jobs.takeClaimed))).flatMap(readClaimedJobs)
    return found.map(({ sum }) => sum ?? NO_JOBS).reduce(joinJobs, NO_JOBS)
  }
  const begin = (job: PrintJobReport) => jobs.begin(window, { ...job, loadId })
  return { ...jobs, begin, open }
}

/** What the sheet of the file says once the jobs are booked into it. */
function leftAfter({ quantities }: JobSum, inFile: readonly number[]): number[] {
  const rows = inFile.map((count, index) => ({ id: `r${index}`, cells: [`${count}`] }))
  const left = [...inFile]
  for (const { rowIndex, value } of usedQuantityPatches(
    quantities,
    { columns: [{ key: 'A' }], rows },
    'A',
  )) {
    left[rowIndex] = Number(value)
  }
  return left
}

const journalIn = (folder: string) => join(folder, 'print-journal')
const sumOf = (counts: readonly number[]) => counts.reduce((sum, count) => sum + count, 0)

it.each(seeds)(
  'whenever the power goes, the next opening knows what is out (seed %i)',
  { timeout: 120_000 },
  async (seed) => {
    const { below } = seededRandom(seed)
    const folder = scratchFolder()
    let shop = openShop(folder)
    await shop.open()
    let left = [...ORDERED]
    /** Labels that are out for sure, and those that may be. */
    let [out, maybeOut] = [0, 0]
    const cuts: { folder: string; out: number; maybeOut: number }[] = []

    function cutPower(): void {
      if (below(10) > 0) return
      const cut = { folder: scratchFolder(), out, maybeOut }
      mkdirSync(journalIn(cut.folder))
      for (const name of readdirSync(journalIn(folder))) {
        const path = join(journalIn(folder), name)
        if (existsSync(path)) copyFileSync(path, join(journalIn(cut.folder), name))
      }
      cuts.push(cut)
    }

    async function print(): Promise<void> {
      const rows = left.map((count, index) => ({
        rowId: `r${index}`,
        qtyCellAtStart: `${count}`,
        plannedPieces: count,
      }))
      const plannedPieces = sumOf(left)
      const job: PrintJobReport = { ...jobResult, jobId: crypto.randomUUID(), rows, plannedPieces }
      job.qtyColumnKey = 'A'
      job.submissionOrder = MANY_LABELS
      await shop.begin(job)
      let sent = 0
      for (let batch = below(3); batch > 0 && sent < plannedPieces; batch--) {
        const isOut = below(4) > 0
        maybeOut = out + 1
        await shop.sendBatch({ progress: { jobId: job.jobId, pieces: sent + 1 } }, async () => {
          if (isOut) out++
          return { success: isOut, failureReason: isOut ? null : '缺纸' } as PrintResult
        })
        maybeOut = out
        if (!isOut) break
        sent++
      }
      const take = handOut(sent)
      left = left.map((count) => count - take(count))
      if (below(4) > 0) await shop.end(job.jobId, { ...STOPPED, submittedPieces: sent })
      else await (shop = openShop(folder)).open()
    }

    mkdirSync(journalIn(folder))
    const timer = setInterval(cutPower)
    onTestFinished(() => clearInterval(timer))
    for (let job = 0; job < JOBS; job++) {
      await print()
      if (below(10) === 0) expect(leftAfter(await shop.open(), ORDERED)).toEqual(left)
    }
    clearInterval(timer)

    const booked = await openShop(folder).open()
    expect([booked.pieces, leftAfter(booked, ORDERED)]).toEqual([out, left])
    expect(readdirSync(journalIn(folder)).filter((name) => name.endsWith('.sum'))).toHaveLength(1)
    for (const cut of cuts) {
      const { pieces, records, quantities } = await openShop(cut.folder).open()
      const doubtful = sumOf(records.map(doubtfulPiecesOf))
      expect(pieces).toBeLessThanOrEqual(cut.out)
      expect(pieces + doubtful).toBeGreaterThanOrEqual(cut.out)
      expect(pieces + doubtful).toBeLessThanOrEqual(cut.maybeOut)
      const rest = leftAfter({ ...NO_JOBS, quantities }, ORDERED)
      expect(sumOf(ORDERED) - sumOf(rest)).toBe(pieces)
    }
    expect(cuts.length).toBeGreaterThan(0)
  },
)
