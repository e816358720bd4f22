/*
 * Prints label documents through the print desk to a CUPS server and measures three shapes of
 * work: 1,000 labels in one request, 400 in requests of 50, and a single label. The documents are
 * drawn before the first clock starts, so drawing is in none of the times. The large document also
 * goes through a bare browser, which gives the large job a yardstick on the same computer. The
 * fastest rounds, not medians, are held against the limits.
 */
import { setTimeout as delay } from 'node:timers/promises'
import { openHeadlessPage } from '../../scripts/labels/headlessPage'
import { startCups } from '../cups/startCups'
import { openPrintDesk } from '../printing/printDesk'
import type { BenchResult } from './benchResult'
import type { BarcodeJob } from './page/barcodeLabels'
import { openBareBrowser } from '../printing/bareBrowser'

const LABELS = 1000
const BATCH = 50
const BATCHES = 8
const ROUNDS = 3
const SINGLE_ROUNDS = 5
const PRINTER = 'TSC_TE244'
/**
 * The 40 by 30 mm of the drawn labels, in thousandths of a millimetre.
 */
const SIZE = { width: 40_000, height: 30_000 }

/**
 * The rates become times for one label below: 60 a second allow 1000 / 60 = 16.7 ms, 30 a second
 * 33.3 ms.
 */
const LIMITS = { jobPerSecond: 60, timesBare: 2, batchesPerSecond: 30, singleMs: 300 }
/** A user needs longer than this to the next print; a spare window is prepared meanwhile. */
const PAUSE_MS = 3000

/** Labels with a barcode and a text, from the page document to the print server. */
export async function benchPrinting(): Promise<BenchResult[]> {
  const cups = await startCups({ printers: [PRINTER] })
  // CUPS clients take their server from this variable; it is set before the desk opens, so that
  // the jobs go to the server started here.
  process.env.CUPS_SERVER = cups.server
  const documents = await drawLabels()
  const desk = openPrintDesk()
  const bare = await openBareBrowser(documents.all)

  async function print(html: string, labels: number) {
    const copies = Array<number>(labels).fill(1)
    const result = await desk.print.printRaster(html, PRINTER, SIZE, copies)
    // A print that failed early would otherwise look like a fast one.
    if (!result.success) throw new Error(`nothing to measure: ${JSON.stringify(desk.logged)}`)
  }
  async function printBatches() {
    for (const batch of documents.batches) await print(batch, BATCH)
  }

  try {
    // Not timed, so that whatever only the first print has to set up stays out of the rounds.
    await print(documents.single, 1)
    const jobMs: number[] = []
    const bareMs: number[] = []
    const batchesMs: number[] = []
    const singleMs: number[] = []
    for (let round = 0; round < ROUNDS; round++) {
      await delay(PAUSE_MS)
      jobMs.push(await durationMs(() => print(documents.all, LABELS)))
      bareMs.push(await durationMs(() => bare.takeScreenshots()))
      batchesMs.push(await durationMs(printBatches))
    }
    for (let round = 0; round < SINGLE_ROUNDS; round++) {
      await delay(PAUSE_MS)
      singleMs.push(await durationMs(() => print(documents.single, 1)))
    }
    // Whatever else the computer does only ever slows a round: the fastest one tells the most.
    const job = Math.min(...jobMs)
    const batches = Math.min(...batchesMs)
    const name = `${LABELS} different labels printed in one request`
    return [
      atMost(`${name}: time for one`, job / LABELS, 'ms', 1000 / LIMITS.jobPerSecond),
      atMost(
        `${name}, against the bare browser's screenshots of them`,
        job / Math.min(...bareMs),
        '×',
        LIMITS.timesBare,
      ),
      atMost(
        `labels printed in requests of ${BATCH}: time for one`,
        batches / (BATCH * BATCHES),
        'ms',
        1000 / LIMITS.batchesPerSecond,
      ),
      atMost('a single label printed', Math.min(...singleMs), 'ms', LIMITS.singleMs),
    ]
  } finally {
    await bare.close()
    await desk.end()
    await cups.stop()
  }
}

async function drawLabels() {
  const page = await openHeadlessPage(new URL('page/barcodeLabels.ts', import.meta.url))
  const draw = (start: number, count: number) => {
    // Batch 1 starts at 50 and so holds SKU-10050 to SKU-10099; the batches together repeat the
    // first 400 contents of the large document.
    const contents = Array.from({ length: count }, (_, index) => `SKU-${10_000 + start + index}`)
    const job: BarcodeJob = { contents, widthMm: 40, heightMm: 30, hasText: true }
    return page.call<string>(JSON.stringify(job))
  }
  const batches: string[] = []
  for (let batch = 0; batch < BATCHES; batch++) batches.push(await draw(batch * BATCH, BATCH))
  const documents = { all: await draw(0, LABELS), batches, single: await draw(0, 1) }
  await page.close()
  return documents
}

async function durationMs(work: () => Promise<void>): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

/**
 * A value equal to the limit passes, NaN does not.
 */
function atMost(name: string, value: number, unit: string, limit: number): BenchResult {
  return { name, value, unit, limit, passes: value <= limit }
}
