import { expect, it } from 'vitest'
import { jobResult } from '@bridge/testing/jobResult'
import { numbersAfter } from './jobReport'

const serial = { version: 1, today: '2026-01-01', pieceOffset: 10, rowOffset: 4 }

/** Of jobs that were to print 3 and 2 labels. */
it.each([
  { what: 'nothing', sent: {}, isRestInSheet: false, next: null },
  { what: 'one label', sent: { submittedPieces: 1 }, isRestInSheet: true, next: [11, 5] },
  { what: 'one label', sent: { submittedPieces: 1 }, isRestInSheet: false, next: [15, 6] },
  { what: 'labels in doubt', sent: { doubtfulPieces: 4 }, isRestInSheet: true, next: [14, 6] },
  { what: 'all', sent: { submittedPieces: 5 }, isRestInSheet: true, next: [15, 6] },
])(
  'the next numbers begin at $next behind $what, with the rest in the sheet: $isRestInSheet',
  ({ sent, isRestInSheet, next }) => {
    const after = numbersAfter({ ...jobResult, ...sent, serial }, { isRestInSheet })
    expect(after && Object.values(after)).toEqual(next)
  },
)

it('a reprint takes no number from the next job', () => {
  const report = { ...jobResult, submittedPieces: 5, serial: { ...serial, rows: [] } }
  expect(numbersAfter(report, { isRestInSheet: false })).toBeNull()
})
