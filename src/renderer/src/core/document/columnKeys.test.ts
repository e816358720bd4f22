/*
 * Checks that column positions and spreadsheet letters convert into each other, also where a key
 * grows by a letter.
 */
import { expect, it } from 'vitest'
import { columnKeyToIndex, indexToColumnKey } from './columnKeys'

it.each([
  [0, 'A'],
  [25, 'Z'],
  [26, 'AA'],
  [701, 'ZZ'],
  [702, 'AAA'],
  [1.9, 'B'],
  [Infinity, 'A'],
])('column %d is %s', (index, key) => {
  expect(indexToColumnKey(index)).toBe(key)
})

it('knows no column before the first', () => {
  // -0.5 rounds down to -1, so it is refused too.
  expect(() => indexToColumnKey(-0.5)).toThrow(new RangeError('列索引不能为负数'))
})

it('reads every key back', () => {
  const indexes = [0, 25, 26, 51, 52, 701, 702, 18_277]
  expect(indexes.map((index) => columnKeyToIndex(indexToColumnKey(index)))).toEqual(indexes)
})
