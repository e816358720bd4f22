import { describe, expect, it } from 'vitest'
import { orderProject } from '@/testing/orderProject'
import type { PrintLog, Project } from '../document/records'
import { loggedJob } from '../printLogs/testing/loggedJob'
import { mergeRevision } from './mergeRevision'
import { goesOnFrom, handedOver, withOwnQuantities } from './handedOver'

const ROWS = ['羽绒服', '衬衫', '长裤']

/** Its rows are "row_0" to "row_2". */
function copy(quantities: readonly string[], printLogs: PrintLog[] = []): Project {
  return {
    ...orderProject(ROWS.map((name, row) => [name, name, quantities[row] ?? ''])),
    printLogs,
  }
}

function job(rowQuantities: number[], submittedPieces: number, more: Partial<PrintLog> = {}) {
  const rowIds = rowQuantities.map((_, row) => `row_${row}`)
  const plannedPieces = rowQuantities.reduce((sum, pieces) => sum + pieces, 0)
  return loggedJob({ rowIds, rowQuantities, plannedPieces, submittedPieces, ...more })
}

const quantitiesOf = ({ sheet }: Project) => sheet.rows.map(({ cells }) => cells[2])

it.each([
  { name: 'the first to print', jobs: ['a'], earlier: [], isNext: true },
  { name: 'one who took it over', jobs: ['a', 'b'], earlier: ['a'], isNext: true },
  { name: 'one who took it over and printed nothing', jobs: ['a'], earlier: ['a'], isNext: false },
  { name: 'the one before', jobs: ['a'], earlier: ['a', 'b'], isNext: false },
  { name: 'one who printed beside', jobs: ['b'], earlier: ['a'], isNext: false },
])('an order goes on from $name: $isNext', ({ jobs, earlier, isNext }) => {
  const logs = (ids: readonly string[]) => ids.map((id) => loggedJob({ id }))
  expect(goesOnFrom(logs(jobs), logs(earlier))).toBe(isNext)
})

describe('whoever takes a copy over is left with', () => {
  it.each([
    { name: 'the rest of a stopped job', logs: [job([4, 5, 3], 6)], due: ['0', '3', '3'] },
    {
      name: 'the rest of what went on from there',
      logs: [job([4, 5, 3], 6), job([0, 5, 3], 6, { id: 'next' })],
      due: ['4', '0', '2'],
    },
    {
      name: 'nothing that a reprint has sent since',
      logs: [job([4, 5, 3], 6), job([0, 3, 3], 6, { id: 'rest', reprintOf: 'log' })],
      due: ['0', '0', '0'],
    },
    { name: 'a quantity that was typed since', logs: [job([2, 5, 3], 10)], due: ['4', '0', '0'] },
  ])('$name', ({ logs, due }) => {
    expect(
      quantitiesOf(handedOver(copy(['4', '5', '3'], logs), { clearsQuantities: false })),
    ).toEqual(due)
  })
})

it('is left with the ticks of the rows that are not out, where no column says how many', () => {
  const sent = copy(['', '', ''])
  Object.assign(sent.printConfig, { qtyColumnKey: null, rangeMode: 'all' })
  const theirs = { ...sent, printLogs: [job([1, 1, 1], 2)] }
  const due = handedOver(theirs, { clearsQuantities: true })
  const options = { at: '2026-10-12T08:00:00.000Z', clearsQuantities: true, keepsCells: false }
  const { sheet, printConfig } = mergeRevision({ sent, next: sent, copy: due }, options)
  expect(sheet.rows.map(({ checked }) => checked)).toEqual([false, false, true])
  expect(printConfig.rangeMode).toBe('checked')
})

it('takes over what others have printed, and keeps what was typed here beside it', () => {
  const sent = copy(['', '', ''])
  const own = copy(['4', '7', ''])
  const joined = copy(['0', '', '2'], [job([4], 4)])
  expect(quantitiesOf(withOwnQuantities(joined, { own, sent }))).toEqual(['0', '7', '2'])
})
