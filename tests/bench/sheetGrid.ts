/*
 * Measures how much work a browser page does for a scroll or a cell edit in a sheet of 20,000 rows
 * and in one of 200. Text commands drive the page, and each duration is the growth of its work
 * counter around one command. Both sheets take turns on the same page, and each kind of step
 * yields two results: the median in the long sheet, and its ratio to the median in the short one.
 */
import { openHeadlessPage, type HeadlessPage } from '../../scripts/labels/headlessPage'
import { atMost, median, type BenchResult } from './benchResult'

const FEW_ROWS = 200
const MANY_ROWS = 20_000
const ROUNDS = 4
const STEPS_PER_ROUND = 25
/** Not counted: the browser compiles the page's code while it first runs. */
const WARM_UP_STEPS = 10
const FRAME_MS = 16
const RATIO_LIMIT = 1.5

type Step = (page: HeadlessPage, index: number) => Promise<number>

const steps: Record<string, Step> = {
  'scroll by a wheel notch': (page) => workOf(page, 'scroll 100'),
  'scroll by a page': (page) => workOf(page, 'scroll 560'),
  'committed cell edit': async (page, index) => {
    // Scrolling and typing come before workOf, so that only the commit is counted. The typed
    // number runs from 2 to 9 and starts again at index 8.
    await page.call('scroll 60')
    await page.call(`type ${2 + (index % 8)}`)
    return workOf(page, 'commit')
  },
}

/** The grid in a long sheet and in a short one. */
export async function benchSheetGrid(): Promise<BenchResult[]> {
  const page = await openHeadlessPage(new URL('page/driveSheetGrid.ts', import.meta.url))
  try {
    const results: BenchResult[] = []
    for (const [name, step] of Object.entries(steps))
      results.push(...(await bench(page, name, step)))
    return results
  } finally {
    await page.close()
  }
}

async function bench(page: HeadlessPage, name: string, step: Step): Promise<BenchResult[]> {
  const few: number[] = []
  const many: number[] = []
  // In turn, so that a busy computer slows both.
  for (let round = 0; round < ROUNDS; round++) {
    few.push(...(await measure(page, FEW_ROWS, step)))
    many.push(...(await measure(page, MANY_ROWS, step)))
  }
  // Each median is taken over 4 × 25 = 100 steps.
  const ratio = median(many) / median(few)
  return [
    atMost(`grid of 20,000 rows, ${name}`, median(many), 'ms', FRAME_MS),
    atMost(`grid of 20,000 rows against 200, ${name}`, ratio, '×', RATIO_LIMIT),
  ]
}

async function measure(page: HeadlessPage, rowCount: number, step: Step): Promise<number[]> {
  await page.call(`open ${rowCount}`)
  const durations: number[] = []
  for (let index = 0; index < WARM_UP_STEPS + STEPS_PER_ROUND; index++) {
    durations.push(await step(page, index))
  }
  // Of 35 steps the first 10 are dropped, which leaves STEPS_PER_ROUND.
  return durations.slice(WARM_UP_STEPS)
}

async function workOf(page: HeadlessPage, command: string): Promise<number> {
  const before = await page.workMs()
  await page.call(command)
  return (await page.workMs()) - before
}
