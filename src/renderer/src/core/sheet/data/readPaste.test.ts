import { expect, it } from 'vitest'
import { columnKeyToIndex } from '@/core/document/columnKeys'
import { defaultPrintConfig } from '@/core/document/defaultPrintConfig'
import { rangeOf } from '@/core/sheet/cellRange'
import { makeColumns, matchingKey } from './columns'
import { readPaste } from './readPaste'

interface Case {
  name: string
  sheet?: string[]
  codes?: string
  quantities?: string
  isAllOut?: boolean
  /** Those that a filter leaves. */
  shownRows?: number[]
  /** To which the selection reaches. */
  to?: string
  at: string
  /** Each blank cell belongs to the one above it. */
  pasted: string[]
  /** The pasted lines, unless said otherwise. */
  lines?: string[]
  ignoredColumns?: number
  [expected: string]: unknown
}

const YESTERDAY = ['品名,条码,数量,价', '羽绒服,K1,2,599', '长裤,K2,1,199', '合计,-,3,-']
const AGAIN = ['品名,条码,数量,价', '羽绒服,K1,5,499', '长裤,K2,6,199', '合计,-,11,-']
const INSERTED = [',,品名,条码', '红,,羽绒服,K1', '黑,,长裤,K2']
const SIZES = ['款号,尺码,箱数,价', 'T1,S,1,99', 'T1,M,1,99']

