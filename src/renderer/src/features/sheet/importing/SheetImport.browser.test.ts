import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { nextTick } from 'vue'
import { scene } from '@/config/scene'
import { useProjectLife } from '@/stores/project/projectLife'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { sheetOf } from '@/stores/sheet/testing/openSheet'
import { useTemplateStore } from '@/stores/template/templateStore'
import { limitRows } from '@/testing/limitRows'
import { byRole, mountComponent } from '@/testing/mountComponent'
import {
  emptySheet,
  excelFileEncrypted,
  excelImportFailed,
  fileCannotOpen,
  sheetTooWide,
  tableTooLarge,
  unexpectedError,
} from '@/utils/errorMessages'
import calcWorkbook from '@/core/sheetFiles/testing/calc.xlsx?url'
import encryptedWorkbook from '@/core/sheetFiles/testing/encrypted.xlsx?url'
import { importFlowTexts } from './importTexts'
import SheetImport from './SheetImport.vue'

type SheetImportInstance = InstanceType<typeof SheetImport>

const SHEET = sheetOf(
  ['款号', '颜色'],
  [
    ['A1', '红'],
    ['A2', '白'],
  ],
)
const MB = 1024 * 1024

const log = vi.fn(async () => {})
beforeEach(() => {
  setActivePinia(createPinia())
  log.mockClear()
})

/** The import as the main window holds it, over a sheet of two rows. */
function openWindow(file: object = {}) {
  vi.stubGlobal('api', { log: { write: log }, file })
  const sheet = useSheetStore()
  sheet.setSheet(SHEET)
  const said: string[] = []
  let files: SheetImportInstance | null = null
  const { change } = mountComponent(SheetImport, {
    isSheetEditing: false,
    onNotice: (text: string) => said.push(text),
    onFailure: (text: string) => text && said.push(text),
    onShowRow: (rowIndex: number) => said.push(`row ${rowIndex}`),
    ref: (instance: SheetImportInstance) => (files = instance),
  })
  if (!files) throw new Error('The import did not open.')
  return { files: files as SheetImportInstance, sheet, said, change }
}

const cells = () => useSheetStore().rows.map((row) => row.cells.join(' '))
const csv = (text: string, name = '新.csv') => new File([text], name)
/** A cold test server takes its time to hand out the worker. */
const soon = <T>(check: () => T) => vi.waitFor(check, { timeout: 10_000 })
const isOpen = (role: string) => document.querySelector(`[data-role="${role}"]`) !== null

it('asks before it overwrites rows, and shows the repeated ones after', async () => {
  const { files, sheet, said } = openWindow()
  sheet.setPrintConfig({ ...sheet.printConfig, barcodeColumnKey: 'A', qtyColumnKey: 'B' })
  await files.importDroppedFile(csv('款号,尺码\nB1,S\nB2,M\nB2,L\n'))
  await userEvent.click(page.getByText('覆盖', { exact: false }).first())
  await userEvent.keyboard('{Enter}{Enter}{Enter}')
  expect(byRole('import-dialog').textContent).toContain('覆盖会清空现在的 2 行数据。')
  await userEvent.click(byRole('import-overwrite'))
  await soon(() => byRole('import-report-dialog'))
  const report = byRole('import-report-dialog').textContent
  expect(report).toContain('成功导入 3 行')
  expect(report).toContain('识别到 2 列，其中 1 列与现有列名匹配，1 列为新增')
  expect(report).toContain(scene.importExcel.reportQtyColumnLost)
  expect(report).toContain('发现 1 个重复的值，共涉及 2 行，已在表格中标黄')
  await userEvent.click(byRole('import-report-show-marked'))
  await soon(() => expect(said).toEqual(['row 1']))
  expect(cells()).toEqual(['B1 S', 'B2 M', 'B2 L'])
  expect(log).not.toHaveBeenCalled()
})

it('names the rows whose quantity prints nothing', async () => {
  const { files } = openWindow()
  await files.importDroppedFile(csv('款号,数量\nB1,"1,200"\nB2,5件\nB3,0.5\nB4,两件\n'))
  await userEvent.click(byRole('import-start'))
  await soon(() => byRole('import-report-dialog'))
  const notices = [...byRole('import-report-dialog').querySelectorAll('li')]
  expect(notices.map(({ textContent }) => textContent)).toEqual([
    scene.importExcel.reportUnreadable(2, 6),
    scene.importExcel.reportWithoutQuantity(2, 2),
  ])
  expect(cells()).toEqual(['A1 红 ', 'A2 白 ', 'B1  1,200', 'B2  5件', 'B3  0.5', 'B4  两件'])
})

