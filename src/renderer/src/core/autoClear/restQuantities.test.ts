import { expect, it } from 'vitest'
import { labelBalance } from '../printLogs/labelBalance'
import { loggedJob } from '../printLogs/testing/loggedJob'
import { restQuantityPatches } from './restQuantities'
import { withSheetAsOrder } from './sheetRest'

const CONFIG = { qtyColumnKey: 'A', multiplier: 1 }
const sheetOf = (quantity: string) => ({
  columns: [{ key: 'A' }],
  rows: [{ id: 'a', cells: [quantity] }],
})
const ROW = { rowIds: ['a'], rowQuantities: [24], plannedPieces: 24 }
const job = loggedJob({ ...ROW, id: 'job', submittedPieces: 10 })
const reprintOf = (sent: number, newPieces = 14) =>
  loggedJob({
    id: 'reprint',
    reprintOf: 'job',
    rowIds: ['a'],
    rowQuantities: [14],
    submittedPieces: sent,
    newPieces: [[newPieces]],
  })

it.each([
  { name: 'takes the rest off', sheet: '14', reprint: reprintOf(14), left: '0' },
  { name: 'takes off what was sent of it', sheet: '14', reprint: reprintOf(5), left: '9' },
  {
    name: 'ends a quantity that was never cleared',
    sheet: '24',
    reprint: reprintOf(14),
    left: '0',
  },
  { name: 'keeps what the user has ordered since', sheet: '20', reprint: reprintOf(14) },
  {
    name: 'keeps the quantity when damaged labels are repeated',
    sheet: '14',
    reprint: reprintOf(2, 0),
  },
  {
    name: 'divides by the multiplier',
    sheet: '7',
    multiplier: 2,
    reprint: reprintOf(4),
    left: '5',
  },
  { name: 'keeps what it cannot divide', sheet: '7', multiplier: 2, reprint: reprintOf(5) },
])('$name', ({ sheet, reprint, left, multiplier = 1 }) => {
  const patches = restQuantityPatches(reprint, [job], sheetOf(sheet), { ...CONFIG, multiplier })
  expect(patches.map(({ value }) => value)).toEqual(left === undefined ? [] : [left])
})

it('ends a row of two templates when both have their labels', () => {
  const templates = ['tag', 'card'].map((id) => ({ id, name: id }))
  const order = (tag: number, card: number) => ({
    templates,
    submissionOrder: [
      { rowId: 'a', templateId: 'tag', pieceCount: tag },
      { rowId: 'a', templateId: 'card', pieceCount: card },
    ].filter(({ pieceCount }) => pieceCount > 0),
  })
  const both = loggedJob({ ...ROW, ...order(24, 24), id: 'job', submittedPieces: 30 })
  const rest = (sent: number) => ({ ...reprintOf(sent), ...order(0, 18), newPieces: [[0], [18]] })
  const valuesAfter = (sent: number) =>
    restQuantityPatches(rest(sent), [both], sheetOf('24'), CONFIG).map(({ value }) => value)
  expect([valuesAfter(18), valuesAfter(17)]).toEqual([['0'], []])
  // A reprint of both had left 20 of each: now the next start has to ask.
  const some = { ...reprintOf(8), ...order(4, 4), rowQuantities: [4], newPieces: [[4], [4]] }
  const none = loggedJob({ ...ROW, ...order(24, 24), id: 'job', submittedPieces: 0 })
  const next = { ...rest(20), ...order(20, 20), id: 'next', newPieces: [[20], [20]] }
  const patches = restQuantityPatches(next, [none, some], sheetOf('20'), CONFIG)
  expect(patches.map(({ value }) => value)).toEqual(['24'])
})

it.each([
  { sheet: '14', left: 14 },
  { sheet: '24', left: 14 },
  { sheet: '0', left: 0 },
  { sheet: '20', left: 0 },
])('leaves $left of the job where the sheet says $sheet', ({ sheet, left }) => {
  const balance = withSheetAsOrder(labelBalance([job]), sheetOf(sheet), CONFIG)
  expect(balance.leftOf(job, 'a', 'tag')).toBe(left)
})

/** Of the same row, with another template. */
const onCard = (planned: number) =>
  loggedJob({
    id: `card ${planned}`,
    templateId: 'card',
    rowIds: ['a'],
    rowQuantities: [planned],
    submittedPieces: planned,
  })
const nothing = loggedJob({ id: 'others', rowIds: ['a'], rowQuantities: [0] })

it.each([
  { name: 'has the whole order on cards, too', logs: [onCard(24)], left: 14 },
  { name: 'has other rows printed after that', logs: [onCard(24), nothing], left: 14 },
  { name: 'has the rest on cards', logs: [onCard(14)], left: 0 },
  { name: 'orders anew', logs: [onCard(30)], left: 0 },
])('leaves $left tags to whoever $name', ({ logs, left }) => {
  const balance = withSheetAsOrder(labelBalance([job, ...logs]), sheetOf('0'), CONFIG)
  expect(balance.leftOf(job, 'a', 'tag')).toBe(left)
})
