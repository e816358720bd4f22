/*
 * Builds one baseline from a sheet of two rows and asks of altered copies whether replacing them
 * would lose work. The baseline is shared by the cases, which only read it; a last test passes
 * null in its place.
 */
import { expect, it } from 'vitest'
import { createSharedBaseline, sharedHasPendingWork } from './sharedBaseline'

/** A row is its id and its cells, with "|" between them. */
function sheet(rows: string[], names = ['品名', '数量']) {
  // Keys go by position, so the key "B" given to the baseline makes 数量 the quantity column, at
  // index 1. A row such as "a|衬衫" has one cell and so no quantity.
  return {
    columns: names.map((name, index) => ({ key: 'AB'.charAt(index), name })),
    rows: rows.map((row) => row.split('|')).map(([id = '', ...cells]) => ({ id, cells })),
  }
}

const SENT = ['a|衬衫|5', 'b|长裤|']
const baseline = createSharedBaseline('d', 1, 'B', sheet(SENT))

it.each([
  { name: 'sorting', now: sheet(SENT.toReversed()), isWork: false },
  { name: 'cleared quantities', now: sheet(['a|衬衫| 0.00', 'b|长裤|0件']), isWork: false },
  { name: 'missing cells', now: sheet(['a|衬衫', 'b|长裤']), isWork: false },
  { name: 'another quantity', now: sheet(['a|衬衫|3', 'b|长裤|']), isWork: true },
  { name: 'half a number', now: sheet(['a|衬衫|0.', 'b|长裤|']), isWork: true },
  { name: 'another cell cleared', now: sheet(['a||5', 'b|长裤|']), isWork: true },
  { name: 'a row less', now: sheet(['a|衬衫|5']), isWork: true },
  { name: 'another row', now: sheet(['a|衬衫|5', 'c|长裤|']), isWork: true },
  { name: 'a renamed column', now: sheet(SENT, ['货号', '数量']), isWork: true },
])('$name: $isWork', ({ now, isWork }) => {
  expect(sharedHasPendingWork(baseline, now)).toBe(isWork)
})

it('takes any sheet for work when the one that was sent is not known', () => {
  expect(sharedHasPendingWork(null, sheet(SENT))).toBe(true)
})
