/*
 * Runs a seeded series of print jobs against a journal on disk while a timer copies that journal
 * at odd moments, as a power cut would leave it. The test keeps its own count of labels that are
 * out and of those that may be. The shop on the living folder must agree with that count exactly
 * in the end; a shop opened on a copy may call labels doubtful, but must stay within the two
 * counts stored with the copy.
 */
import { copyFileSync, existsSync, mkdirSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import type { PrintJobHome, PrintJobReport, PrintResult } from '@bridge/records'
import { jobResult } from '@bridge/testing/jobResult'
import { scratchFolder } from '@/testing/scratchFolder'
import { seededRandom } from '@/testing/seededRandom'
import { createScriptedDesktop } from '../testing/scriptedDesktop'
import type { ScriptedWindow } from '../testing/scriptedWindow'
import { createPrintJobs } from './printJobs'

// Now and then by hand: SEEDS=100 npx vitest run --project node powerCuts
const seeds = Array.from({ length: Number(process.env.SEEDS ?? 1) }, (_, i) => i + 1)
const JOBS = 40
const HOME: PrintJobHome = { path: '/orders/a.bvkp', createdAt: 'monday', cloud: null }
const STOPPED = { status: 'stopped', finishedAt: jobResult.finishedAt } as const

function openShop(folder: string) {
  const window = createScriptedDesktop(folder).shell.openWindow({} as never) as ScriptedWindow
  const windows = { getMainWindow: () => window, setPreviewPrinting() {} }
  // The job service catches journal failures and logs them, so a logged problem has to fail the
  // test here; soft, as a throwing expect would land inside that error handling.
  const log = { error: (...problem: unknown[]) => expect.soft(problem).toEqual([]) }
  const jobs = createPrintJobs({ folder: () => folder, log, windows, cloud: null } as never)

  let loadId = ''

  /** What a page books when it opens the project. */
  async function open() {
    const jobIds = await jobs.claim((loadId = crypto.randomUUID()), HOME)
    const found = (await Promise.all(jobIds.map(jobs.claimedJobs))).flat()
    return {
      jobIds,
      out: sumOf(found.map(({ submittedPieces }) => submittedPieces)),
      doubtful: sumOf(found.map(({ doubtfulPieces = 0 }) => doubtfulPieces)),
    }
  }
  const begin = (job: PrintJobReport) => jobs.begin(window, { ...job, loadId })
  return { ...jobs, begin, open }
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
    /** Labels that are out for sure, and those that may be. */
    let [out, maybeOut] = [0, 0]
    const printed: string[] = []
    const cuts: { folder: string; out: number; maybeOut: number }[] = []

    function cutPower(): void {
      if (below(10) > 0) return
      const cut = { folder: scratchFolder(), out, maybeOut }
      mkdirSync(journalIn(cut.folder))
      for (const name of readdirSync(journalIn(folder))) {
        const path = join(journalIn(folder), name)
        // Node's asynchronous file calls go on in other threads while this loop runs, so a name
        // just listed may be gone by now.
        if (existsSync(path)) copyFileSync(path, join(journalIn(cut.folder), name))
      }
      cuts.push(cut)
    }

    async function print(): Promise<void> {
      const job = { ...jobResult, jobId: crypto.randomUUID() }
      await shop.begin(job)
      let sent = 0
      for (let batch = below(3); batch > 0; batch--) {
        const isOut = below(4) > 0
        // Raised before the send, as a cut in mid-batch may find the label either way: with 7 out,
        // a copy may then count up to 8, sure and doubtful together. Once the answer is in, both
        // counts meet again.
        maybeOut = out + 1
        await shop.sendBatch({ progress: { jobId: job.jobId, pieces: sent + 1 } }, async () => {
          if (isOut) out++
          return { success: isOut, failureReason: isOut ? null : '缺纸' } as PrintResult
        })
        maybeOut = out
        if (!isOut) break
        sent++
      }
      const isEnded = below(4) > 0
      if (isEnded) await shop.end(job.jobId, { ...STOPPED, submittedPieces: sent })
      else await (shop = openShop(folder)).open()
      // An ended job is claimed even with nothing sent; one dropped by the reopening above is
      // claimed only if a batch got out.
      if (isEnded || sent > 0) printed.push(job.jobId)
    }

    mkdirSync(journalIn(folder))
    const timer = setInterval(cutPower)
    onTestFinished(() => clearInterval(timer))
    for (let job = 0; job < JOBS; job++) await print()
    clearInterval(timer)

    expect(await openShop(folder).open()).toEqual({ jobIds: printed, out, doubtful: 0 })
    for (const cut of cuts) {
      const found = await openShop(cut.folder).open()
      expect(found.out).toBeLessThanOrEqual(cut.out)
      expect(found.out + found.doubtful).toBeGreaterThanOrEqual(cut.out)
      expect(found.out + found.doubtful).toBeLessThanOrEqual(cut.maybeOut)
    }
    // Without a single cut the loop above would have checked nothing.
    expect(cuts.length).toBeGreaterThan(0)
  },
)
