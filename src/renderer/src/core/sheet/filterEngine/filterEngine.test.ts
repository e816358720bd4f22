/*
 * Runs sorting, number parsing, value filters and the search for values through the index of the
 * folder, on small tables written in place. The sorting cases give one column and its expected
 * order in both directions. The filter cases share four rows of uneven length, so that missing
 * cells are covered too.
 */
import { describe, expect, it } from 'vitest'
import {
  applyFilters,
  decimalValue,
  getFilteredColumns,
  getUniqueValues,
  matchUniqueValues,
  sortRowsByColumn,
} from '.'

const column = (...texts: string[]) => texts.map((text) => ({ cells: [text] }))

describe('sortRowsByColumn', () => {
  // Descending is not ascending turned round: blank cells stay last and equal keys keep the order
  // of the input. For "007", "7" and "+7.0" that order is the same in both lists.
  it.each([
    {
      name: 'numbers, with blank cells last both ways',
      cells: ['10', '9', '', '  ', '-1', '0.5', '-1.25'],
      asc: ['-1.25', '-1', '0.5', '9', '10', '', '  '],
      desc: ['10', '9', '0.5', '-1', '-1.25', '', '  '],
    },
    {
      name: 'equal numbers keep their order',
      cells: ['007', '7', '+7.0', '-0', '0.00'],
      asc: ['-0', '0.00', '007', '7', '+7.0'],
      desc: ['007', '7', '+7.0', '-0', '0.00'],
    },
    {
      name: 'codes longer than a floating-point number holds',
      cells: ['12345678901234567891', '9999999999999999999', '12345678901234567890'],
      asc: ['9999999999999999999', '12345678901234567890', '12345678901234567891'],
      desc: ['12345678901234567891', '12345678901234567890', '9999999999999999999'],
    },
    {
      name: 'one text makes all cells text',
      cells: ['9', '10', '约10', ''],
      asc: ['10', '9', '约10', ''],
      desc: ['约10', '9', '10', ''],
    },
    {
      name: 'blank cells only',
      cells: [' ', '', '　'],
      asc: [' ', '', '　'],
      desc: [' ', '', '　'],
    },
  ])('$name', ({ cells, asc, desc }) => {
    const sorted = (direction: 'asc' | 'desc') =>
      sortRowsByColumn(column(...cells), 0, direction).map((row) => row.cells[0])
    expect([sorted('asc'), sorted('desc')]).toEqual([asc, desc])
  })

  it('refuses a position that no column can have', () => {
    // The position is checked before any row is read, so even an empty table throws.
    expect(() => sortRowsByColumn([], -1, 'asc')).toThrow('排序列下标必须是非负整数')
  })
})

// Spaces around the number go, the full-width one included. Zeros that carry no value go as well,
// so " +012.50" becomes 12 and 5, and a zero loses its minus sign.
it.each([
  [' +012.50　', { sign: 1, integer: '12', fraction: '5' }],
  ['-.5', { sign: -1, integer: '0', fraction: '5' }],
  ['12.', { sign: 1, integer: '12', fraction: '' }],
  ['-000.0', { sign: 0, integer: '0', fraction: '' }],
])('the number in %j', (text, value) => {
  expect(decimalValue(text)).toEqual(value)
})

it.each(['1e3', '1,000', '３', '.', '+', '', '¥5', '5%', '1 2'])('%j is no number', (text) => {
  expect(decimalValue(text)).toBeNull()
})

describe('value filters', () => {
  // The second row has no cell in column 1, and "Red " keeps its trailing space.
  const rows = [['红', 'S'], ['蓝'], ['红', 'M'], ['Red ', 'S']].map((cells) => ({ cells }))

  it('count each text as it stands, a missing cell as empty', () => {
    expect(getUniqueValues(rows, 1)).toEqual([
      { value: '', count: 1 },
      { value: 'M', count: 1 },
      { value: 'S', count: 2 },
    ])
  })

  it('show the rows that pass every condition with a value', () => {
    // Column 1 lets rows 0, 1 and 3 through, row 1 by its missing cell. Column 0 lets 0, 1 and 2
    // through, as "Red " is not "Red". Rows 0 and 1 pass both. Column 5 has no selected value, so
    // it neither hides a row nor counts as filtered.
    const conditions = new Map(
      [
        { colIndex: 1, selectedValues: new Set(['S', '']) },
        { colIndex: 0, selectedValues: new Set(['红', '蓝', 'Red']) },
        { colIndex: 5, selectedValues: new Set<string>() },
      ].map((condition) => [condition.colIndex, condition]),
    )
    expect([applyFilters(rows, conditions), getFilteredColumns(conditions)]).toEqual([
      [0, 1],
      [1, 0],
    ])
    // Conditions may come as a list as well as a map, and none at all let every row pass.
    expect(applyFilters(rows, [])).toEqual([0, 1, 2, 3])
  })

  it('search all values and show as many as the list holds', () => {
    const values = ['xabx', '', 'AB-1', 'a b'].map((value) => ({ value, count: 1 }))
    // The keyword is trimmed and case is ignored, but a space inside a value counts: "a b" does
    // not contain "ab".
    expect(matchUniqueValues(values, ' Ab ').matched.map(({ value }) => value)).toEqual([
      'xabx',
      'AB-1',
    ])
    const many = Array.from({ length: 1500 }, (_, i) => ({ value: `ab${i}`, count: 1 }))
    // A blank keyword matches all 1504 values. No limit is passed, so the configured one applies:
    // 1000 are shown and 504 are hidden.
    const { matched, shown, hiddenCount } = matchUniqueValues([...many, ...values], '  ')
    expect([matched.length, shown.length, hiddenCount]).toEqual([1504, 1000, 504])
  })
})