it('names the totals below an order, for which only blank labels would come', async () => {
  const { files, sheet } = openWindow()
  sheet.setSheet(sheetOf(['款号', '数量', '备注'], [['', '1', '']]))
  sheet.setQtyColumn('B')
  const templates = useTemplateStore()
  templates.setTemplates([], '')
  templates.addElement('field', 1, 1, { columnBinding: { columnKey: 'A', columnName: '款号' } })
  await files.importDroppedFile(csv('款号,数量,备注\nB1,2,\nB-/2,5,\n,7,合计\n--,7,\n/,7,\n'))
  await userEvent.click(byRole('import-start'))
  await soon(() => byRole('import-report-dialog'))
  expect(byRole('import-report-dialog').querySelector('li + li')?.textContent).toBe(
    '有 3 行的「款号」是空的，却要打 21 张，请先核对，第一处在第 5 行。',
  )
})

it('names the columns that labels print and the file does not have', async () => {
  const { files } = openWindow()
  const templates = useTemplateStore()
  templates.setTemplates([], '')
  for (const columnName of ['款号', '尺码', '颜色', '尺码']) {
    templates.addElement('field', 1, 1, { columnBinding: { columnKey: 'A', columnName } })
  }
  await files.importDroppedFile(csv('款号,颜色\nB1,红\n'))
  await userEvent.click(byRole('import-start'))
  await soon(() => byRole('import-report-dialog'))
  const notices = [...byRole('import-report-dialog').querySelectorAll('li')]
  expect(notices.map(({ textContent }) => textContent)).toContain(
    '新表格里没有标签要打的列：「尺码」',
  )
})

it('names what prints beside the imported rows, or not of them', async () => {
  const { files, sheet } = openWindow()
  sheet.setSheet(
    sheetOf(
      ['款号', '数量'],
      [
        ['A1', '3'],
        ['A2', '4'],
        ['A3', ''],
      ],
    ),
  )
  sheet.setQtyColumn('B')
  const importedNotice = async (text: string) => {
    await files.importDroppedFile(csv(`款号,数量\n${text}`))
    await userEvent.click(byRole('import-start'))
    const report = await soon(() => byRole('import-report-dialog'))
    const notice = report.querySelector('li')?.textContent
    await userEvent.keyboard('{Escape}')
    return notice
  }

  expect(await importedNotice('B1,2\n')).toBe('表格里原有的 2 行也会打印，共 7 张。')
  sheet.setPrintRange('rows', 2, 5)
  expect(await importedNotice('C1,1\nC2,1\n')).toBe(
    '打印范围是第 2 行到第 5 行，这次导入的行里有 2 行不会打印。',
  )
})

it('names the rows that are hidden in the file and print all the same', async () => {
  const { files, sheet } = openWindow()
  const noticeOf = async (...hiddenQuantities: string[]) => {
    const row = (quantity: string, start = '<Row ss:Hidden="1">') =>
      `${start}<Cell><Data>B1</Data></Cell><Cell><Data>${quantity}</Data></Cell></Row>`
    const rows = [
      row('数量', '<Row>'),
      row('2', '<Row>'),
      ...hiddenQuantities.map((each) => row(each)),
    ]
    const xml = `<?xml version="1.0"?><Workbook xmlns:ss="urn:schemas-microsoft-com:office:spreadsheet">
      <Worksheet ss:Name="订单"><Table>${rows.join('')}</Table></Worksheet></Workbook>`
    await files.importDroppedFile(new File([xml], '订单.xls'))
    await userEvent.click(byRole('import-start'))
    const report = await soon(() => byRole('import-report-dialog'))
    const notices = Array.from(report.querySelectorAll('li'), ({ textContent }) => textContent)
    await userEvent.keyboard('{Escape}')
    return notices.find((notice) => notice.includes('隐藏'))
  }

  expect(await noticeOf('3', '0', '', '1')).toBe(
    '有 2 行在 Excel 里是隐藏的，也已导入，会一起打印。',
  )
  expect(await noticeOf('0')).toBeUndefined()
  sheet.setPrintRange('rows', 2, 3)
  expect(await noticeOf('3')).toBeUndefined()
})

it('tells that nothing is printed of a file with several other columns for quantities', async () => {
  const { files, sheet } = openWindow()
  sheet.setSheet(sheetOf(['款号', '打印数量'], [['A1', '3']]))
  sheet.setQtyColumn('B')
  await files.importDroppedFile(csv('款号,数量,库存数量\nB1,2,9\nB2,5,9\n'))
  await userEvent.click(byRole('import-start'))
  await soon(() => byRole('import-report-dialog'))
  const notices = byRole('import-report-dialog').querySelectorAll('li')
  expect(Array.from(notices, ({ textContent }) => textContent).slice(0, 2)).toEqual([
    scene.importExcel.olderRows(1, 3),
    scene.importExcel.reportWithoutQuantity(2, 3),
  ])
})

it('refuses to append so many columns that the rows there are would fill the memory', async () => {
  const { files, sheet, said } = openWindow()
  sheet.setSheet(
    sheetOf(
      ['款号'],
      Array.from({ length: 1300 }, () => ['A1']),
    ),
  )
  await files.importDroppedFile(csv(`${'列,'.repeat(16_383)}列\n1,2\n`))
  await userEvent.click(byRole('import-start'))
  await soon(() => expect(said).toEqual([sheetTooWide('新.csv', 'XFD')]))
  expect(sheet.columns).toHaveLength(1)
})

