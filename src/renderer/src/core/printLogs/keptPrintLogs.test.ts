import { expect, it } from 'vitest'
import { reprintSerialInput } from '../serial/logSerial'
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

it('keeps what was printed of a sheet that holds all products, with its numbers', () => {
  const rowQuantities = Array.from(
    { length: 20_000 },
    (_, index) => ({ 3: 2, 19_000: 3 })[index] ?? 0,
  )
  const serial = { version: 1, today: '2026-10-12', pieceOffset: 100, rowOffset: 7 }
  const job = jobOf(20_000, { serial, rowQuantities, plannedPieces: 5, submittedPieces: 5 })
  const stopped = { ...job, status: 'stopped' as const, submittedPieces: 4 }
  const logs = [job, stopped, ...Array.from({ length: 30 }, () => job)]
  const kept = logs.reduce<typeof logs>((before, log) => keptPrintLogs([...before, log]), [])
  expect(kept[0]).toMatchObject({ rowIds: ['3', '19000'], rowQuantities: [2, 3] })
  const rows = ['19000', '3']
  expect(reprintSerialInput(kept[0]!, rows)).toEqual(reprintSerialInput(job, rows))
  expect([kept[1], kept.at(-1)]).toEqual([stopped, job])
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