it.each<Case>([
  {
    name: 'the same articles, once all is out, are a new order of those with a code',
    isAllOut: true,
    at: 'A1',
    pasted: AGAIN,
    kind: 'ownRows',
    rowIndexes: [0, 1, 2],
    orderedRows: new Set([0, 1]),
  },
  {
    name: 'a sum line is no product, though its word stands among the codes',
    sheet: ['条码,品名,数量,价', 'K1,羽绒服,2,599', '合计,,2,'],
    isAllOut: true,
    at: 'A1',
    pasted: ['条码,品名,数量,价', 'K1,羽绒服,3,599', '合计,,3,'],
    lines: ['条码,品名,数量,价', 'K1,羽绒服,3,599', '合计,*,3,*'],
    kind: 'ownRows',
    rowIndexes: [0, 1],
    orderedRows: new Set([0]),
  },
  {
    name: 'the same articles, while something is due, are corrected',
    at: 'A1',
    pasted: AGAIN,
    kind: 'ownRows',
    rowIndexes: [0, 1, 2],
    orderedRows: null,
  },
  {
    name: 'the same articles without codes leave the ticks alone',
    codes: '',
    isAllOut: true,
    at: 'A2',
    pasted: AGAIN,
    kind: 'ownRows',
    rowIndexes: [0, 1, 2],
    orderedRows: new Set(),
  },
  {
    name: 'the rows in view are no new order of the others',
    shownRows: [0, 2],
    isAllOut: true,
    at: 'A1',
    pasted: AGAIN.toSpliced(2, 1),
    kind: 'ownRows',
    rowIndexes: [0, 2],
    orderedRows: null,
  },
  {
    name: 'other articles in the same sizes are a new table',
    sheet: SIZES,
    at: 'A1',
    pasted: ['款号,尺码,箱数,价', 'T2,S,1,99', 'T2,M,1,99'],
    kind: 'overwrite',
  },
  {
    name: 'other articles under the same numbers are a new table',
    sheet: ['序,款号,颜色,箱数', '1,T1,红,1', '2,T1,蓝,1'],
    at: 'A1',
    pasted: ['序,款号,颜色,箱数', '1,T2,黑,3', '2,T3,白,4'],
    kind: 'overwrite',
  },
  {
    name: 'a table begins below labels with their values, also where these fill its width',
    at: 'A1',
    pasted: [
      '订单',
      '供应商：,甲,单号: ,7',
      '吊牌价,品名,条码,数量',
      '59,衬衫,S1,3',
      '79,短裤,S2,4',
    ],
    lines: ['吊牌价,品名,条码,数量', '59,衬衫,S1,3', '79,短裤,S2,4'],
    kind: 'overwrite',
  },
  {
    name: 'a table with other headers begins below its title',
    at: 'A1',
    pasted: ['订单', '客户,,,电话', '款,货号,件,价', 'T1,S1,3,59'],
    lines: ['款,货号,件,价', 'T1,S1,3,59'],
    kind: 'overwrite',
  },
  {
    name: 'a table keeps its summary, which has headers of the sheet',
    at: 'A1',
    pasted: ['款,货号', 'T1,S1', '品名,数量', '合计,7'],
    kind: 'overwrite',
  },
  {
    name: 'headers below an article, which may have blank cells, belong to no table',
    at: 'A2',
    pasted: ['衬衫,S1,', '品名,条码,数量', '短裤,S2,'],
    kind: 'cells',
    start: { row: 1, col: 0 },
    areOtherProducts: true,
  },
  {
    name: 'columns over those that were inserted stand beside the others',
    sheet: INSERTED,
    at: 'A1',
    pasted: ['颜色,尺码', '红,S', '黑,M'],
    kind: 'columns',
    start: { row: 0, col: 0 },
  },
  {
    name: 'a table that is wider than the inserted columns is a new one',
    sheet: INSERTED,
    at: 'A1',
    pasted: ['款号,尺码,颜色', 'T1,S,红'],
    kind: 'overwrite',
  },
  {
    name: 'a table among the rows, right of the first column, is a new one',
    at: 'B3',
    pasted: ['条码,品名', 'S1,衬衫'],
    kind: 'overwrite',
  },
  {
    name: 'a table whose headers stand below themselves are columns',
    at: 'B3',
    pasted: ['条码,数量', 'K1,5', 'K2,6'],
    kind: 'columns',
    start: { row: 0, col: 1 },
  },
  {
    name: 'a table below the last row adds its rows',
    at: 'B5',
    pasted: ['数量,品名', '3,衬衫'],
    kind: 'append',
  },
  {
    name: 'a single column with its header is one',
    at: 'A1',
    pasted: ['款号', 'T1', 'T2'],
    kind: 'columns',
    start: { row: 0, col: 0 },
  },
  {
    name: 'cells right of the first column are of the same products',
    at: 'C3',
    pasted: ['5,499,甲', '6'],
    lines: ['5,499', '6,'],
    ignoredColumns: 1,
    kind: 'cells',
    start: { row: 2, col: 2 },
    areOtherProducts: false,
  },
  {
    name: 'a single value fills the selection',
    at: 'C2',
    to: 'D3',
    pasted: ['0'],
    lines: ['0,0', '0,0'],
    kind: 'cells',
    start: { row: 1, col: 2 },
    areOtherProducts: false,
  },
  {
    name: 'merged texts are those of all rows below the headers, but for the chosen quantities',
    sheet: SIZES,
    quantities: '箱数',
    at: 'A1',
    pasted: ['数量：7,,,', '款号,价,尺码,箱数', 'T2,99,S,5', ',,M,', ',,,'],
    lines: ['款号,价,尺码,箱数', 'T2,99,S,5', '*,*,M,'],
    kind: 'overwrite',
  },
  {
    name: 'merged texts are those of all rows without headers, too',
    at: 'A2',
    pasted: ['衬衫,S1,3,59', ',S2,,'],
    lines: ['衬衫,S1,3,59', '*,S2,,*'],
    kind: 'cells',
    start: { row: 1, col: 0 },
    areOtherProducts: true,
  },
])('$name', (given) => {
  const { name: _name, sheet = YESTERDAY, codes = '条码', quantities = '数量', ...rest } = given
  const { isAllOut = false, at, to = at, pasted, shownRows, ...expected } = rest
  const [headers = [], ...rows] = sheet.map((line) => line.split(','))
  const columns = makeColumns(headers)
  const copied = pasted.map((line) => line.split(','))
  const cellOf = (key: string) => ({
    row: Number(key.slice(1)) - 1,
    col: columnKeyToIndex(key.charAt(0)),
  })
  const found = {
    columns,
    rows: rows.map((cells, index) => ({ id: `${index}`, checked: true, cells })),
    printConfig: {
      ...defaultPrintConfig(rows.length),
      qtyColumnKey: matchingKey(columns, quantities),
      barcodeColumnKey: matchingKey(columns, codes),
    },
    shownRows: shownRows ?? [...rows.keys()],
    isAllOut: () => isAllOut,
  }
  const block = readPaste(copied, rangeOf(cellOf(at), cellOf(to)), found, (mayRepeat) =>
    copied.map((line, row) =>
      line.map((text, col) => text || (line.some(Boolean) && mayRepeat(row - 1, col) ? '*' : '')),
    ),
  )
  const lines = block.lines.map((line) => line.join())
  expect({ ...block, lines }).toEqual({ ignoredColumns: 0, lines: pasted, ...expected })
})
