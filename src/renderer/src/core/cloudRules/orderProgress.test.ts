/*
 * Checks when an order counts as begun, by comparing sheets in hand with what the office sent. Two
 * sent orders serve as the base: one with a blank quantity, and one with both filled, used for the
 * cases about ticks and ranges.
 */
import { expect, it } from 'vitest'
import { isInWork, sentOrder } from './orderProgress'

const RANGE = { rangeMode: 'checked', rangeStart: 2, rangeEnd: 3 } as const

/** A row is its id and its cells, with "|" between them; "-" before it takes its tick away. */
function sheet(rows: string[], names = ['品名', '数量'], printConfig: object = {}) {
  return {
    columns: names.map((name, index) => ({ key: 'AB'.charAt(index), name })),
    rows: rows.map((row) => {
      // Only the first "-" is removed, so a hyphen inside an unticked row's cells survives, but
      // one in a ticked row would be lost.
      const [id = '', ...cells] = row.replace('-', '').split('|')
      return { id, checked: !row.startsWith('-'), cells }
    }),
    printConfig: { ...RANGE, ...printConfig },
    printLogs: [],
  }
}

const SENT = ['a|衬衫|5', 'b|长裤|']
const sent = sentOrder(sheet(SENT), { ...RANGE, qtyColumnKey: 'B' })
const TWO = ['a|衬衫|5', 'b|长裤|7']
const sentTwo = sentOrder(sheet(TWO), { ...RANGE, qtyColumnKey: 'B' })

// Quantities are compared as text, so ' 0.00' against '5' is a change. The row range 2 to 2 leaves
// a row out and counts as work, while 2 to 3 takes in both rows and does not.
it.each([
  { name: 'sorting', now: sheet(SENT.toReversed()), isWork: false },
  {
    name: 'an order printed to its end',
    now: sheet(['a|衬衫| 0.00', 'b|长裤|000']),
    isWork: true,
  },
  {
    name: 'one whose quantities stay after a print',
    now: { ...sheet(SENT), printLogs: ['a job'] },
    isWork: true,
  },
  { name: 'another quantity', now: sheet(['a|衬衫|3', 'b|长裤|']), isWork: true },
  { name: 'another cell cleared', now: sheet(['a||5', 'b|长裤|']), isWork: true },
  { name: 'a row less', now: sheet(['a|衬衫|5']), isWork: true },
  { name: 'another row', now: sheet(['a|衬衫|5', 'c|长裤|']), isWork: true },
  { name: 'a renamed column', now: sheet(SENT, ['货号', '数量']), isWork: true },
  {
    name: 'a row printed, another left',
    of: sentTwo,
    now: sheet(['a|衬衫|0', TWO[1]!]),
    isWork: true,
  },
  { name: 'a row unticked', of: sentTwo, now: sheet([TWO[0]!, `-${TWO[1]}`]), isWork: true },
  {
    name: 'a row range',
    of: sentTwo,
    now: sheet(TWO, undefined, { rangeMode: 'rows', rangeEnd: 2 }),
    isWork: true,
  },
  {
    name: 'a range of all rows',
    of: sentTwo,
    now: sheet(TWO, undefined, { rangeMode: 'rows' }),
    isWork: false,
  },
])('$name: $isWork', ({ of = sent, now, isWork }) => {
  expect(isInWork(of, now)).toBe(isWork)
})
