/*
 * Checks how many labels a stopped job still owes after later jobs have run. One stopped job is
 * the base of the table, whose cases differ only in the records that follow it; the last test
 * splits one row between two templates.
 */
import { expect, it } from 'vitest'
import type { PrintLog } from '../document/records'
import { loggedJob } from './testing/loggedJob'
import { unsentLabels } from './unsentLabels'

/**
 * The 5 sent pieces fill row a with 4 and leave 1 for row b, so b lacks 5 of its 6. That is the 5
 * from which the cases below count down.
 */
const stopped = loggedJob({ status: 'stopped', rowQuantities: [4, 6], submittedPieces: 5 })
const reprint = (more: Partial<PrintLog>) =>
  loggedJob({ id: 'again', reprintOf: 'log', rowIds: ['b'], ...more })

// Only new pieces lower the rest, and repeated ones count as sent first. In the case that begins
// anew, the first reprint sends 2 of 5 and leaves 3. The second can add only those 3, so its first
// 2 labels are repeats, and as it sends just 2 the rest stays 3. A reprint with 0 new pieces does
// not join the family, so a reprint of it is ignored as well.
it.each<{ name: string; later: PrintLog[]; left: number }>([
  { name: 'what it has not sent', later: [], left: 5 },
  {
    name: 'less than before a part of its rest was printed',
    later: [reprint({ rowQuantities: [3], newPieces: [[3]], submittedPieces: 2 })],
    left: 3,
  },
  {
    name: 'nothing behind a reprint of that reprint',
    later: [
      reprint({ rowQuantities: [5], newPieces: [[5]], submittedPieces: 2 }),
      reprint({ id: 'third', reprintOf: 'again', rowQuantities: [3], submittedPieces: 3 }),
    ],
    left: 0,
  },
  {
    name: 'what its rest has not sent since that began anew',
    later: ['again', 'anew'].map((id) =>
      reprint({ id, rowQuantities: [5], newPieces: [[5]], submittedPieces: 2 }),
    ),
    left: 3,
  },
  {
    name: 'as much when a damaged label was printed again',
    later: [reprint({ rowQuantities: [1], newPieces: [[0]], submittedPieces: 1 })],
    left: 5,
  },
  {
    name: 'as much when the rest of some damaged labels was printed again',
    later: [
      reprint({ rowQuantities: [4], newPieces: [[0]], submittedPieces: 2 }),
      reprint({ id: 'third', reprintOf: 'again', rowQuantities: [2], newPieces: [[2]] }),
    ],
    left: 5,
  },
  {
    name: 'as much when another job has printed the row',
    later: [reprint({ reprintOf: null, rowQuantities: [5] })],
    left: 5,
  },
  {
    name: 'nothing when a new template has printed the rest for a lost one',
    later: [reprint({ templateId: 'new', rowQuantities: [5], newPieces: [[5]] })],
    left: 0,
  },
])('a stopped job has left $name', ({ later, left }) => {
  // The record placed before the stopped job must not matter, since counting begins behind that
  // job.
  const unsent = unsentLabels(stopped, [loggedJob({ id: 'before' }), stopped, ...later])
  expect(['a', 'b'].map((id) => unsent(id, ['tag']))).toEqual([0, left])
})

it('counts each of several templates for itself', () => {
  const submissionOrder = ['tag', 'card'].map((templateId) => {
    return { rowId: 'a', templateId, pieceCount: 4 }
  })
  // The tags take 4 of the 5 pieces and the cards get 1, which leaves 0 and 3.
  const both = { rowIds: ['a'], rowQuantities: [4], submissionOrder, submittedPieces: 5 }
  const templates = submissionOrder.map(({ templateId: id }) => ({ id, name: id }))
  const job = loggedJob({ ...both, templates })
  const unsent = unsentLabels(job, [job])
  expect([unsent('a', ['tag']), unsent('a', ['card'])]).toEqual([0, 3])
})
