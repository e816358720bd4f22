import { expect, it } from 'vitest'
import {
  placeBehindPrinted,
  readNumberRanges,
  repeatedNumbers,
  withRanges,
  numbersAt,
  joinUsedNumbers,
  type NumberRange,
} from './printedNumbers'
import type { RunningNumber } from './runningNumbers'

const range = (lowest: number, highest: number, prefix = ''): NumberRange => ({
  prefix,
  suffix: '',
  lowest,
  highest,
  step: 1,
})
const number = (more: Partial<RunningNumber> = {}): RunningNumber => ({
  start: 1,
  step: 1,
  increment: 'piece',
  prefix: '',
  suffix: '',
  ...more,
})
/** Of a job with one row. */
const places = (first: number, last: number) => ({ piece: [first, last], row: [0, 0] }) as const

it.each([
  { job: number(), printed: [range(1, 4)], repeated: null },
  { job: number(), printed: [range(1, 7), range(12, 20)], repeated: range(6, 15) },
  { job: number({ start: 101 }), printed: [range(1, 100)], repeated: null },
  { job: number({ prefix: 'B' }), printed: [range(1, 100, 'A')], repeated: null },
  { job: number({ start: 20, step: -1 }), printed: [range(6, 7)], repeated: range(6, 7) },
  { job: number({ increment: 'row' }), printed: [range(1, 4)], repeated: range(1, 1) },
])('of $job.start + $job.step × 5 to 14, $printed repeats $repeated', (example) => {
  expect(repeatedNumbers(example.printed, example.job, places(5, 14))).toEqual(example.repeated)
})

it.each([
  { name: 'goes on from one', step: 1, after: [range(1, 15)] },
  { name: 'leaves numbers out', step: 3, after: [range(1, 5), { ...range(16, 43), step: 3 }] },
])('keeps the numbers of a job that $name', ({ step, after }) => {
  expect(withRanges([range(1, 5)], [numbersAt(number({ step }), places(5, 14))])).toEqual(after)
})

it('joins all that a job lies between, and forgets the oldest of too many', () => {
  const printed = [range(1, 5), range(90, 99, 'A'), range(16, 20)]
  expect(withRanges(printed, [range(6, 15)])).toEqual([range(90, 99, 'A'), range(1, 20)])
  const many = Array.from({ length: 200 }, (_, index) => range(1, 9, `${index}-`))
  expect(withRanges(many, [range(1, 1)])).toEqual([...many.slice(1), range(1, 1)])
})

it.each([
  { numbers: [number()], from: 0, pieceIndex: 15 },
  { numbers: [number()], from: 40, pieceIndex: 40 },
  { numbers: [number({ start: 10.2, step: 0.1 })], from: 0, pieceIndex: 49 },
  { numbers: [number({ start: 20, step: -1 })], from: 5, pieceIndex: 20 },
  { numbers: [number(), number({ start: -10 })], from: 0, pieceIndex: 26 },
  { numbers: [number({ step: 1e-20 })], from: 0, pieceIndex: 0 },
])('finds a start behind 1 to 15 for $numbers from $from on', ({ numbers, from, pieceIndex }) => {
  const place = { pieceIndex: from, rowIndex: 3 }
  expect(placeBehindPrinted([range(1, 15)], numbers, place)).toEqual({ pieceIndex, rowIndex: 3 })
})

it.each([
  { series: 0, next: 15 },
  { series: 1, next: 4 },
])('goes on from the later place of two, or where the user has said since: $next', (example) => {
  const used = (series: number, pieceIndex: number, printed: NumberRange[]) => {
    return { series, next: { pieceIndex, rowIndex: 0 }, printed }
  }
  const [first, then] = [used(0, 15, [range(11, 15)]), used(example.series, 4, [range(1, 4)])]
  const joined = used(example.series, example.next, expect.arrayContaining([range(1, 4)]))
  expect([joinUsedNumbers(first, then), joinUsedNumbers(then, first)]).toEqual([joined, joined])
})

it('reads what is sound of a damaged list', () => {
  const damaged = [
    { ...range(1, 2), prefix: 3 },
    null,
    range(3, 4),
    { ...range(5, 6), lowest: '5' },
  ]
  expect(readNumberRanges(damaged)).toEqual([range(3, 4)])
  expect(readNumberRanges({})).toEqual([])
})
