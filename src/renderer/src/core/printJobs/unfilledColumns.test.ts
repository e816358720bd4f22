import { expect, it } from 'vitest'
import { newElement } from '../templates/newElement'
import { findUnfilledColumns } from './unfilledColumns'

const NAMES = ['品名', '价格', '商品名称', '零售价', '数量']
const columns = NAMES.map((name, index) => {
  return { key: 'ABCDE'[index] ?? '', name, width: 90, isBlank: false }
})
const elements = ['A', 'B'].map((columnKey, index) =>
  newElement(
    'field',
    { x: 1, y: 1 },
    { columnBinding: { columnKey, columnName: NAMES[index] ?? '' } },
    [],
  ),
)
const old = ['羽绒服', '1299', '', '', '2']

it.each([
  {
    name: 'a workbook with other headers, appended',
    rows: [old, old, ['', '', '衬衫', '310', '1'], ['', '', '长裤', '', '1']],
    found: { printed: ['品名', '价格'], filled: ['商品名称', '零售价'], rowIndexes: [2, 3] },
  },
  { name: 'blank cells and nothing instead', rows: [old, ['', '', '', '', '1']], found: null },
  {
    name: 'a column that all rows leave blank',
    rows: [
      ['羽绒服', '', '', '1299', '2'],
      ['衬衫', '', '', '310', '1'],
    ],
    found: null,
  },
  { name: 'a column beside the printed one', rows: [['羽绒服', '9', 'x', '', '2']], found: null },
])('$name', ({ rows, found }) => {
  const sheet = rows.map((cells) => ({ cells }))
  expect(findUnfilledColumns(columns, sheet, [{ elements }])).toEqual(found)
})