it('refuses to append more rows than a file may hold', async () => {
  limitRows(3)
  const { files, said } = openWindow()
  await files.importDroppedFile(csv('款号\nB1\nB2\n'))
  await userEvent.click(byRole('import-start'))
  await soon(() => expect(said).toEqual([tableTooLarge('新.csv')]))
  expect(cells()).toEqual(['A1 红', 'A2 白'])
})

it('takes the chosen sheet of a workbook, without its first row as header', async () => {
  const { files } = openWindow()
  const bytes = await (await fetch(calcWorkbook)).arrayBuffer()
  await files.importDroppedFile(new File([bytes], 'calc.xlsx'))
  await userEvent.click(byRole('import-sheet'))
  await userEvent.click(page.getByText('合并', { exact: true }))
  await userEvent.click(byRole('import-header'))
  expect(byRole('import-dialog').querySelectorAll('td')).toHaveLength(4)
  await userEvent.click(byRole('import-start'))
  await soon(() => byRole('import-report-dialog'))
  expect(cells()).toEqual(['A1 红  ', 'A2 白  ', '  甲 乙', '  1 '])
})

it.each([
  {
    name: 'too large',
    make: () => [new Uint8Array(30 * MB + 1)],
    text: importFlowTexts.fileTooLarge('a.xlsx', 30),
  },
  { name: 'encrypted', make: () => bytesOf(encryptedWorkbook), text: excelFileEncrypted('a.xlsx') },
  {
    name: 'cut',
    make: async () => (await bytesOf(calcWorkbook)).map((bytes) => bytes.slice(0, 4000)),
    text: excelImportFailed('a.xlsx'),
  },
])('says why a file is refused that is $name, and keeps the sheet', async ({ make, text }) => {
  const { files, said } = openWindow()
  await files.importDroppedFile(new File(await make(), 'a.xlsx'))
  expect(said).toEqual([text])
  expect(isOpen('import-dialog')).toBe(false)
  expect(cells()).toEqual(['A1 红', 'A2 白'])
})

it('says that a file without rows has nothing to import', async () => {
  const { files, said } = openWindow()
  await files.importDroppedFile(csv('款号,颜色\n'))
  await userEvent.click(byRole('import-start'))
  await soon(() => expect(said).toEqual([emptySheet('新.csv')]))
})

it.each([
  { name: 'the dialog', code: null, text: unexpectedError },
  { name: 'a missing file', code: 'FILE_NOT_FOUND', text: fileCannotOpen('订单.xlsx') },
  {
    name: 'a large file',
    code: 'FILE_TOO_LARGE',
    text: importFlowTexts.fileTooLarge('订单.xlsx', 30),
  },
])('tells of a failure with $name when a file is chosen', async ({ code, text }) => {
  const failed = async () => ({ ok: false, error: { code: code ?? 'FILE_IO_ERROR' } })
  const chosen = async () => ({ ok: true, data: 'C:\\数据\\订单.xlsx' })
  const { files, said } = openWindow({ pickImportFile: code ? chosen : failed, readBinary: failed })
  await files.chooseImportFile()
  expect(said).toEqual([text])
  expect(log).toHaveBeenCalledOnce()
})

it('brings no rows into a project that was opened meanwhile', async () => {
  const { files, sheet, said } = openWindow()
  await files.importDroppedFile(csv('款号\nB1\n'))
  byRole('import-start').click()
  useProjectLife().generation++
  sheet.setSheet(sheetOf(['别的'], [['x']]))
  await soon(() => expect(said).toEqual([importFlowTexts.cancelled('新.csv')]))
  expect(cells()).toEqual(['x'])
})

it('stops reading when it is cancelled', async () => {
  const { files, said } = openWindow()
  await files.importDroppedFile(csv('款号\nB1\n'))
  byRole('import-start').click()
  // A small file is read soon after.
  await nextTick()
  byRole('x-progress-cancel').click()
  await soon(() => expect(said).toEqual([importFlowTexts.cancelled('新.csv')]))
  expect([isOpen('import-parsing'), ...cells()]).toEqual([false, 'A1 红', 'A2 白'])
})

it('waits for the cell that is being edited', async () => {
  const { files, change } = openWindow()
  await files.importDroppedFile(csv('款号\nB1\n'))
  byRole('import-start').click()
  await change({ isSheetEditing: true })
  await soon(() => expect(isOpen('import-parsing')).toBe(false))
  expect([files.importBlocked(), ...cells()]).toEqual([true, 'A1 红', 'A2 白'])
  await change({ isSheetEditing: false })
  await soon(() => byRole('import-report-dialog'))
  expect(cells()).toEqual(['A1 红', 'A2 白', 'B1 '])
})

async function bytesOf(url: string): Promise<Uint8Array<ArrayBuffer>[]> {
  return [new Uint8Array(await (await fetch(url)).arrayBuffer())]
}
