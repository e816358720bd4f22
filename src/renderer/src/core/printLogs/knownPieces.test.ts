import { expect, it } from 'vitest'
import type { PrintLog } from '../document/records'
import { knownPieces } from './knownPieces'
import { loggedJob } from './testing/loggedJob'

const reprint = { reprintOf: 'log' }

it.each<{ name: string; logs: Partial<PrintLog>[]; known: number }>([
  { name: 'its own jobs', logs: [{}, { submittedPieces: 3 }], known: 8 },
  { name: 'no repeated labels', logs: [{}, reprint], known: 5 },
  {
    name: 'what a reprint has sent for the first time',
    logs: [
      { submittedPieces: 2 },
      { ...reprint, rowQuantities: [0, 3], newPieces: [[0, 3]], submittedPieces: 3 },
    ],
    known: 5,
  },
  { name: 'those of others that its user had read of', logs: [{}, { outBefore: 9 }], known: 14 },
  {
    name: 'none of others that he had read of before the last revision',
    logs: [{ outBefore: 9, isOfRevisionBefore: true }, {}],
    known: 10,
  },
  {
    name: 'all that were out before a job that knew fewer',
    logs: [{}, { outBefore: 0 }],
    known: 10,
  },
])('a copy knows $name', ({ logs, known }) => {
  expect(knownPieces(logs.map(loggedJob))).toBe(known)
})
