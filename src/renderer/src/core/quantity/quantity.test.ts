/*
 * Covers the quantity rules from a single cell up to the whole sheet: how a text becomes a label
 * count, how counts add up and are updated, which columns are picked, and which barcode texts
 * repeat.
 */
import { describe, expect, it } from 'vitest'
import { findBarcodeColumnKey, findQtyColumnKey } from './columnRules'
import { detectDuplicates } from './duplicates'
import { calcRowCount } from './rowCount'
import { applyDelta, calcTotals } from './totals'

// Every count uses a factor of 2: "3.9" is cut to 3 and gives 6, "1,200" gives 2400. Zero and
// negative numbers are skipped, but 0.5 is abnormal, as are misplaced commas and a number too
// large to be finite.
it.each([
  { kind: 'skipped', cells: ['', ' \u3000', '0', '0.0', '-0', '-2', '-0.5'], count: 0 },
  {
    kind: 'abnormal',
    cells: ['0.5', '.5', '1e3', '1,20', '1200,000', '３', 'abc', '件', '5打', '1 2', '+', '.'],
    count: 0,
  },
  { kind: 'abnormal', cells: ['9'.repeat(400)], count: 0 },
  { kind: 'normal', cells: ['3', ' 3\u00a0', '+3', '003', '3.', '3.9'], count: 6 },
  { kind: 'normal', cells: ['1,200', '1200件', ' +1,200.50 PCS '], count: 2400 },
])('counts $cells as $kind', ({ kind, cells, count }) => {
  // The cell is compared along with its result so that a failure shows which text it was.
  for (const cell of cells)
    expect([cell, calcRowCount(cell, true, 2)]).toEqual([cell, { count, kind }])
})

// Neither the text nor the factor of 5 matters without a quantity column.
it('counts one label for every row of a sheet without quantities', () => {
  expect(calcRowCount('abc', false, 5)).toEqual({ count: 1, kind: 'normal' })
})

// Row 3 is out of range: its 9 adds nothing to the 2 + 3 pieces, yet its kind is still recorded.
describe('totals', () => {
  const rows = [['2'], ['x'], [], ['9'], ['3']]
  const totals = calcTotals(rows, 0, 1, (rowIndex) => rowIndex !== 3)

  it('leave out the rows that are not in range', () => {
    expect(totals).toEqual({
      totalPieces: 5,
      skippedRows: 1,
      abnormalRows: 1,
      counts: [2, 0, 0, 0, 3],
      kinds: ['normal', 'abnormal', 'skipped', 'normal', 'normal'],
    })
  })

  it('change with one row as if all were counted again', () => {
    const changed = applyDelta(totals, 1, calcRowCount('x', true, 1), calcRowCount('5', true, 1))
    const recounted = calcTotals([['2'], ['5'], [], ['9'], ['3']], 0, 1, (index) => index !== 3)
    expect(changed).toEqual(recounted)
  })
})

// 条码 is an earlier rule than 编码, so 产品条码 wins although it is the second column.
it.each([
  { names: ['数量', '打印数量 '], qty: 1, barcode: null },
  { names: ['数量', '单价'], qty: 0, barcode: null },
  { names: ['条码', ' sku码'], qty: null, barcode: 1 },
  { names: ['商品编码', '产品条码'], qty: null, barcode: 1 },
])('finds the columns of $names', ({ names, qty, barcode }) => {
  const columns = names.map((name, index) => ({ key: String(index), name }))
  const keyOf = (index: number | null) => (index === null ? null : String(index))
  expect([findQtyColumnKey(columns), findBarcodeColumnKey(columns)]).toEqual([
    keyOf(qty),
    keyOf(barcode),
  ])
})

// Case and a trailing blank make texts differ; empty texts and a row without cells join no group.
it('groups the rows that share a barcode text exactly', () => {
  const rows = ['a', 'b', '', 'A', 'b', 'a ', 'a', ''].map((cell) => ({ cells: [cell] }))
  expect(detectDuplicates([...rows, { cells: [] }], 0)).toEqual({
    groups: new Map([
      ['a', [0, 6]],
      ['b', [1, 4]],
    ]),
    markedRowIndexes: new Set([0, 1, 4, 6]),
  })
  expect(detectDuplicates(rows, null).groups.size).toBe(0)
})
