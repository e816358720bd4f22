/*
 * Runs whole files through the import and the preview and compares the texts, warnings and hidden
 * rows that come out. The files are inline texts, saved samples or workbooks written on the spot.
 * To get what the writing library would not produce itself, the helpers at the end unpack a
 * workbook, edit the XML of one part and pack it again; old binary workbooks are patched byte by
 * byte. Errors are expected as rejected promises, while doubtful content only leads to warnings.
 */
import { readFileSync } from 'node:fs'
import { utils, write, type WorkBook } from '@e965/xlsx'
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import { describe, expect, it } from 'vitest'
import { limitRows } from '@/testing/limitRows'
import { parseImportFile, previewImportSheets } from './importFile'
import type { ImportParseOptions } from './parsedImport'

const encode = (text: string) => new TextEncoder().encode(text)
const sample = (name: string) => readFileSync(new URL(`testing/${name}`, import.meta.url))

/**
 * Reduces columns to their names and warnings to their details, so that a case can compare the
 * whole result with plain values. Tests that need `hiddenRows` call `parseImportFile` themselves.
 */
async function parse(fileName: string, bytes: Uint8Array, options: ImportParseOptions = {}) {
  const { columns, rows, warnings } = await parseImportFile({ fileName, bytes }, options)
  return {
    columns: columns.map(({ name }) => name),
    rows,
    warnings: warnings.map(({ detail }) => detail),
  }
}

/**
 * A file without data is no error: it gives no columns and a single warning.
 */
const EMPTY = { columns: [], rows: [], warnings: ['这个文件里没有数据'] }

