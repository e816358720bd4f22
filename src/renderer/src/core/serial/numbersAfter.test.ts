import { expect, it } from 'vitest'
import type { PrintLog } from '../document/records'
import { jobSubmissionOrder } from '../printJobs/jobTemplates'
import { loggedJob } from '../printLogs/testing/loggedJob'
import { numbersAfter } from './numbersAfter'

const serial = { version: 1, today: '2026-01-01', pieceOffset: 10, rowOffset: 4 }
const UNNUMBERED = { id: 'plain', elements: [] }

/** Row after row with both templates, or all rows with the first one before the other. */
function together(multiTemplateMode: 'row' | 'template', ...ids: string[]): Partial<PrintLog> {
  const submissionOrder = jobSubmissionOrder(
    [3, 2].map((plannedPieces, row) => ({ rowId: 'ab'[row]!, qtyCellAtStart: '', plannedPieces })),
    ids.map((id) => ({ id, name: id })),
    multiTemplateMode,
  )
  const templates = ids.map((id) => ({ id, name: id }))
  return { templates, multiTemplateMode, submissionOrder, plannedPieces: 10 }
}

it.each<{ what: string; job: Partial<PrintLog>; cleared: unknown; kept: unknown }>([
  { what: 'nothing', job: { submittedPieces: 0 }, cleared: [10, 4], kept: [10, 4] },
  { what: 'one label', job: { submittedPieces: 1 }, cleared: [11, 5], kept: [15, 6] },
  {
    what: 'labels of which some may be out',
    job: { submittedPieces: 1, doubtfulPieces: 3 },
    cleared: [14, 6],
    kept: [15, 6],
  },
  {
    what: 'a row that one of two templates has whole',
    job: { ...together('row', 'tag', 'card'), submittedPieces: 4 },
    cleared: [15, 6],
    kept: [15, 6],
  },
  {
    what: 'two rows with one of two templates, and a label with the other',
    job: { ...together('template', 'tag', 'card'), submittedPieces: 6 },
    cleared: [15, 6],
    kept: [15, 6],
  },
  {
    what: 'labels of two templates that may be out',
    job: { ...together('row', 'tag', 'card'), submittedPieces: 0, doubtfulPieces: 4 },
    cleared: [13, 5],
    kept: [13, 5],
  },
  {
    what: 'a row without numbers and a label that has one',
    job: { ...together('row', 'plain', 'tag'), submittedPieces: 4 },
    cleared: [15, 6],
    kept: [15, 6],
  },
  {
    what: 'labels without numbers',
    job: { submittedPieces: 5, templateId: 'plain' },
    cleared: null,
    kept: null,
  },
  {
    what: 'labels without a quantity to be cleared',
    job: { submittedPieces: 1, qtyColumnKey: '' },
    cleared: [15, 6],
    kept: [15, 6],
  },
  {
    what: 'a reprint',
    job: { submittedPieces: 5, serial: { ...serial, rows: [] } },
    cleared: null,
    kept: null,
  },
])('behind $what numbers go on at $cleared, or $kept where quantities stay', (example) => {
  const { job, cleared, kept } = example
  const rows = { rowIds: ['a', 'b'], rowQuantities: [3, 2], plannedPieces: 5, qtyColumnKey: 'C' }
  const log = loggedJob({ ...rows, serial, ...job })
  const after = [true, false].map((clearsQuantities) =>
    numbersAfter(log, { clearsQuantities, templates: [UNNUMBERED] }),
  )
  expect(after.map((next) => next && Object.values(next))).toEqual([cleared, kept])
})
