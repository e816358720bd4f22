import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import type { Project } from '@/core/document/records'
import { orderProject } from '@/testing/orderProject'
import { openHeadlessPage } from '../../scripts/labels/headlessPage'
import { createSpoolerGate } from '../cups/spoolerGate'
import { startCups } from '../cups/startCups'
import { clickRole, stripMessage } from '../harness/controlBar'
import { shownFile } from '../harness/mainWindow'
import { startProgram } from '../harness/startProgram'
import { atMost, median, type BenchResult } from './benchResult'
import type { RenderedBatches } from './page/renderBatches'

const PRINTER = 'TSC_TE244'
const BATCH = 50
const LABELS = 1000
const LONG_JOB_LABELS = 5000
const ROUNDS = 3
const LIMITS = { timesBare: 1.25, perSecond: 30, growthMb: 10 }

/** From the click to the last batch, against drawing and sending the same labels with nothing between. */
export async function benchDirectPrint(): Promise<BenchResult[]> {
  const project = differentLabels(LABELS)
  const rounds: { jobMs: number; bareMs: number }[] = []
  // Both halves of a round run next to each other, in pages that have seen none of the labels.
  for (let round = 0; round < ROUNDS; round++) {
    const { renderMs, documents } = await renderBare(project)
    await inProgram(project, {}, async (page) => {
      // The first batch of a program also opens its print window.
      await sendBare(page, documents.slice(0, 1))
      const sendMs = await sendBare(page, documents)
      rounds.push({ bareMs: renderMs + sendMs, jobMs: await clickToEnd(page) })
    })
  }
  const name = `${LABELS} different labels from the click to the last batch`
  const timesBare = median(rounds.map(({ jobMs, bareMs }) => jobMs / bareMs))
  const labelMs = median(rounds.map(({ jobMs }) => jobMs)) / LABELS
  return [
    atMost(`${name}, against bare rendering and printing`, timesBare, '×', LIMITS.timesBare),
    atMost(`${name}: time for one`, labelMs, 'ms', 1000 / LIMITS.perSecond),
  ]
}

export async function benchLongJobMemory(): Promise<BenchResult[]> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-gate-'))
  const gate = createSpoolerGate(folder)
  const heapMb: number[] = []
  await inProgram(differentLabels(LONG_JOB_LABELS), { PATH: gate.path }, async (page, takeJob) => {
    const devtools = await page.createCDPSession()
    const lastBatch = LONG_JOB_LABELS / BATCH
    await clickRole(page, 'start-print')
    for (let batch = 1; batch <= lastBatch; batch++) {
      const letPass = await gate.nextBatch()
      if (batch === 10 || batch === lastBatch) {
        await devtools.send('HeapProfiler.collectGarbage')
        heapMb.push((await devtools.send('Runtime.getHeapUsage')).usedSize / 1e6)
      }
      await letPass()
      await takeJob()
    }
    await stripMessage(page, 'completed')
  })
  rmSync(folder, { recursive: true })
  const [tenth = NaN, last = NaN] = heapMb
  const name = `the page's heap over ${LONG_JOB_LABELS} different labels, from the tenth batch to the last`
  return [atMost(name, last - tenth, 'MB', LIMITS.growthMb)]
}

function differentLabels(count: number): Project {
  return orderProject(
    Array.from({ length: count }, (_, index) => [
      `女式羽绒服 ${index}`,
      `SKU-${10_000 + index}`,
      '1',
    ]),
  )
}

async function renderBare(project: Project): Promise<RenderedBatches> {
  const page = await openHeadlessPage(new URL('page/renderBatches.ts', import.meta.url))
  return page
    .call<RenderedBatches>(JSON.stringify({ project, batchSize: BATCH }))
    .finally(page.close)
}

async function inProgram(
  project: Project,
  env: Record<string, string>,
  measure: (page: Page, takeJob: () => Promise<unknown>) => Promise<void>,
): Promise<void> {
  const cups = await startCups({ printers: [PRINTER] })
  const dataFolder = mkdtempSync(join(tmpdir(), 'bench-print-'))
  const path = join(dataFolder, 'order.bvkp')
  const preferences = { printerName: PRINTER, printBatchSize: BATCH }
  writeFileSync(path, JSON.stringify(project))
  writeFileSync(join(dataFolder, 'config.json'), JSON.stringify({ preferences }))
  const program = startProgram({
    files: [path],
    dataFolder,
    env: { ...env, CUPS_SERVER: cups.server },
  })
  try {
    const page = await program.mainPage()
    await shownFile(page, 'order.bvkp')
    await measure(page, cups.takeJob)
  } finally {
    await program.stop()
    await cups.stop()
    await rm(dataFolder, { recursive: true, force: true, maxRetries: 5 })
  }
}

function sendBare(page: Page, documents: readonly string[]): Promise<number> {
  return page.evaluate(
    async (batches, printer, copies) => {
      const start = performance.now()
      for (const html of batches) {
        const answer = await api.print.printRaster(
          html,
          printer,
          { width: 50_000, height: 30_000 },
          copies,
        )
        if (!answer.success) throw new Error(answer.failureReason)
      }
      return performance.now() - start
    },
    documents,
    PRINTER,
    Array<number>(BATCH).fill(1),
  )
}

function clickToEnd(page: Page): Promise<number> {
  return page.evaluate(
    () =>
      new Promise<number>((resolve, reject) => {
        const start = performance.now()
        new MutationObserver(() => {
          if (document.querySelector('[data-state="completed"]')) resolve(performance.now() - start)
          const failure = document.querySelector(
            '[data-state="failed"], [data-role="print-feedback"]',
          )
          if (failure) reject(new Error(failure.textContent))
        }).observe(document.body, { subtree: true, childList: true, attributes: true })
        document.querySelector<HTMLElement>('[data-role="start-print"]')?.click()
      }),
  )
}
