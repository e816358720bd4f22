import { readFileSync } from 'node:fs'
import { utils, write, type WorkBook } from '@e965/xlsx'
import { describe, expect, it } from 'vitest'
import { parseImportFile, previewImportSheets } from './importFile'
import type { ImportParseOptions } from './parsedImport'

const encode = (text: string) => new TextEncoder().encode(text)
const sample = (name: string) => readFileSync(new URL(`testing/${name}`, import.meta.url))

async function parse(fileName: string, bytes: Uint8Array, options: ImportParseOptions = {}) {
  const { columns, rows, warnings } = await parseImportFile({ fileName, bytes }, options)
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
  ])('$name', async ({ text, columns, rows }) => {
    expect(await parse('数据.CSV', encode(text))).toEqual({ columns, rows, warnings: [] })
  })

  it('names columns by letters without a header, and those that are empty', async () => {
    expect(await parse('a.csv', encode('1,,2\n3,,4'), { firstRowIsHeader: false })).toEqual({
      columns: ['A', 'B', 'C'],
      rows: [
        ['1', '', '2'],
        ['3', '', '4'],
      ],
      warnings: ['B 列有 2 行为空'],
    })
  })

  it('is read as GBK when it is no UTF-8, but not against its own mark', async () => {
    const gbk = Uint8Array.from([0xbf, 0xee, 0xba, 0xc5, 0x0a, 0x31])
    expect((await parse('a.csv', gbk)).columns).toEqual(['款号'])
    expect((await parse('a.csv', encode('\ufeff款号\n1'))).columns).toEqual(['款号'])
    await expect(parse('a.csv', Uint8Array.from([0xef, 0xbb, 0xbf, ...gbk]))).rejects.toThrow(
      TypeError,
    )
  })

  it('may hold nothing', async () => {
    expect(
      await Promise.all([parse('a.csv', encode('')), parse('a.csv', encode('\n,\n'))]),
    ).toEqual([EMPTY, EMPTY])
  })

  it('warns above 50,000 rows and keeps them all', async () => {
    const of = (count: number) => parse('a.csv', encode('n\n' + '1\n'.repeat(count)))
    expect((await of(50_000)).warnings).toEqual([])
    expect(await of(50_001)).toMatchObject({
      rows: { length: 50_001 },
      warnings: ['有 50001 行数据，超过 50000 行'],
    })
  })
})

describe('a workbook', () => {
  it.each(['calc.xlsx', 'calc.xls'])('shows the texts of its cells: %s', async (name) => {
    expect(await parse(name, sample(name))).toEqual({
      columns: ['款号', '条码', '数量', '备注', '日期', '缺货'],
      rows: [
        ['007', '6901234567890', '3', '两\n行', '2026-12-26', ''],
        ['A-2', '6901234567891', '12', '棉 95% 氨纶 5%', '', '#N/A'],
        ...['B1', 'B2', 'B3', 'B4'].map((article) => [article, '', '', '', '', '']),
      ],
      warnings: [],
    })
  })

  it('is read from the chosen sheet, whose cells may begin anywhere', async () => {
    const sheet = (sheetName: string, firstRowIsHeader = true) =>
      parse('a.xlsx', sample('calc.xlsx'), { sheetName, firstRowIsHeader })
    expect(await sheet('合并')).toEqual({
      columns: ['甲', '乙'],
      rows: [['1', '']],
      warnings: ['有 3 处合并单元格', '乙 列有 1 行为空'],
    })
    expect((await sheet('合并', false)).columns).toEqual(['A', 'B'])
    expect(await Promise.all([sheet('空'), sheet('没有这张')])).toEqual([EMPTY, EMPTY])
  })

  it('is no wider than its texts, however far its formats reach', async () => {
    const workbook = bookOf([['款号'], ['A1']])
    Object.assign(workbook.Sheets.Sheet1 ?? {}, { '!ref': 'A1:XFD2' })
    const bytes = write(workbook, { type: 'array', bookType: 'xlsx' })
    expect(await parse('a.xlsx', new Uint8Array(bytes))).toEqual({
      columns: ['款号'],
      rows: [['A1']],
      warnings: [],
    })
  })

  it.each([
    { name: 'a web page', text: '<table><tr><td>款号</td></tr><tr><td>007</td></tr></table>' },
    { name: 'lines of text', text: '款号\n007' },
  ])('may be $name in GBK that is only called xls', async ({ text }) => {
    const [before = '', after = ''] = text.split('款号')
    const gbk = Uint8Array.from([...encode(before), 0xbf, 0xee, 0xba, 0xc5, ...encode(after)])
    expect(await parse('库存.xls', gbk)).toMatchObject({ columns: ['款号'], rows: [['007']] })
  })

  it.each([
    { name: 'encrypted', bytes: sample('encrypted.xlsx'), message: /password/i },
    { name: 'cut', bytes: sample('calc.xlsx').subarray(0, 5000), message: /./ },
    { name: 'cut after a few bytes', bytes: sample('calc.xlsx').subarray(0, 10), message: /./ },
    { name: 'a cut xls', bytes: sample('calc.xls').subarray(0, 4000), message: /./ },
    { name: 'a picture', bytes: Uint8Array.from([0xff, 0xd8, 0xff, 0xe0, 0, 16]), message: /./ },
  ])('is refused when it is $name', async ({ bytes, message }) => {
    await expect(parse('a.xlsx', bytes)).rejects.toThrow(message)
  })
})

describe('the preview', () => {
  it('holds the first rows of every sheet', async () => {
    const sheets = await previewImportSheets({ fileName: 'a.xlsx', bytes: sample('calc.xlsx') })
    const starts = sheets.map(({ name, rows }) => [name, ...rows.map(([cell]) => cell)])
    expect(starts).toEqual([
      ['订单', '款号', '007', 'A-2', 'B1', 'B2'],
      ['空'],
      ['合并', '甲', '1'],
    ])
  })

  it('shows the lines of a CSV file as they are', async () => {
    const bytes = encode('a,b\n\n1\n2\n3\n4\n')
    expect(await previewImportSheets({ fileName: 'a.csv', bytes })).toEqual([
      { name: 'a.csv', rows: [['a', 'b'], [''], ['1'], ['2'], ['3']] },
    ])
  })
})

function bookOf(rows: string[][]): WorkBook {
  const workbook = utils.book_new()
  utils.book_append_sheet(workbook, utils.aoa_to_sheet(rows), 'Sheet1')
  return workbook
}
