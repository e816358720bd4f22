/*
 * Checks that three jobs on one row are taken off its quantity in order and that their records are
 * logged in the same order.
 */
import { expect, it } from 'vitest'
import { orderProject } from '@/testing/orderProject'
import { loggedJob } from '../printLogs/testing/loggedJob'
import { NO_JOBS, type JobSum } from './jobSum'
import { withJobs } from './withJobs'

const row = { rowIds: ['row_0'], rowQuantities: [24], plannedPieces: 24 }

it('takes off what each job has sent in its turn, also behind a reprint', () => {
  // One row's cell, as the text before and after a job.
  const changed = (before: string, after: string): JobSum['quantities'] =>
    new Map([['C row_0', [[before, after]]]])
  const stopped = loggedJob({ ...row, id: 'stopped', submittedPieces: 10 })
  const reprint = loggedJob({
    id: 'reprint',
    reprintOf: 'stopped',
    rowIds: ['row_0'],
    rowQuantities: [5],
    submittedPieces: 5,
    newPieces: [[5]],
  })
  const last = loggedJob({ ...row, id: 'last', rowQuantities: [9], submittedPieces: 9 })
  // The cell goes from 24 to 14, then to 9, then to 0. The reprint brings no quantities of its
  // own, so its 5 pieces must come off through its record before the last job's change from 9 can
  // fit.
  const jobs: JobSum[] = [
    { ...NO_JOBS, records: [stopped], quantities: changed('24', '14') },
    { ...NO_JOBS, records: [reprint] },
    { ...NO_JOBS, records: [last], quantities: changed('9', '0') },
  ]
  const project = withJobs(orderProject([['羽绒服', 'SKU-1', '24']]), jobs, {
    clearsQuantities: true,
  })
  expect(project.sheet.rows[0]?.cells[2]).toBe('0')
  expect(project.printLogs.map(({ id }) => id)).toEqual(['stopped', 'reprint', 'last'])
})
