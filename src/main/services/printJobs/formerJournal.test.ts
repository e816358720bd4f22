import { expect, it } from 'vitest'
import { isPrintJobReport } from '@bridge/checks/printJobReport'
import { jobResult } from '@bridge/testing/jobResult'
import { readFormerReport, readFormerSum } from './formerJournal'

it('reads what earlier versions have left of a power cut', () => {
  const { rows, ...rest } = jobResult
  const lines = [rest, ['r1', 'r2'], ['3', ''], [3, 2], null, null, ['羽绒服']]
  const report = readFormerReport(lines.map((line) => JSON.stringify(line)).join('\n'))
  expect(report).toEqual({ ...rest, rows })
  expect(isPrintJobReport(report)).toBe(true)
  const record = { id: 'job', reprintOf: null, submittedPieces: 5 }
  expect(readFormerSum(JSON.stringify({ records: [record], pieces: 5 }))).toMatchObject([
    { jobId: 'job', purpose: 'print', submittedPieces: 5, rows: [] },
  ])
  expect([readFormerReport(''), readFormerSum('')]).toEqual([null, []])
})
