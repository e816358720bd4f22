import type { MmRect } from '@/core/geometry/mmRect'
import { resolveMove } from '@/core/geometry/resolveMove'
import { atMost, median, type BenchResult } from './benchResult'

const ELEMENTS = 300
const STEPS = 2000
const LIMIT_MS = 1

/** What one movement of the pointer costs while an element of a very full label is dragged. */
export async function benchDesignerDrag(): Promise<BenchResult[]> {
  const others = Array.from({ length: ELEMENTS - 1 }, (_, i): MmRect => ({
    x: (i % 20) * 4.7,
    y: Math.floor(i / 20) * 6.3,
    width: 3.1 + (i % 7),
    height: 2.2 + (i % 5),
  }))
  const origin = { x: 10, y: 10, width: 12, height: 5 }
  const context = { others, canvas: { width: 100, height: 100 }, safeMargin: 2, enabled: true }

  const durations = Array.from({ length: STEPS }, (_, step) => {
    const start = performance.now()
    resolveMove(origin, { x: step * 0.03, y: step * 0.02 }, context)
    return performance.now() - start
  })
  const name = `template of ${ELEMENTS} elements: one step of a drag`
  return [atMost(name, median(durations), 'ms', LIMIT_MS)]
}
