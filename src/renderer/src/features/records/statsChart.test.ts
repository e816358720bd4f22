/*
 * Checks chartBars at its limit of 92 days: that many days get a bar each, one more leaves the two
 * days with records.
 */
import { expect, it } from 'vitest'
import { chartBars, recentRange } from './statsChart'

const byDate = [
  { key: '2026-03-02', pieces: 10 },
  { key: '2026-03-30', pieces: 40 },
]

it.each([
  { range: recentRange(92, new Date(2026, 3, 1)), count: 92, isCut: false },
  { range: recentRange(93, new Date(2026, 3, 1)), count: 2, isCut: true },
  { range: { from: '0002-01-01', to: '9999-12-31' }, count: 2, isCut: true },
])('draws $count bars for $range', ({ range, count, isCut }) => {
  const chart = chartBars(byDate, range)
  expect([chart.bars.length, chart.isCut]).toEqual([count, isCut])
  // Days without pieces drop out, leaving 10 / 40 and 40 / 40.
  expect(chart.bars.map(({ ratio }) => ratio).filter(Boolean)).toEqual([0.25, 1])
})
