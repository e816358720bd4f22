import { expect, it } from 'vitest'
import { recordToRepeat } from './recordToRepeat'
import { loggedJob } from './testing/loggedJob'

const stopped = loggedJob({ id: 'stopped', submittedPieces: 1, status: 'stopped' })

it.each([
  { name: 'the last job', logs: [loggedJob({ id: '1' }), loggedJob({ id: '2' })], found: '2 a b' },
  {
    name: 'the job before a repair',
    logs: [loggedJob(), loggedJob({ id: 'repair', reprintOf: 'log' })],
    found: 'log a b',
  },
  {
    name: 'the job that left its rest to the last one',
    logs: [stopped, loggedJob({ rowIds: ['a'], rowQuantities: [1], submittedPieces: 1 })],
    found: 'stopped a',
  },
  {
    name: 'the last job, where it was another order',
    logs: [stopped, loggedJob({ rowQuantities: [7, 3], submittedPieces: 10 })],
    found: 'log a b',
  },
  {
    name: 'the newest record first, where there are several',
    logs: [loggedJob({ id: '1' }), loggedJob({ id: '2', rowIds: ['b'], rowQuantities: [3] })],
    found: '2 b',
  },
  {
    name: 'nothing, where no label came out',
    logs: [{ ...stopped, submittedPieces: 0 }],
    found: '',
  },
])('finds $name', ({ logs, found }) => {
  const record = recordToRepeat(logs, new Set(['a', 'b', 'c']))
  expect([record?.log.id, ...(record?.rowIds ?? [])].join(' ')).toBe(found)
})
