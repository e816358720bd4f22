import { openHeadlessPage } from '../../scripts/labels/headlessPage'
import type { BenchResult } from './benchResult'
import type { LabelTimes } from './page/renderLabels'

const LABELS_PER_SECOND = 200
const TIMES_AS_FAST = 20

/** Labels with a text, an EAN-13 and a QR Code each, from their data to the page that is printed. */
export async function benchLabels(): Promise<BenchResult[]> {
  const page = await openHeadlessPage(new URL('page/renderLabels.ts', import.meta.url))
  try {
    const { labels, newMs, repeatedMs } = await page.call<LabelTimes>()
    // Whatever else the computer does only ever slows a round: the fastest one tells the most.
    const fastestNewMs = Math.min(...newMs)
    const share = (100 * Math.min(...repeatedMs)) / fastestNewMs
    return [
      atMost(
        `${labels} different labels: time for one`,
        fastestNewMs / labels,
        'ms',
        1000 / LABELS_PER_SECOND,
      ),
      atMost(`the same ${labels} labels again`, share, '% of the first time', 100 / TIMES_AS_FAST),
    ]
  } finally {
    await page.close()
  }
}

function atMost(name: string, value: number, unit: string, limit: number): BenchResult {
  return { name, value, unit, limit, passes: value <= limit }
}
