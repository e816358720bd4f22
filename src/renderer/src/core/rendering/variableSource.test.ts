import { describe, expect, it } from 'vitest'
import { BARCODE_DEFAULTS, type ElementSource, type VariableSource } from '../document/records'
import { barcodeValue } from './barcodeValue'
import { evaluateVariableSource, type VariableContext } from './variableSource'

const affixes = { prefix: '', suffix: '', emptyBehavior: 'blank' } as const
const noColumn = { ...affixes, columnKey: '', columnName: '' }
const column = (key: string, name: string) => ({ key, name, width: 65, isBlank: false })

const context: VariableContext = {
  columns: [column('A', '品名'), column('B', '价格'), column('C', '颜色')],
  row: { cells: ['羽绒服', ' -0.004 '] },
  pieceIndex: 2,
  rowIndex: 1,
  today: '2024-02-28',
}
const serial = { ...noColumn, mode: 'serial', start: 1, step: 1, padLength: 4 } as const
const lookup = { ...affixes, mode: 'lookup', columnKey: 'A', columnName: '品名' } as const
const batch = { ...noColumn, mode: 'batch', value: 'B-1' } as const

function nested(levels: number): VariableSource {
  if (levels === 0) return batch
  const source = nested(levels - 1)
  return { ...noColumn, mode: 'concat', parts: [{ kind: 'variable', source }] }
}

describe('the text of a source', () => {
  const cases: { name: string; source: ElementSource; text: string; context?: object }[] = [
    { name: 'counts pieces', source: { ...serial, increment: 'piece' }, text: '0003' },
    { name: 'counts rows', source: { ...serial, increment: 'row' }, text: '0002' },
    {
      name: 'counts in tenths without binary dust',
      source: { ...serial, start: 0.1, step: 0.1, padLength: 0, increment: 'piece' },
      text: '0.3',
    },
    {
      name: 'pads behind the sign',
      source: { ...serial, start: -5, step: 0, padLength: 3, increment: 'piece' },
      text: '-005',
    },
    { name: 'takes the own batch text', source: batch, text: 'B-1' },
    {
      name: "takes the job's batch text, even an empty one",
      source: { ...batch, prefix: '批次' },
      text: '',
      context: { batchText: '' },
    },
    {
      name: 'joins parts with their own affixes inside the outer ones',
      source: {
        ...noColumn,
        mode: 'concat',
        prefix: '[',
        suffix: ']',
        parts: [
          { kind: 'column', columnKey: 'A', columnName: '品名' },
          { kind: 'text', value: '/' },
          { kind: 'variable', source: { ...batch, prefix: '(', suffix: ')' } },
          { kind: 'variable', source: { ...batch, value: '', prefix: '(' } },
        ],
      },
      text: '[羽绒服/(B-1)]',
    },
    {
      name: 'looks a cell up',
      source: { ...lookup, mapping: { 羽绒服: 'Down jacket' }, fallback: 'blank' },
      text: 'Down jacket',
    },
    {
      name: 'finds only what the mapping itself holds',
      source: { ...lookup, mapping: {}, fallback: 'original' },
      text: 'constructor',
      context: { row: { cells: ['constructor'] } },
    },
    {
      name: 'leaves a price that is no number as it is',
      source: { ...lookup, mode: 'price', decimals: 2, thousandsSeparator: true },
      text: '羽绒服',
    },
    {
      name: 'drops the affixes of an empty cell',
      source: { ...affixes, mode: 'column', prefix: '颜色：', columnKey: 'C', columnName: '颜色' },
      text: '',
    },
  ]
  it.each(cases)('$name', ({ source, text, context: change }) => {
    expect(evaluateVariableSource(source, { ...context, ...change }).value).toBe(text)
  })
})

it.each([
  ['¥1,299.00', '零售价：¥1299.00'],
  ['¥ 59', '零售价：¥59.00'],
  ['59', '零售价：¥59.00'],
  ['59元', '零售价：59.00元'],
  ['US$ 59.5', '零售价：US$59.50'],
  ['面议', '零售价：¥面议'],
  ['59元起', '零售价：¥59元起'],
])('writes %s with one sign of a currency', (cell, text) => {
  const price = { ...affixes, prefix: '零售价：¥', columnKey: 'B', columnName: '价格' }
  const source = { ...price, mode: 'price', decimals: 2, thousandsSeparator: false } as const
  expect(evaluateVariableSource(source, { ...context, row: { cells: ['', cell] } }).value).toBe(
    text,
  )
})

it('marks a missed lookup and tells of columns found by key or not at all', () => {
  const source: ElementSource = {
    ...noColumn,
    mode: 'concat',
    parts: [
      { kind: 'variable', source: { ...lookup, mapping: {}, fallback: 'mark' } },
      { kind: 'column', columnKey: 'B', columnName: '吊牌价' },
      { kind: 'column', columnKey: 'Z', columnName: '尺码' },
    ],
  }
  expect(evaluateVariableSource(source, context)).toEqual({
    raw: '羽绒服 -0.004 ',
    value: '羽绒服 -0.004 ',
    marked: true,
    bindingNotices: [
      { status: 'byKey', columnKey: 'B', columnName: '吊牌价' },
      { status: 'lost', columnKey: 'Z', columnName: '尺码' },
    ],
  })
})

it('refuses sources that nest too deep', () => {
  expect(evaluateVariableSource(nested(32), context).value).toBe('B-1')
  expect(() => evaluateVariableSource(nested(33), context)).toThrow('变量嵌套不能超过 32 层')
})

it('refuses a serial number longer than any label', () => {
  const source = { ...serial, padLength: 1e7, increment: 'piece' } as const
  expect(() => evaluateVariableSource(source, context)).toThrow('流水号位数不能超过 1000')
})

it('keeps prefix and suffix out of a barcode', () => {
  const source = { ...batch, prefix: 'No. ', suffix: '!' }
  expect(barcodeValue({ type: 'barcode', source }, context)).toBe('B-1')
})

describe('what nobody sees at the ends of a cell', () => {
  const cell = ' \u00A0\uFEFFK 1\t\u200B\r\n'
  const part = { kind: 'column', columnKey: 'A', columnName: '品名' } as const
  const dash = { kind: 'text', value: ' - ' } as const
  const joined: ElementSource = { ...noColumn, mode: 'concat', parts: [part, dash, part] }
  const read: ElementSource = { ...affixes, ...part, mode: 'column' }
  const dataMatrix = { ...BARCODE_DEFAULTS, symbology: 'datamatrix' } as const
  it.each([
    { code: 'a Code 128 leaves it out', type: 'barcode', source: read, value: 'K 1' },
    { code: 'joined cells, too', type: 'barcode', source: joined, value: 'K 1 - K 1' },
    { code: 'a QR Code keeps it', type: 'qrcode', source: read, value: cell },
    {
      code: 'a Data Matrix keeps it',
      type: 'barcode',
      barcode: dataMatrix,
      source: joined,
      value: `${cell} - ${cell}`,
    },
  ] as const)('$code', ({ value, ...element }) => {
    expect(barcodeValue(element, { ...context, row: { cells: [cell] } })).toBe(value)
  })

  it('is no content of a code by itself, and stays in a text', () => {
    const row = { cells: [' \t\n'] }
    const values = (['barcode', 'qrcode', 'field'] as const).map((type) =>
      barcodeValue({ type, barcode: dataMatrix, source: read }, { ...context, row }),
    )
    expect(values).toEqual(['', '', ' \t\n'])
  })
})
