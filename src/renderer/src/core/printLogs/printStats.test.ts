/*
 * Checks how jobs are counted by day and by style code, and from when on the records are known.
 * The cases rely on `loggedJob` giving a job of 5 pieces that ends on 12 October in the default
 * zone but still on 11 October in UTC.
 */
import { expect, it } from 'vitest'
import { queryPrintStats } from './printStats'
import { loggedJob } from './testing/loggedJob'

const OCTOBER = { from: '2026-10-01', to: '2026-10-31' }

it.each([
  { query: OCTOBER, days: ['2026-10-12'] },
  { query: { ...OCTOBER, timeZone: 'UTC' }, days: ['2026-10-11'] },
  { query: { from: '2026-10-12', to: '2026-10-12' }, days: ['2026-10-12'] },
  { query: { from: '2026-10-01', to: '2026-10-11' }, days: [] },
])('counts a job on the day of its end in the zone asked for: $query', ({ query, days }) => {
  // An end that is no time belongs to no day, so the second job adds nothing.
  const { byDate } = queryPrintStats([loggedJob(), loggedJob({ finishedAt: '昨天' })], query)
  expect(byDate).toEqual(days.map((key) => ({ key, pieces: 5 })))
})

it('groups what was sent by the style code of its time, else by that of today', () => {
  const rowSnapshots = [
    { rowId: 'a', styleCode: ' 乙 ', sku: '' },
    { rowId: 'b', styleCode: '', sku: '' },
  ]
  // Row b of the first job has an empty code in its snapshot, which is not looked up again: its 3
  // pieces are in the total of 8 but in no group.
  const logs = [loggedJob({ rowSnapshots }), loggedJob({ status: 'stopped', submittedPieces: 3 })]
  const groupValueByRowId = (id: string) => (id === 'a' ? '乙' : '甲')
  expect(queryPrintStats(logs, { ...OCTOBER, groupValueByRowId })).toMatchObject({
    totalPieces: 8,
    byGroup: [
      { key: '甲', pieces: 1 },
      { key: '乙', pieces: 4 },
    ],
  })
})

// At 100 records older ones may have been dropped. That matters only to a range that starts no
// later than the oldest one's day.
it.each([
  { jobs: 99, query: OCTOBER, knownSince: null },
  { jobs: 100, query: OCTOBER, knownSince: loggedJob().finishedAt },
  { jobs: 100, query: { ...OCTOBER, from: '2026-10-12' }, knownSince: loggedJob().finishedAt },
  { jobs: 100, query: { ...OCTOBER, from: '2026-10-13' }, knownSince: null },
])('with $jobs records, counts $query from $knownSince on', ({ jobs, query, knownSince }) => {
  const logs = Array.from({ length: jobs }, () => loggedJob())
  expect(queryPrintStats(logs, query)).toMatchObject({ knownSince })
})

it('refuses a range that runs backwards', () => {
  expect(() => queryPrintStats([], { from: OCTOBER.to, to: OCTOBER.from })).toThrow(
    '统计日期范围无效',
  )
})
