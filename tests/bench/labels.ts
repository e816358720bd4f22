import { openHeadlessPage } from '../../scripts/labels/headlessPage'
import { atMost, median, type BenchResult } from './benchResult'
import type { LabelTimes } from './page/renderLabels'

const LABELS_PER_SECOND = 200
const TIMES_AS_FAST = 20

/** Labels with a text, an EAN-13 and a QR Code each, from their data to the page that is printed. */
export async function benchLabels(): Promise<BenchResult[]> {
  const page = await openHeadlessPage(new URL('page/renderLabels.ts', import.meta.url))
  try {
    const { labels, rounds } = await page.call<LabelTimes>()
    const newMs = median(rounds.map((round) => round.newMs / labels))
    const share = median(rounds.map((round) => (100 * round.repeatedMs) / round.newMs))
    return [
      atMost(`${labels} different labels: time for one`, newMs, 'ms', 1000 / LABELS_PER_SECOND),
      atMost(`the same ${labels} labels again`, share, '% of the first time', 100 / TIMES_AS_FAST),
    ]
  } finally {
    await page.close()
  }
}
