import { describe, expect, it } from 'vitest'
import {
  columnKeyToIndex,
  frozenCountAfterDelete,
  frozenCountAfterInsert,
  restoreColumnKeyAfterDelete,
  restoreIndexAfterDelete,
  rowRangeAfterDelete,
  rowRangeAfterInsert,
  rowRangeRestoreAfterDelete,
  shiftColumnKeyForDelete,
  shiftColumnKeyForInsert,
  shiftIndexForDelete,
} from '.'

it('brings every index that survives a deletion back to its place', () => {
  const deleted = [7, 1, 3, 3, 0]
  const surviving = [2, 4, 5, 6, 8, 20]
  const shifted = surviving.map((index) => shiftIndexForDelete(index, deleted) ?? NaN)
  expect(shifted).toEqual([0, 1, 2, 3, 4, 16])
  expect(shifted.map((index) => restoreIndexAfterDelete(index, deleted))).toEqual(surviving)
  expect(deleted.map((index) => shiftIndexForDelete(index, deleted))).toEqual(Array(5).fill(null))
})

describe('column keys', () => {
  it('follow their column', () => {
    expect([
      shiftColumnKeyForInsert('C', 1, 24),
      shiftColumnKeyForInsert('A', 1, 1),
      shiftColumnKeyForDelete('C', [2]),
      shiftColumnKeyForDelete('D', [0, 2]),
      restoreColumnKeyAfterDelete('B', [0, 2]),
    ]).toEqual(['AA', 'A', null, 'B', 'D'])
  })

  it.each(['', 'a1', '列'])('leave %j alone', (key) => {
    expect([
      shiftColumnKeyForInsert(key, 0, 1),
      shiftColumnKeyForDelete(key, [0]),
      restoreColumnKeyAfterDelete(key, [0]),
    ]).toEqual([key, key, key])
  })

  it.each([
    ['', '列标不能为空'],
    ['a1', '列标只能由大写字母 A-Z 组成，收到：a1'],
  ])('%j is refused', (key, message) => {
    expect(() => columnKeyToIndex(key)).toThrow(new RangeError(message))
  })
})

it('freezes the columns that were frozen', () => {
  expect([
    frozenCountAfterInsert(2, 2, 1),
    frozenCountAfterInsert(2, 1, 1),
    frozenCountAfterDelete(3, [0, 5, 0]),
  ]).toEqual([2, 3, 2])
})

describe('the print range', () => {
  const range = { start: 5, end: 9 }

  it.each([
    { name: 'moves down', after: rowRangeAfterInsert(range, 3, 2), is: [7, 11] },
    { name: 'grows', after: rowRangeAfterInsert(range, 7, 2), is: [5, 11] },
    { name: 'ignores rows behind it', after: rowRangeAfterInsert(range, 8, 2), is: [5, 9] },
    { name: 'loses its ends', after: rowRangeAfterDelete(range, [3, 7, 7]), is: [5, 7] },
    { name: 'moves up', after: rowRangeAfterDelete(range, [0, 8]), is: [4, 8] },
    { name: 'comes back', after: rowRangeRestoreAfterDelete(range, [0, 4]), is: [7, 11] },
  ])('$name', ({ after, is }) => {
    expect(after).toEqual({ start: is[0], end: is[1] })
  })

  it('stays empty once all its rows are gone', () => {
    const empty = rowRangeAfterDelete({ start: 2, end: 2 }, [0])
    expect(empty).toEqual({ start: 2, end: 1 })
    expect(rowRangeAfterInsert(empty, 0, 3)).toEqual(empty)
    expect(rowRangeRestoreAfterDelete(empty, [0])).toEqual(empty)
  })
})
