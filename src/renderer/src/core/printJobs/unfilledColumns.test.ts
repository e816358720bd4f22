/*
 * Runs the search for unfilled columns over small sheets of five columns, with and without known
 * workbook headers. Each case gives its rows, the row ranges of its workbooks if they are known,
 * and the findings expected.
 */
import { expect, it } from 'vitest'
import { newElement } from '../templates/newElement'
import { findUnfilledColumns } from './unfilledColumns'

const NAMES = ['品名', '价格', '商品名称', '零售价', '数量']
const columns = NAMES.map((name, index) => {
  return { key: 'ABCDE'[index] ?? '', name, width: 90, isBlank: false }
})
/**
 * The labels read columns A and B, the indexes 0 and 1. The other three can only turn up as
 * columns filled instead.
 */
const elements = ['A', 'B'].map((columnKey, index) =>
  newElement(
    'field',
    { x: 1, y: 1 },
    { columnBinding: { columnKey, columnName: NAMES[index] ?? '' } },
    [],
  ),
)
const old = ['羽绒服', '1299', '', '', '2']

/**
 * The second row of the other workbook leaves 零售价 blank. It is still reported, because 品名 and 商品名称
 * between them fill each row exactly once.
 */
const cells = {
  other: [
    ['', '', '衬衫', '310', '1'],
    ['', '', '长裤', '', '1'],
  ],
  nameless: ['', '310', '', '', '1'],
}

it.each([
  {
    name: 'a workbook with other headers, appended',
    rows: [old, old, ...cells.other],
    found: [{ printed: ['品名', '价格'], filled: ['商品名称', '零售价'], rowIndexes: [2, 3] }],
  },
  { name: 'blank cells and nothing instead', rows: [old, ['', '', '', '', '1']], found: [] },
  {
    name: 'a column that all rows leave blank',
    rows: [
      ['羽绒服', '', '', '1299', '2'],
      ['衬衫', '', '', '310', '1'],
    ],
    found: [],
  },
  { name: 'a column beside the printed one', rows: [['羽绒服', '9', 'x', '', '2']], found: [] },
  {
    name: 'two workbooks that are known, each without another column',
    rows: [old, cells.nameless, ...cells.other],
    tables: [
      { from: 1, to: 2, headers: ['价格', '数量'] },
      { from: 2, to: 4, headers: ['商品名称', '零售价', '数量'] },
    ],
    found: [
      { printed: ['品名'], filled: [], rowIndexes: [1] },
      { printed: ['品名', '价格'], filled: ['商品名称', '零售价'], rowIndexes: [2, 3] },
    ],
  },
  {
    name: 'a blank cell of a workbook that has the column',
    rows: [old, cells.nameless],
    tables: [{ from: 1, to: 2, headers: ['品名', '价格', '数量'] }],
    found: [],
  },
])('$name', ({ rows, tables = [], found }) => {
  // A range includes its start and excludes its end: from 2 to 4 covers rows 2 and 3. A row in no
  // range gets -1, which matches no workbook, so it is left to the comparison of columns.
  const sheet = rows.map((row, index) => ({
    cells: row,
    table: tables.findIndex(({ from, to }) => from <= index && index < to),
  }))
  const known = tables.map(({ headers }) => headers)
  expect(findUnfilledColumns({ columns, rows: sheet, tables: known }, [{ elements }])).toEqual(
    found,
  )
})