describe('a CSV file', () => {
  // In the first case the longest row has three fields, so the header gains a nameless third
  // column and 007 an empty third cell. The blank line vanishes, and the carriage return at the
  // end stays out of the last field.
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
      name: 'may guard its codes against being read as numbers',
      text: `款号\n="00123"\n'00124\n"=""00125"""\n'S'`,
      columns: ['款号'],
      rows: [['00123'], ['00124'], ['00125'], [`'S'`]],
    },
    {
      name: 'is one column of names without any delimiter',
      text: '品名',
      columns: ['品名'],
      rows: [],
    },
  ])('$name', async ({ text, columns, rows }) => {
    // The extension is in capitals on purpose; it must be recognised all the same.
    expect(await parse('数据.CSV', encode(text))).toEqual({ columns, rows, warnings: [] })
  })

  // Two empty names out of three or out of two raise the warning, one out of two does not. A
  // `nameless` of 0 stands for no such warning.
  it.each([
    { name: 'a title', text: '秋季订单,,\n品名,条码,数量\n羽绒服,1,2', nameless: 2 },
    { name: 'a blank line', text: ',\n1,2', nameless: 2 },
    { name: 'a header that leaves one name out', text: '品名,\n羽绒服,1', nameless: 0 },
  ])('takes $name for the header, and says what looks like none', async ({ text, nameless }) => {
    const { columns, warnings } = await parse('a.csv', encode(text))
    expect(columns).toEqual(text.split('\n')[0]?.split(','))
    const [warning = ''] = warnings
    expect(warning.includes(`第一行不像表头，有 ${nameless} 列没有列名`)).toBe(nameless > 0)
  })

  it('names columns by letters without a header, and those that are empty', async () => {
    // Without a header the first line counts as data, which is why column B is reported with two
    // empty rows and not one.
    expect(await parse('a.csv', encode('1,,2\n3,,4'), { firstRowIsHeader: false })).toEqual({
      columns: ['A', 'B', 'C'],
      rows: [
        ['1', '', '2'],
        ['3', '', '4'],
      ],
      warnings: ['B 列有 2 行为空'],
    })
  })

  it('is read as its mark says, without one as GBK when it is no UTF-8', async () => {
    // The bytes spell 款号, a line break and 1. A UTF-8 text cannot begin with 0xbf, so strict
    // decoding fails and GBK gets its turn.
    const gbk = Uint8Array.from([0xbf, 0xee, 0xba, 0xc5, 0x0a, 0x31])
    expect((await parse('a.csv', gbk)).columns).toEqual(['款号'])
    expect((await parse('a.csv', encode('\ufeff款号\n1'))).columns).toEqual(['款号'])
    const utf16 = Buffer.from('\ufeff款号\n1', 'utf16le')
    expect((await parse('a.csv', utf16)).columns).toEqual(['款号'])
    // `swap16` turns the bytes round in place, so this big-endian check has to come after the
    // little-endian one. The text is also read under the name of a workbook.
    expect((await parse('库存.xls', utf16.swap16())).columns).toEqual(['款号'])
    // A mark settles the encoding: GBK bytes behind a UTF-8 mark are an error and do not fall back
    // to GBK.
    await expect(parse('a.csv', Uint8Array.from([0xef, 0xbb, 0xbf, ...gbk]))).rejects.toThrow(
      TypeError,
    )
  })

  it('may hold nothing', async () => {
    // The second text has line breaks and a delimiter but no value, and counts as empty too.
    expect(
      await Promise.all([parse('a.csv', encode('')), parse('a.csv', encode('\n,\n'))]),
    ).toEqual([EMPTY, EMPTY])
  })

  it('is refused with more rows than a project file may hold', async () => {
    limitRows(2)
    // Neither the header nor the blank line counts towards the limit of 2.
    expect((await parse('a.csv', encode('款号\n1\n\n2'))).rows).toEqual([['1'], ['2']])
    await expect(parse('a.csv', encode('款号\n1\n2\n3'))).rejects.toThrow('larger than memory')
  })

  it('warns above 50,000 rows and keeps them all', async () => {
    // The warning begins one row above the limit: 50,000 rows pass silently, 50,001 are reported
    // and still kept.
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
    // Both file kinds must give the same result. The cell with an error is emptied, then counted
    // among the 6 empty rows of its column as well.
    expect(await parse(name, sample(name))).toEqual({
      columns: ['款号', '条码', '数量', '备注', '日期', '缺货'],
      rows: [
        ['007', '6901234567890', '3', '两\n行', '2026-12-26', ''],
        ['A-2', '6901234567891', '12', '棉 95% 氨纶 5%', '', ''],
        ...['B1', 'B2', 'B3', 'B4'].map((article) => [article, '', '', '', '', '']),
      ],
      warnings: ['有 1 个单元格显示错误（例如 #N/A），已留空', '缺货 列有 6 行为空'],
    })
  })

  it.each(['order.xlsx', 'order.xls'])('says in every row what is read there: %s', async (name) => {
    const { rows, warnings } = await parse(name, sample(name), { sheetName: '订单' })
    // Name, number and price are expected again in all three rows of the jacket, as if each row
    // had been filled in by itself.
    const [jacket, price] = [['羽绒服', '1001'], '¥1,299.00']
    expect(rows.slice(0, 6)).toEqual([
      [...jacket, 'S', price, '6901234567892', '', '5件'],
      [...jacket, 'M', price, '6901234567908', 'A-1', '6件'],
      [...jacket, 'L', price, '', 'A-2', '12 pcs'],
      ['T恤', '1002', '均码', '59元', '6901234567915', 'A-3', '2件'],
      // A quantity for two rows.
      ['衬衫', '1003', '均码', '¥ 59', '6901234567922', 'A-4', '3'],
      ['裤子', '1004', '均码', '$59.5', '6901234567939', 'A-5', ''],
    ])
    expect(warnings[0]).toContain('有 2 个单元格显示错误')
  })

  it.each([
    { name: 'as they are', edit: (xml: string) => xml },
    {
      name: 'written in another way',
      // Swaps the order of attributes, uses other quotes, writes true for 1, marks visible rows
      // explicitly and adds a namespace prefix. All of this means the same in XML.
      edit: (xml: string) =>
        xml
          .replaceAll(/<row (r="\d+") hidden="1"/g, "<row hidden='true' $1")
          .replaceAll(/<row (?=r)/g, '<row hidden="false" ')
          .replaceAll(/(?<=<\/?)row/g, 'x:row'),
    },
    {
      name: 'without numbers of their own',
      // The cells keep their references here, so the row numbers can still be told from them; the
      // next case removes those as well.
      edit: (xml: string) => xml.replaceAll(/<row r="\d+"/g, '<row'),
    },
    { name: 'without any numbers', edit: (xml: string) => xml.replaceAll(/ r="\w+"/g, '') },
  ])('knows which rows of the chosen sheet are hidden: $name', async ({ edit }) => {
    const workbook = bookOf([['款号'], ['A1'], ['A2']])
    const order = utils.aoa_to_sheet([[], ['订单'], ['A1'], [null], ['A2'], ['A3'], ['A4']])
    const [shown, hidden] = [{}, { hidden: true }]
    // The first sheet hides other rows than the chosen one, so mixing up the two sheets would
    // change the result.
    Object.assign(workbook.Sheets.Sheet1 ?? {}, { '!rows': [shown, hidden, hidden] })
    order['!rows'] = [hidden, hidden, shown, hidden, hidden, shown, hidden]
    utils.book_append_sheet(workbook, order, '订单')
    const file = { fileName: 'a.xlsx', bytes: edited(workbook, 'worksheets/sheet2', edit) }
    // Hidden rows are counted among the imported data rows, from 0. The hidden rows above A1 and
    // the empty hidden row below it have no number; A2 is 1 and A4 is 3.
    expect(await parseImportFile(file, { sheetName: '订单' })).toMatchObject({
      rows: [['A1'], ['A2'], ['A3'], ['A4']],
      hiddenRows: [1, 3],
    })
  })

  it('knows the hidden rows of an old workbook', async () => {
    const bytes = Uint8Array.from(sample('calc.xls'))
    // Looks for the head of a ROW record: type 0x0208, length 16, zero-based row 2. Its option
    // flags lie 16 bytes further on, where 0x20 marks the row as hidden. Below the header that row
    // is data row 1.
    const recordOfRow3 = Buffer.from(bytes).indexOf(Buffer.from([8, 2, 16, 0, 2, 0]))
    bytes[recordOfRow3 + 16] = 0x20
    const { hiddenRows } = await parseImportFile({ fileName: 'calc.xls', bytes }, {})
    expect(hiddenRows).toEqual([1])
  })

  it('takes no row of symbolic links for hidden that has a format of its own', async () => {
    // The F record gives row 2 a format of its own, which must not be mistaken for hiding it.
    const bytes = encode('ID;P\nC;Y1;X1;K"款号"\nF;P0;R2\nC;Y2;X1;K"007"\nE')
    expect(await parseImportFile({ fileName: 'a.xls', bytes }, {})).toMatchObject({
      rows: [['007']],
      hiddenRows: [],
    })
  })

  it('does not repeat a merged note, nor the text of a high row', async () => {
    const workbook = bookOf([['品名', '尺码'], ['衬衫', 'S'], [], ['备注'], [], []])
    // The merge covers A2:A3. Were 衬衫 repeated in A3, the otherwise empty third row would turn
    // into a product; instead it is dropped.
    const high = { s: { r: 1, c: 0 }, e: { r: 2, c: 0 } }
    // The note covers A4:B6 and must appear once, in its first cell, with the second column left
    // empty.
    const note = { s: { r: 3, c: 0 }, e: { r: 5, c: 1 } }
    Object.assign(workbook.Sheets.Sheet1 ?? {}, { '!merges': [high, note] })
    expect((await parse('a.xlsx', xlsxOf(workbook))).rows).toEqual([
      ['衬衫', 'S'],
      ['备注', ''],
    ])
  })

  it('takes a high cell in its first line for the first products only where that is no header', async () => {
    const workbook = bookOf([
      ['条码', '规格'],
      [null, '颜色'],
      ['K1', '红'],
    ])
    // Merges A1:A2, which holds 条码. If the first row is the header, the cell below stays empty,
    // since a column name is no value of a product. Without a header both rows are data and both
    // get the text.
    const high = { s: { r: 0, c: 0 }, e: { r: 1, c: 0 } }
    Object.assign(workbook.Sheets.Sheet1 ?? {}, { '!merges': [high] })
    const firstCells = async (firstRowIsHeader: boolean) =>
      (await parse('a.xlsx', xlsxOf(workbook), { firstRowIsHeader })).rows.map(([cell]) => cell)
    expect(await firstCells(true)).toEqual(['', 'K1'])
    expect(await firstCells(false)).toEqual(['条码', '条码', 'K1'])
  })

  // All three were saved by LibreOffice from one sheet: a row for each of its Chinese formats.
  it.each(['xlsx', 'xls'])('in Chinese formats reads as its program shows it: %s', async (kind) => {
    // But for a whole number as a power of ten.
    const text = sample('chinese.csv')
      .toString()
      .replaceAll(/6\.90E\+0?12/g, '6901234567890')
    // The CSV saved from the same sheet serves as the expected result, so columns, rows and
    // warnings are all compared with what the program itself displayed.
    const shown = await parse('chinese.csv', encode(text))
    expect(await parse(`chinese.${kind}`, sample(`chinese.${kind}`))).toEqual(shown)
  })

  it.each([
    [14, '2024/3/5'],
    [22, '2024/3/5 14:30'],
    [27, '2024年3月'],
    [30, '3-5-24'],
    [31, '2024年3月5日'],
    [32, '14时30分'],
    [35, '下午2时30分00秒'],
    [56, '下午2时30分00秒'],
    [57, '2024年3月'],
    [58, '3月5日'],
  ])('knows the format that has only the number %d', async (id, text) => {
    // The value is 5 March 2024 at 14:30, since 0.604166667 of a day is 14.5 hours.
    const workbook = bookOf([['日期'], [45356.604166667]])
    Object.assign(workbook.Sheets.Sheet1?.A2, { z: '0.00' })
    // The format 0.00 has the built-in number 2. Its number is replaced in the styles and the list
    // of custom formats removed, so that the number alone has to tell the pattern.
    const xlsx = edited(workbook, 'styles', (xml) =>
      xml.replace(/<numFmts.*<\/numFmts>/, '').replace('numFmtId="2"', `numFmtId="${id}"`),
    )
    expect((await parse('a.xlsx', xlsx)).rows).toEqual([[text]])

    const xls = Buffer.from(write(workbook, { type: 'array', bookType: 'xls' }))
    // Finds the cell style record that uses format 2: type 0x00E0, length 20, font 0, format 2.
    // The format number stands 6 bytes in, behind the head and the font.
    const cellStyle = xls.indexOf(Buffer.from([0xe0, 0, 20, 0, 0, 0, 2, 0]))
    xls.writeUInt16LE(id, cellStyle + 6)
    expect((await parse('a.xls', xls)).rows).toEqual([[text]])
  })

  it('is read whatever it says of its title and author', async () => {
    const damaged = Uint8Array.from(sample('calc.xls'))
    // How many properties there are: two billion.
    damaged[6027] = 127
    // The untouched sample is the measure: the false count must neither stop the import nor change
    // a cell.
    expect(await parse('calc.xls', damaged)).toEqual(await parse('calc.xls', sample('calc.xls')))
  })

  it('rounds halves as they are written, not as they are stored', async () => {
    const cents = Array.from({ length: 9900 }, (_, index) => index + 100)
    // The product is computed in binary on purpose, so that many results lie slightly beside the
    // decimal value they stand for.
    const prices = cents.map((price) => [{ t: 'n', v: (price / 100) * 0.85, z: '0.00' }])
    const { rows } = await parse('a.xlsx', xlsxOf(bookOf([['折后价'], ...prices])))
    // The expectation is reckoned in whole cents: 110 times 85 is 9350, a hundredth of it 93.5,
    // rounded 94, so 1.10 becomes 0.94.
    expect(rows).toEqual(cents.map((price) => [(Math.round((price * 85) / 100) / 100).toFixed(2)]))
  })

  it('keeps the entities in the result of a formula', async () => {
    // Turns the shared text in A2 into the stored result of a formula, written directly in the
    // cell.
    const bytes = edited(bookOf([['品牌'], ['x']]), 'worksheets/sheet1', (xml) =>
      xml.replace(/t="s"><v>1</, 't="str"><f>B1</f><v>M&amp;amp;S &lt;&amp;#65;>\n<'),
    )
    // Entities are resolved exactly once: `&amp;amp;` becomes `&amp;` and must not go on to become
    // a bare ampersand.
    expect((await parse('a.xlsx', bytes)).rows).toEqual([['M&amp;S <&#65;>\n']])
  })

  it('keeps its texts in their cells behind an empty one in its short form', async () => {
    // Cells refer to shared texts by position. The empty text is number 1 and 007 number 2, so
    // skipping the short form would leave the cell of 007 pointing at nothing.
    const bytes = edited(
      bookOf([
        ['款号', ''],
        ['', '007'],
      ]),
      'sharedStrings',
      (xml) => xml.replace('<si><t></t></si>', '<si/>'),
    )
    expect((await parse('a.xlsx', bytes)).rows).toEqual([['', '007']])
  })

  it('may count its days from 1904', async () => {
    // Day 0 is 1 January 1904 here, so 2 is 3 January. The elapsed time and the plain number must
    // not be shifted with it. As the only row, these cells come back as column names.
    const cells = ['yyyy/m/d', '[h]:mm', '0'].map((z) => ({ t: 'n', v: 2, z }))
    const workbook = { ...bookOf([cells]), Workbook: { WBProps: { date1904: true } } }
    expect((await parse('a.xlsx', xlsxOf(workbook))).columns).toEqual(['1904/1/3', '48:00', '2'])
  })

  it.each(['A1:A2', 'B3:B3'])('is read whole though it claims to be %s', async (range) => {
    const [columns, ...rows] = [1, 2, 3, 4].map((row) => [`A${row}`, `B${row}`])
    // The cells really fill A1:B4; the declared range is too small in both cases and must not cut
    // anything off.
    const bytes = edited(bookOf([columns ?? [], ...rows]), 'worksheets/sheet1', (xml) =>
      xml.replace('ref="A1:B4"', `ref="${range}"`),
    )
    expect(await parse('a.xlsx', bytes)).toEqual({ columns, rows, warnings: [] })
  })

  it('is refused before it is unpacked to more than memory holds', async () => {
    const bytes = Buffer.from(zipSync({ 'a.xml': [new Uint8Array(1e6), { level: 0 }] }))
    // The last such signature begins the entry's record in the central directory. At offset 10 it
    // holds the compression method, set to 8 for deflate, and at offset 24 the unpacked size,
    // which now claims a billion bytes.
    const entry = bytes.lastIndexOf('PK\x01\x02')
    bytes.writeUInt16LE(8, entry + 10)
    bytes.writeUInt32LE(1e9, entry + 24)
    await expect(parse('a.xlsx', bytes)).rejects.toThrow('larger than memory')
  })

  it.each([
    { name: 'cells', content: '<c><v>1</v></c>'.repeat(8_000_000) },
    { name: 'rows', content: '<row/>'.repeat(31_000_000) },
  ])('is refused with more $name than memory holds', async ({ content }) => {
    // The repeated content packs down to a small archive, so the size of the file gives no
    // warning. Empty rows are refused as well, although they hold no cell.
    const sheet = strToU8(`<worksheet><sheetData>${content}</sheetData></worksheet>`)
    const bytes = zipSync({ 'xl/worksheets/sheet1.xml': [sheet, { level: 1 }] })
    await expect(parse('a.xlsx', bytes)).rejects.toThrow('larger than memory')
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
    // An empty sheet and a name that does not exist both give the empty result instead of an
    // error.
    expect(await Promise.all([sheet('空'), sheet('没有这张')])).toEqual([EMPTY, EMPTY])
  })

  it('is no wider than its texts, however far its formats reach', async () => {
    const workbook = bookOf([['款号'], ['A1']])
    // Claims 16,384 columns, as formatting of whole rows can do, while only column A holds text.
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
    { name: 'symbolic links', text: 'ID;P\nC;Y1;X1;K"款号"\nC;Y2;X1;K"007"\nE' },
  ])('may be $name in GBK that is only called xls', async ({ text }) => {
    const [before = '', after = ''] = text.split('款号')
    // Only 款号 needs GBK bytes. The rest is ASCII, which is the same in UTF-8 and GBK.
    const gbk = Uint8Array.from([...encode(before), 0xbf, 0xee, 0xba, 0xc5, ...encode(after)])
    expect(await parse('库存.xls', gbk)).toMatchObject({ columns: ['款号'], rows: [['007']] })
  })

  it.each([
    { format: 'Short Date', text: '2024/3/5' },
    { format: 'Long Date', text: '2024年3月5日' },
    { format: 'Currency', text: '¥45,356.00' },
    { format: 'Fixed', text: '45356.00' },
  ])('of plain XML may say $format', async ({ format, text }) => {
    // The single row is taken for the header, so the formatted value comes back as a column name.
    // Fixed is not among the names that are translated, so the reader's own format applies.
    const xml = `<?xml version="1.0"?>
      <Workbook xmlns:ss="urn:schemas-microsoft-com:office:spreadsheet">
        <Styles><Style ss:ID="s1"><NumberFormat ss:Format="${format}"/></Style></Styles>
        <Worksheet ss:Name="订单"><Table><Row>
          <Cell ss:StyleID="s1"><Data ss:Type="Number">45356</Data></Cell>
        </Row></Table></Worksheet>
      </Workbook>`
    expect((await parse('库存.xls', encode(xml))).columns).toEqual([text])
  })

  it.each([
    { bookType: 'biff2', codePage: null, name: '款号' },
    { bookType: 'biff5', codePage: 936, name: '款号' },
    { bookType: 'biff5', codePage: 950, name: '遴瘍' },
  ] as const)('$bookType with code page $codePage reads $name', async (file) => {
    const bytes = write(bookOf([['ABCD'], ['007']]), { type: 'buffer', bookType: file.bookType })
    // Four ASCII letters make room for the four bytes of 款号, so no length or offset in the file
    // changes.
    bytes.set([0xbf, 0xee, 0xba, 0xc5], bytes.indexOf('ABCD'))
    const codePageRecord = bytes.indexOf(Buffer.from([0x42, 0, 2, 0]))
    // The record has a head of 4 bytes, then the code page. Under 950 the same bytes are read as
    // Big5 and give other characters; without a number GBK is assumed.
    if (file.codePage) bytes.writeUInt16LE(file.codePage, codePageRecord + 4)
    expect(await parse('库存.xls', bytes)).toMatchObject({ columns: [file.name], rows: [['007']] })
  })

  it.each([
    { name: 'encrypted', bytes: sample('encrypted.xlsx'), message: /password/i },
    { name: 'cut', bytes: sample('calc.xlsx').subarray(0, 5000), message: /./ },
    { name: 'cut after a few bytes', bytes: sample('calc.xlsx').subarray(0, 10), message: /./ },
    { name: 'a cut xls', bytes: sample('calc.xls').subarray(0, 4000), message: /./ },
    { name: 'a picture', bytes: Uint8Array.from([0xff, 0xd8, 0xff, 0xe0, 0, 16]), message: /./ },
  ])('is refused when it is $name', async ({ bytes, message }) => {
    // Each case bears the name a.xlsx, so the content has to decide. Where the pattern is /./, any
    // message will do as long as it is not empty.
    await expect(parse('a.xlsx', bytes)).rejects.toThrow(message)
  })
})

