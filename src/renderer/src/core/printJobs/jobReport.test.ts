import { expect, it } from 'vitest'
import { jobResult } from '@bridge/testing/jobResult'
import { numbersUsedBy } from './jobReport'

const number = { start: 1, step: 1, prefix: '', suffix: '' }
const serial = { version: 1, today: '2026-01-01', pieceOffset: 10, rowOffset: 4 }

it.each([
  { labels: 'without a number', runningNumbers: [], next: [10, 4] },
  {
    labels: 'numbered by piece',
    runningNumbers: [{ ...number, increment: 'piece' }],
    next: [13, 4],
  },
  { labels: 'numbered by row', runningNumbers: [{ ...number, increment: 'row' }], next: [10, 5] },
])('labels $labels use up no other numbers, and those that may be out do', (example) => {
  const { runningNumbers, next } = example
  const sent = { submittedPieces: 1, doubtfulPieces: 2 }
  const used = numbersUsedBy({ ...jobResult, ...sent, serial, runningNumbers })
  expect([used?.next.pieceIndex, used?.next.rowIndex]).toEqual(next)
})

it.each([
  { sends: 'labels that are out', newPieces: [[0]], series: 0, next: 0 },
  { sends: 'what was missing', newPieces: [[2]], series: 1, next: 32 },
])('a reprint of $sends lets the next job begin at $next', ({ newPieces, series, next }) => {
  const rows = [{ rowId: 'a', qtyCellAtStart: '', plannedPieces: 2 }]
  const origins = [{ rowId: 'a', pieceStart: 30, pieceSpan: 2, rowIndex: 0 }]
  const used = numbersUsedBy({
    ...jobResult,
    rows,
    newPieces,
    submittedPieces: 2,
    numberSeries: 1,
    serial: { ...serial, rows: origins },
    runningNumbers: [{ ...number, increment: 'piece' }],
  })
  expect([used?.series, used?.next.pieceIndex]).toEqual([series, next])
})

it('goes on behind the rest of a row that one template had before the others', () => {
  const rows = ['a', 'b'].map((rowId) => ({ rowId, qtyCellAtStart: '', plannedPieces: 3 }))
  const origins = rows.map(({ rowId }, index) => {
    return { rowId, pieceStart: 3 * index, pieceSpan: 3, rowIndex: index }
  })
  const used = numbersUsedBy({
    ...jobResult,
    rows,
    templates: ['tag', 'card'].map((id) => ({ id, name: id })),
    multiTemplateMode: 'template',
    submissionOrder: [
      { rowId: 'b', templateId: 'tag', pieceCount: 3 },
      { rowId: 'a', templateId: 'card', pieceCount: 3 },
      { rowId: 'b', templateId: 'card', pieceCount: 3 },
    ],
    submittedPieces: 3,
    serial: { ...serial, rows: origins },
    runningNumbers: [{ ...number, increment: 'piece' }],
  })
  expect([used?.next.pieceIndex, used?.printed]).toEqual([
    6,
    [{ prefix: '', suffix: '', lowest: 4, highest: 6, step: 1 }],
  ])
})
