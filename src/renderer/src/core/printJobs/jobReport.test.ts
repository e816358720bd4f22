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
  { labels: 'of an earlier version', runningNumbers: undefined, next: [13, 5] },
])('labels $labels use up no other numbers, and those that may be out do', (example) => {
  const { runningNumbers, next } = example
  const sent = { submittedPieces: 1, doubtfulPieces: 2 }
  const used = numbersUsedBy({ ...jobResult, ...sent, serial, runningNumbers })
  expect([used?.next.pieceIndex, used?.next.rowIndex]).toEqual(next)
})
