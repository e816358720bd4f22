import { expect, it } from 'vitest'
import { hasLostRows, keptPrintLogs } from './keptPrintLogs'
import { loggedJob } from './testing/loggedJob'

const jobOf = (rowCount: number, more = {}) =>
  loggedJob({
    rowIds: Array.from({ length: rowCount }, (_, index) => `${index}`),
    rowQuantities: Array.from({ length: rowCount }, () => 1),
    plannedPieces: rowCount,
    submittedPieces: rowCount,
    ...more,
  })
const rowCounts = (...logs: ReturnType<typeof jobOf>[]) =>
  keptPrintLogs(logs).map(({ rowIds }) => rowIds.length)

it('keeps 200,000 rows, those of the newest records', () => {
  const job = jobOf(80_000)
  expect(rowCounts(jobOf(1), job, job, job)).toEqual([0, 0, 80_000, 80_000])
  expect(rowCounts(jobOf(1), jobOf(250_000))).toEqual([0, 250_000])
  const twice = jobOf(110_000, { submissionOrder: Array.from({ length: 220_000 }, () => ({})) })
  expect(rowCounts(twice, jobOf(1))).toEqual([0, 1])
})

it('leaves a record without its rows its times, totals and numbers', () => {
  const serial = { version: 1, today: '2026-10-12', pieceOffset: 100, rowOffset: 7 }
  const rowSnapshots = [{ rowId: 'a', styleCode: '', sku: '' }]
  const lists = { rowSnapshots, newPieces: [[1]] }
  const old = loggedJob({ ...lists, serial: { ...serial, rows: [] } })
  const [kept] = keptPrintLogs([old, jobOf(200_000)])
  expect(kept).toEqual(loggedJob({ rowIds: [], rowQuantities: [], serial }))
  expect([old, kept!].map(hasLostRows)).toEqual([false, true])
})
