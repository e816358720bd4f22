/*
 * Checks which row ids count as printed for a single logged job whose fields each case overrides.
 */
import { expect, it } from 'vitest'
import { loggedJob } from '../printLogs/testing/loggedJob'
import { printedRowIds } from './linkedColumns'

// With quantities 0 and 3, all three submitted pieces belong to b.
it.each([
  { name: 'with labels', job: {}, printed: ['a', 'b'] },
  { name: 'that a stopped job has reached', job: { submittedPieces: 2 }, printed: ['a'] },
  { name: 'that were due', job: { rowQuantities: [0, 3], submittedPieces: 3 }, printed: ['b'] },
  { name: 'that an older record names', job: { rowQuantities: undefined }, printed: ['a', 'b'] },
])('calls the rows printed $name', ({ job, printed }) => {
  expect([...printedRowIds([loggedJob(job)])]).toEqual(printed)
})
