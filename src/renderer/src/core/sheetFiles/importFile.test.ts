import { readFileSync } from 'node:fs'
import { utils, write, type WorkBook } from '@e965/xlsx'
import { describe, expect, it } from 'vitest'
import { parseImportFile, previewImportSheets } from './importFile'
import type { ImportParseOptions } from './parsedImport'

const encode = (text: string) => new TextEncoder().encode(text)
const sample = (name: string) => readFileSync(new URL(`testing/${name}`, import.meta.url))

function parse(fileName: string, bytes: Uint8Array, options: ImportParseOptions = {}) {
  const { columns, rows, warnings } = parseImportFile({ fileName, bytes }, options)
  return {
    columns: columns.map(({ name }) => name),
    rows,
    warnings: warnings.map(({ detail }) => detail),
  }
}

const EMPTY = { columns: [], rows: [], warnings: ['这个文件里没有数据'] }

describe('a CSV file', () => {
  it.each([
    {
      name: 'keeps texts as they are and pads short rows',
      text: '款号,数量\r\n007, 12 \r\n\r\n"1,5""",3,x\r',
      columns: ['款号', '数量', ''],
      rows: [
        ['007', ' 12 ', ''],
        ['1,5"', '3', 'x'],
      ],
    },
    {
      name: 'takes quotes only at the start of a field',
      text: 'a;b\n5" tag;"two\nlines"+\n',
      columns: ['a', 'b'],
      rows: [['5" tag', 'two\nlines+']],
    },
    {
      name: 'takes the first line for the header even when it is blank',
      text: '\t\n1\t2\n',
      columns: ['', ''],
      rows: [['1', '2']],
    },
    {
      name: 'is one column of names without any delimiter',
      text: '品名',
      columns: ['品名'],
      rows: [],
    },
  ])('$name', ({ text, columns, rows }) => {
    expect(parse('数据.CSV', encode(text))).toEqual({ columns, rows, warnings: [] })
  })

  it('names columns by letters without a header, and those that are empty', () => {
    expect(parse('a.csv', encode('1,,2\n3,,4'), { firstRowIsHeader: false })).toEqual({
      columns: ['A', 'B', 'C'],
      rows: [
        ['1', '', '2'],
        ['3', '', '4'],
      ],
      warnings: ['B 列有 2 行为空'],
    })
  })

  it('is read as GBK when it is no UTF-8, but not against its own mark', () => {
    const gbk = Uint8Array.from([0xbf, 0xee, 0xba, 0xc5, 0x0a, 0x31])
    expect(parse('a.csv', gbk).columns).toEqual(['款号'])
    expect(parse('a.csv', encode('\ufeff款号\n1')).columns).toEqual(['款号'])
    expect(() => parse('a.csv', Uint8Array.from([0xef, 0xbb, 0xbf, ...gbk]))).toThrow(TypeError)
  })

  it('may hold nothing', () => {
    expect([parse('a.csv', encode('')), parse('a.csv', encode(' \n,\n'.trim()))]).toEqual([
      EMPTY,
      EMPTY,
    ])
  })

  it('warns above 50,000 rows and keeps them all', () => {
    const of = (count: number) => parse('a.csv', encode('n\n' + '1\n'.repeat(count)))
    expect(of(50_000).warnings).toEqual([])
    expect(of(50_001)).toMatchObject({
      rows: { length: 50_001 },
      warnings: ['有 50001 行数据，超过 50000 行'],
    })
  })
})

describe('a workbook', () => {
  it.each(['calc.xlsx', 'calc.xls'])('shows the texts of its cells: %s', (name) => {
    expect(parse(name, sample(name))).toEqual({
      columns: ['款号', '条码', '数量', '备注', '日期', '缺货'],
      rows: [
        ['007', '6901234567890', '3', '两\n行', '2026-12-26', ''],
        ['A-2', '6901234567891', '12', '', '', '#N/A'],
      ],
      warnings: [],
    })
  })

  it('is read from the chosen sheet, whose cells may begin anywhere', () => {
    const sheet = (sheetName: string, firstRowIsHeader = true) =>
      parse('a.xlsx', sample('calc.xlsx'), { sheetName, firstRowIsHeader })
    expect(sheet('合并')).toEqual({
      columns: ['甲', '乙'],
      rows: [['1', '']],
      warnings: ['有 3 处合并单元格', '乙 列有 1 行为空'],
    })
    expect(sheet('合并', false).columns).toEqual(['A', 'B'])
    expect([sheet('空'), sheet('没有这张')]).toEqual([EMPTY, EMPTY])
  })

  it('is no wider than its texts, however far its formats reach', () => {
    const workbook = bookOf([['款号'], ['A1']])
    Object.assign(workbook.Sheets.Sheet1 ?? {}, { '!ref': 'A1:XFD2' })
    const bytes = write(workbook, { type: 'array', bookType: 'xlsx' })
    expect(parse('a.xlsx', new Uint8Array(bytes))).toEqual({
      columns: ['款号'],
      rows: [['A1']],
      warnings: [],
    })
  })

  it.each([
    { name: 'a web page', text: '<table><tr><td>款号</td></tr><tr><td>007</td></tr></table>' },
    { name: 'lines of text', text: '款号\n007' },
  ])('may be $name in GBK that is only called xls', ({ text }) => {
    const [before = '', after = ''] = text.split('款号')
    const gbk = Uint8Array.from([...encode(before), 0xbf, 0xee, 0xba, 0xc5, ...encode(after)])
    expect(parse('库存.xls', gbk)).toMatchObject({ columns: ['款号'], rows: [['007']] })
  })

  it.each([
    { name: 'encrypted', bytes: sample('encrypted.xlsx'), message: /password/i },
    { name: 'cut', bytes: sample('calc.xlsx').subarray(0, 5000), message: /./ },
    { name: 'cut after a few bytes', bytes: sample('calc.xlsx').subarray(0, 10), message: /./ },
    { name: 'a cut xls', bytes: sample('calc.xls').subarray(0, 4000), message: /./ },
    { name: 'a picture', bytes: Uint8Array.from([0xff, 0xd8, 0xff, 0xe0, 0, 16]), message: /./ },
  ])('is refused when it is $name', ({ bytes, message }) => {
    expect(() => parse('a.xlsx', bytes)).toThrow(message)
  })
})

describe('the preview', () => {
  it('holds the first rows of every sheet', () => {
    const names = ['款号', '条码', '数量', '备注', '日期', '缺货']
    const sheets = previewImportSheets({ fileName: 'a.xlsx', bytes: sample('calc.xlsx') })
    expect(sheets).toMatchObject([
      { name: '订单', rows: [names, { length: 6 }, { length: 6 }] },
      { name: '空', rows: [] },
      {
        name: '合并',
        rows: [
          ['甲', '乙'],
          ['1', ''],
        ],
      },
    ])
  })

  it('shows the lines of a CSV file as they are', () => {
    const bytes = encode('a,b\n\n1\n2\n3\n4\n')
    expect(previewImportSheets({ fileName: 'a.csv', bytes })).toEqual([
      { name: 'a.csv', rows: [['a', 'b'], [''], ['1'], ['2'], ['3']] },
    ])
  })
})

function bookOf(rows: string[][]): WorkBook {
  const workbook = utils.book_new()
  utils.book_append_sheet(workbook, utils.aoa_to_sheet(rows), 'Sheet1')
  return workbook
}
