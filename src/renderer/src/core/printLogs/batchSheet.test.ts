/*
 * Covers the gaps in a batch sheet's rows and the two ways a record's time is written.
 */
import { expect, it } from 'vitest'
import { buildBatchSheetRows } from './batchSheet'
import { batchStamp, formatStartedAt } from './recordTimes'
import { loggedJob } from './testing/loggedJob'

it('leaves empty what the record does not tell', () => {
  // The first row has a quantity but no snapshot, the second the reverse. A quantity of 0 is told
  // and stays "0".
  const log = loggedJob({
    rowQuantities: [0],
    rowSnapshots: [{ rowId: 'b', styleCode: 'K1', sku: 'S1' }],
  })
  expect(buildBatchSheetRows({ log })).toEqual([
    { styleCode: '', sku: '', quantity: '0', printedAt: log.finishedAt },
    { styleCode: 'K1', sku: 'S1', quantity: '', printedAt: log.finishedAt },
  ])
})

it('writes times as the clock on the wall shows them', () => {
  // Month 2 is March. The date is made in local time, so the expected 09:05 holds in whatever zone
  // the test runs.
  const time = new Date(2026, 2, 5, 9, 5).toISOString()
  expect([batchStamp(time), formatStartedAt(time), formatStartedAt('早上')]).toEqual([
    '20260305-0905',
    '03-05 09:05',
    '早上',
  ])
})
