import { read } from '@e965/xlsx'
import { expect, it } from 'vitest'
import { parseImportFile } from './importFile'
import { buildSheetWorkbookBase64, toWorkbookSheetName } from './sheetWorkbook'
import { unzip } from './xlsx/unzip'

it('writes every cell as text, under a name for every column', async () => {
  const base64 = buildSheetWorkbookBase64({
    sheetName: '订单',
    columns: [
      { name: ' 款号', width: 120 },
      { name: ' ', width: 65 },
    ],
    rows: [
      { cells: ['007', '=1+1', 'beyond'] },
      { cells: ['a "b"\r\n<c> & \t'] },
      { cells: ['M&amp;S', '_x0041_'] },
    ],
  })
  const bytes = Uint8Array.from(Buffer.from(base64, 'base64'))
  expect(await parseImportFile({ fileName: 'a.xlsx', bytes }, { sheetName: '订单' })).toMatchObject(
    {
      columns: [{ name: ' 款号' }, { name: 'B' }],
      rows: [
        ['007', '=1+1'],
        ['a "b"\n<c> & \t', ''],
        ['M&amp;S', '_x0041_'],
      ],
    },
  )
  const sheet = read(bytes, { cellStyles: true }).Sheets['订单']
  expect(sheet?.['!cols']?.map(({ wpx = 0 }) => Math.round(wpx))).toEqual([120, 65])
  expect([sheet?.A2, sheet?.B2]).toMatchObject([{ t: 's' }, { t: 's' }])
  // Other programs show an escaped return as it stands in the file.
  const written = (await unzip(bytes))?.find(({ path }) => path.endsWith('sharedStrings.xml'))
  expect(new TextDecoder().decode(written?.content)).toMatch(/a &quot;b&quot;\n&lt;c/)
})

it('needs a column', () => {
  expect(() => buildSheetWorkbookBase64({ sheetName: 'a', columns: [], rows: [] })).toThrow(
    new RangeError('没有列可以导出'),
  )
})

it.each([
  { text: ' 3月/4月: [草稿] ', name: '3月_4月_ _草稿_' },
  { text: 'x'.repeat(40), name: 'x'.repeat(31) },
  { text: `${'x'.repeat(30)}𠮷`, name: 'x'.repeat(30) },
  { text: '  ', name: 'Sheet1' },
  { text: "'a'", name: '_a_' },
  { text: 'History', name: 'History_' },
])('names the sheet $name', ({ text, name }) => {
  expect(toWorkbookSheetName(text)).toBe(name)
})
