import { expect, it } from 'vitest'
import { jobSubmissionOrder } from '../printJobs/jobTemplates'
import { calcRowCount } from '../quantity/rowCount'
import { planAutoClear } from './planAutoClear'

const TEMPLATES = ['A', 'B'].map((id) => ({ id, name: id }))

it.each([
  { cells: ['3', '2', '4'], sent: 4, expected: '0 1 not-submitted' },
  { cells: ['abc', '', '2'], sent: 2, expected: 'not-printable not-printable 0' },
  { cells: ['5'], multiplier: 2, sent: 6, expected: '2' },
  { cells: ['2'], multiplier: 3, sent: 4, expected: 'indivisible' },
  { cells: ['9', '3'], planned: [2, 3], sent: 3, expected: 'planned-mismatch 2' },
  { cells: ['2', '1'], mode: 'row', sent: 3, expected: 'templates-incomplete not-submitted' },
  { cells: ['2', '1'], mode: 'row', sent: 4, expected: '0 not-submitted' },
  { cells: ['2', '1'], mode: 'template', sent: 5, expected: '0 templates-incomplete' },
  { cells: ['2'], sent: 0, expected: '' },
])('quantities $cells become "$expected" after $sent pieces', (job) => {
  const { cells, multiplier = 1, planned, mode, sent, expected } = job
  const rows = cells.map((cell, index) => ({
    rowId: `r${index}`,
    qtyCellAtStart: cell,
    plannedPieces: planned?.[index] ?? calcRowCount(cell, true, multiplier).count,
  }))
  const submissionOrder = mode
    ? jobSubmissionOrder(rows, TEMPLATES, mode === 'row' ? mode : 'template')
    : undefined
  const plan = planAutoClear({
    rows,
    multiplier,
    submittedPieces: sent,
    submissionOrder,
  })
  const outcomes = plan.rows.map(({ action }) =>
    action.kind === 'keep' ? action.reason : action.target,
  )
  expect(outcomes.join(' ')).toBe(expected)
})
