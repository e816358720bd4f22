import { expect, it } from 'vitest'
import { orderProject } from '@/testing/orderProject'
import type { PrintConfig } from '../document/records'
import { withNumbersElsewhere } from './numbersElsewhere'
import type { RunningNumber } from './runningNumbers'
import { readSerialContinuation, readUsedNumbers, withContinuation } from './serialConfig'

const NUMBERED: RunningNumber[] = [
  { start: 1, step: 1, increment: 'piece', prefix: '', suffix: '' },
]
const { printConfig: FRESH } = orderProject([])

const startOf = (config: PrintConfig) => {
  const { enabled, nextPieceIndex } = readSerialContinuation(config)
  return enabled ? nextPieceIndex : 0
}

it('begins behind the labels of others, however often it is asked before the next job', () => {
  const once = withNumbersElsewhere(FRESH, NUMBERED, { total: 5, known: 0 })
  const again = withNumbersElsewhere(once, NUMBERED, { total: 5, known: 0 })
  const later = withNumbersElsewhere(again, NUMBERED, { total: 7, known: 0 })
  expect([once, again, later].map(startOf)).toEqual([5, 5, 7])
})

it.each([
  { name: 'whose numbers go on from job to job', enabled: true, next: 8 },
  { name: 'whose numbers begin anew with each job', enabled: false, next: 0 },
])('leaves out its own labels too, in a project $name', ({ enabled, next }) => {
  const printed = [{ prefix: '', suffix: '', lowest: 1, highest: 8, step: 1 }]
  const used = { ...readUsedNumbers(FRESH), next: { pieceIndex: next, rowIndex: next }, printed }
  const config = withContinuation(FRESH, enabled, used)
  expect(startOf(withNumbersElsewhere(config, NUMBERED, { total: 10, known: 8 }))).toBe(10)
})

it('changes nothing where no number runs, or where nobody else has printed', () => {
  expect(withNumbersElsewhere(FRESH, [], { total: 5, known: 0 })).toBe(FRESH)
  expect(withNumbersElsewhere(FRESH, NUMBERED, { total: 5, known: 5 })).toBe(FRESH)
})