it.each([
  { name: 'a.csv', write: (rows: string[][]) => encode(rows.join('\n')) },
  {
    name: 'a.xlsx',
    // Each row is cut down to its last value, then the first cell is renamed to XFD1. The stray
    // value thus lies far right without thousands of empty cells being written.
    write: (rows: string[][]) =>
      edited(bookOf(rows.map((row) => row.slice(-1))), 'worksheets/sheet1', (xml) =>
        xml.replace('<c r="A1"', '<c r="XFD1"'),
      ),
  },
])('refuses to pad $name out to one stray value far right', async (file) => {
  const stray = [...Array<string>(16_383).fill(''), 'x']
  // Padding 1,301 rows to 16,384 columns would make over 21 million cells out of 1,301 values.
  const bytes = file.write([stray, ...Array.from({ length: 1300 }, () => ['1'])])
  // The message names the column, so that the stray value can be found.
  await expect(parse(file.name, bytes)).rejects.toThrow('column XFD')
})

describe('the preview', () => {
  it.each([
    { name: 'a break before each value', edit: (xml: string) => xml.replaceAll('<v>', '\n<v>') },
    { name: 'other quotes', edit: (xml: string) => xml.replaceAll('t="s"', "t='s'") },
  ])('reads a sheet with $name', async ({ edit }) => {
    const rows = [['款号'], ['A1'], ['A2']]
    const bytes = edited(bookOf(rows), 'worksheets/sheet1', edit)
    // The preview keeps the header among its rows, unlike the import, which turns it into columns.
    expect(await previewImportSheets({ fileName: 'a.xlsx', bytes })).toEqual([
      { name: 'Sheet1', rows },
    ])
  })

  it('holds the first rows of every sheet', async () => {
    const sheets = await previewImportSheets({ fileName: 'a.xlsx', bytes: sample('calc.xlsx') })
    // Puts the name of a sheet before the first cell of each of its rows. The first sheet stops
    // after five rows, and the empty one leaves only its name.
    const starts = sheets.map(({ name, rows }) => [name, ...rows.map(([cell]) => cell)])
    expect(starts).toEqual([
      ['订单', '款号', '007', 'A-2', 'B1', 'B2'],
      ['空'],
      ['合并', '甲', '1'],
    ])
  })

  it('finds a table far below the top, where a picture may be', async () => {
    // Eight empty rows come first. The preview has to skip them, or they would use up its few rows
    // before the table begins.
    const bytes = xlsxOf(bookOf([...Array.from({ length: 8 }, () => []), ['款号'], ['A1']]))
    expect(await previewImportSheets({ fileName: 'a.xlsx', bytes })).toEqual([
      { name: 'Sheet1', rows: [['款号'], ['A1']] },
    ])
  })

  it('shows the lines of a CSV file as they are', async () => {
    const bytes = encode('a,b\n\n1\n2\n3\n4\n')
    // The blank line stays as a row with one empty text, though the import drops it. It also
    // counts towards the five rows, so 4 is no longer shown.
    expect(await previewImportSheets({ fileName: 'a.csv', bytes })).toEqual([
      { name: 'a.csv', rows: [['a', 'b'], [''], ['1'], ['2'], ['3']] },
    ])
  })
})

function xlsxOf(workbook: WorkBook): Uint8Array {
  // With `bookSST` texts go into a shared table. The edits depend on that: they look for cells
  // with `t="s"` and for the part `sharedStrings`.
  return new Uint8Array(write(workbook, { type: 'array', bookType: 'xlsx', bookSST: true }))
}

/** As another program might have written one part of it. */
function edited(workbook: WorkBook, part: string, edit: (xml: string) => string): Uint8Array {
  // The workbook is written first and edited as XML afterwards; the other parts are packed again
  // unchanged. `part` is a path below xl without its extension.
  const parts = unzipSync(xlsxOf(workbook))
  const path = `xl/${part}.xml`
  return zipSync({ ...parts, [path]: strToU8(edit(strFromU8(parts[path] ?? new Uint8Array()))) })
}

function bookOf(rows: unknown[][]): WorkBook {
  const workbook = utils.book_new()
  // The sheet name is fixed, since tests reach into `workbook.Sheets.Sheet1` to add merges, hidden
  // rows or formats before writing.
  utils.book_append_sheet(workbook, utils.aoa_to_sheet(rows), 'Sheet1')
  return workbook
}
