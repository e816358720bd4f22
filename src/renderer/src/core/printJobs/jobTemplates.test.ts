import { describe, expect, it } from 'vitest'
import { jobSubmissionOrder, readJobTemplateReport } from './jobTemplates'

const ROWS = [3, 0, 2].map((plannedPieces, index) => ({
  rowId: `r${index}`,
  qtyCellAtStart: '',
  plannedPieces,
}))
const templates = ['A', 'B'].map((id) => ({ id, name: id }))

describe('a job with two templates', () => {
  it.each([
    { mode: 'row', order: 'r0A3 r0B3 r2A2 r2B2' },
    { mode: 'template', order: 'r0A3 r2A2 r0B3 r2B2' },
  ] as const)('by $mode sends $order', ({ mode, order }) => {
    const segments = jobSubmissionOrder(ROWS, templates, mode)
    expect(segments.map((segment) => Object.values(segment).join('')).join(' ')).toBe(order)
  })

  it('is read from a report only when the report is whole', () => {
    const submissionOrder = jobSubmissionOrder(ROWS, templates, 'row')
    const report = { templates, multiTemplateMode: 'row', submissionOrder }
    const faults = [
      { templates: templates.slice(1) },
      { multiTemplateMode: 'page' },
      { submissionOrder: [{ rowId: 'r0', templateId: 'A', pieceCount: 0 }] },
    ]
    expect(readJobTemplateReport(report)).toEqual(report)
    expect(faults.map((fault) => readJobTemplateReport({ ...report, ...fault }))).toEqual([
      null,
      null,
      null,
    ])
  })
})
