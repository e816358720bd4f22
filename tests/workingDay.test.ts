import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { utils, write } from '@e965/xlsx'
import type { Page } from 'puppeteer-core'
import { expect, it } from 'vitest'
import { scene } from '@/config/scene'
import { scratchFolder } from '@/testing/scratchFolder'
import { role, roleGone, typeInRole } from './harness/cloudScreens'
import { clickRole, stripMessage } from './harness/controlBar'
import {
  chooseInList,
  collectErrors,
  drag,
  enterDesigner,
  openPanelTab,
  type MmPlace,
} from './harness/designer'
import { choosePrinter } from './harness/settings'
import { loggedErrors } from './harness/log'
import { openFileName, pressCtrl, projectInPage, shownFile } from './harness/mainWindow'
import { clickMenuEntry, clickToolbarButton } from './harness/menus'
import {
  openPreview,
  pressCloseButton,
  shownText,
  turnTo,
  windowClosed,
} from './harness/previewWindow'
import type { RunningProgram } from './harness/startProgram'
import { useProgram } from './harness/useProgram'
import { BRANDS, EXTENSIONS } from './menus/openGarmentTag'
import { PRINTER } from './printing/openShop'
import { scan, scanPicture } from './printing/scanner'
import { readTsplBitmaps } from './printing/tsplBitmaps'
import { useSpooler } from './printing/useSpooler'

const COLUMNS = ['品名', '款号', '吊牌价', '条码', '打印数量']
/** Numbers as a spreadsheet keeps them: even the barcode is one. */
const ORDER = [
  { name: '羽绒服', style: 'YR-2501', price: 1299, ean: 6901234567892, count: 2, tag: '1,299.00' },
  { name: '衬衫', style: 'CS-1107', price: 259.5, ean: 6901234567908, count: 1, tag: '259.50' },
  { name: '停产款', style: 'X-0', price: 1, ean: 6901234567915, count: 0, tag: '1.00' },
  { name: '长裤', style: 'CK-3302', price: 399, ean: 6901234567922, count: 3, tag: '399.00' },
]
const PIECES = ORDER.flatMap((row) => Array.from({ length: row.count }, () => row))
const CODES = PIECES.map(({ ean, style }) => [String(ean), style])
const PANEL = role('property-panel')

it.each(BRANDS)('a working day with %s', { timeout: 300_000 }, async (brand) => {
  const folder = scratchFolder()
  const { env, printedBytes } = await useSpooler(folder, [PRINTER])
  const start = { brand, env, dataFolder: join(folder, 'data'), workingFolder: folder }
  const program = useProgram({ ...start, isFirstStart: true, warmsUp: true })
  const page = await program.mainPage()
  const errors = collectErrors(page)

  await takeTour(page)
  await startProject(page)
  await importOrder(program, page, folder)
  await drawTag(page)

  await pressCtrl(page, '1')
  await chooseInList(page, role('qty-column-select'), '打印数量')
  await choosePrinter(page, PRINTER)
  const preview = await openPreview(program, page)
  const previewErrors = collectErrors(preview)
  await shownText(preview, 'preview-total-pieces', '6')
  await preview.waitForSelector('[data-piece-index="0"] ::-p-text(1,299.00)')
  expect(await preview.$(role('preview-issue-toggle'))).toBeNull()
  await clickRole(preview, 'preview-start-print')
  const printed = await readLabels(await printedBytes())
  expect(printed.map(({ codes }) => codes)).toEqual(CODES)
  await clickRole(preview, 'preview-print-close')
  await stripMessage(page, 'preview-completed')

  await turnTo(page)
  await askForOneAgain(page, 5)
  await shownText(preview, 'preview-total-pieces', '1')
  await clickRole(preview, 'preview-start-print')
  expect(await readLabels(await printedBytes())).toEqual(printed.slice(-1))
  await clickRole(preview, 'preview-print-close')
  await expect.poll(async () => (await projectInPage(page)).printLogs).toHaveLength(2)
  await Promise.all([windowClosed(preview), pressCloseButton(preview)])

  await turnTo(page)
  await clickRole(page, 'direct-print-scan-check')
  await page.waitForSelector(`${role('scan-check-input')}:focus`)
  await page.keyboard.type(`${printed.at(-1)?.codes[0]}\n${ORDER[2]?.ean}\n`)
  await shownText(page, 'scan-check-summary', '已核对 2 张，通过 1 张，失败 1 张')
  await clickRole(page, 'scan-check-close')

  const pdf = await exportPdf(program, page, folder)
  expect(await readPdf(pdf)).toEqual(
    PIECES.map(({ name, tag }, index) => ({
      text: expect.stringMatching(`${name}[^]*${tag}`),
      codes: CODES[index],
    })),
  )

  const fileName = `冬季吊牌.${EXTENSIONS[brand]}`
  await clickToolbarButton(page, '保存')
  ;(await program.dialogs.next()).pick(join(folder, fileName))
  await shownFile(page, fileName)
  const evening = await projectInPage(page)
  expect(evening.printLogs).toMatchObject([
    { status: 'completed', rowQuantities: [2, 1, 0, 3], submittedPieces: 6 },
    { reprintOf: evening.printLogs[0]?.id, submittedPieces: 1, scanCheck: { passedPieces: 1 } },
  ])
  await program.closeMainWindow()
  expect(await program.ended).toBe(0)

  // The harness leaves the settings alone: that the tour stays away is the program's own doing.
  const nextProgram = useProgram({ ...start, isFirstStart: true })
  const nextPage = await nextProgram.mainPage()
  const nextErrors = collectErrors(nextPage)
  await shownFile(nextPage, fileName)
  const meta = { ...evening.meta, updatedAt: expect.any(String) }
  expect(await projectInPage(nextPage)).toMatchObject({ ...evening, meta })
  const nextPreview = await openPreview(nextProgram, nextPage)
  await clickRole(nextPreview, 'preview-start-print')
  expect(await readLabels(await printedBytes())).toEqual(printed)
  expect(await nextPage.$(role('onboarding-dialog'))).toBeNull()
  expect([...errors, ...previewErrors, ...nextErrors, ...loggedErrors(program)]).toEqual([])
})

async function takeTour(page: Page): Promise<void> {
  for (const number of [1, 2, 3, 4]) {
    await page.waitForSelector(`${role('onboarding-dialog')} ::-p-text(第 ${number} 页)`)
    await clickRole(page, 'onboarding-next')
  }
  await roleGone(page, 'onboarding-dialog')
  await openFileName(page)
}

async function startProject(page: Page): Promise<void> {
  await clickToolbarButton(page, '新建')
  await typeInRole(page, 'new-project-width', '60')
  await typeInRole(page, 'new-project-height', '80')
  await clickRole(page, 'new-project-create')
  await expect
    .poll(async () => (await projectInPage(page)).label)
    .toMatchObject({ width: 60, height: 80 })
}

async function importOrder(program: RunningProgram, page: Page, folder: string): Promise<void> {
  const rows = ORDER.map(({ name, style, price, ean, count }) => [name, style, price, ean, count])
  const workbook = utils.book_new(utils.aoa_to_sheet([COLUMNS, ...rows]), '订单')
  const path = join(folder, '订单.xlsx')
  writeFileSync(path, write(workbook, { type: 'buffer' }))
  await clickToolbarButton(page, '导入 Excel')
  ;(await program.dialogs.next()).pick(path)
  await clickRole(page, 'import-start')
  await page.locator(`${role('import-report-dialog')} ::-p-text(知道了)`).click()
  await roleGone(page, 'import-report-dialog')
}

async function drawTag(page: Page): Promise<void> {
  const press = (text: string) => page.locator(`${PANEL} button::-p-text(${text})`).click()
  const choose = (list: string, entry: string) =>
    chooseInList(page, `${PANEL} [role="combobox"][aria-label="${list}"]`, entry)
  const bind = (column: string) => chooseInList(page, role('source-column'), column)
  async function draw(tool: string, from: MmPlace, to: MmPlace) {
    await page.click(`[data-tool="${tool}"]`)
    await drag(page, from, to)
    await openPanelTab(page, '数据源')
  }

  await enterDesigner(page)
  await draw('field', [5, 5], [55, 13])
  await bind('品名')

  await draw('field', [5, 20], [32, 28])
  await press(scene.variable.title)
  await choose(scene.variable.mode, scene.variable.modeNames.price)
  await choose(scene.variable.priceColumn, '吊牌价')
  await page.click(`${PANEL} label::-p-text(${scene.variable.priceThousands})`)

  await draw('qrcode', [36, 18], [55, 37])
  await bind('款号')

  await draw('barcode', [5, 48], [55, 72])
  await press(scene.designer.sourceGroup.modeColumn)
  await bind('条码')
  await openPanelTab(page, '属性')
  await choose(scene.designer.barcodeGroup.format, 'EAN-13')
}

/** One piece of this row, from the only record. */
async function askForOneAgain(page: Page, rowNumber: number): Promise<void> {
  const row = `${role('reprint-row')}[data-row-number="${rowNumber}"]`
  await clickToolbarButton(page, '打印记录')
  await clickRole(page, 'print-log-row')
  await clickRole(page, 'print-log-reprint')
  await page.locator(`${row} [type="checkbox"]`).click()
  await page.click(`${row} [type="number"]`, { count: 3 })
  await page.keyboard.type('1\t')
  await clickRole(page, 'reprint-confirm')
  await roleGone(page, 'reprint-dialog')
}

async function exportPdf(program: RunningProgram, page: Page, folder: string): Promise<string> {
  const path = join(folder, '吊牌.pdf')
  await clickMenuEntry(page, 'exportPdf')
  await clickRole(page, 'export-start')
  ;(await program.dialogs.next()).pick(path)
  await page.waitForSelector(`${role('export-result')} ::-p-text(${scene.export.savedPdf(6)})`)
  await page.keyboard.press('Escape')
  await roleGone(page, 'export-dialog')
  return path
}

/** Every piece that leaves the printer: a digest of its dots, and what a scanner reads. */
async function readLabels(job: Buffer) {
  const commands = [...job.toString('latin1').matchAll(/(BITMAP [^]*?)PRINT 1,(\d+)/g)]
  const codes = await Promise.all(readTsplBitmaps(job).map(scan))
  return commands.flatMap(([, dots = '', copies], index) =>
    Array.from({ length: Number(copies) }, () => ({
      dots: digestOf(dots),
      codes: codes[index]?.toSorted() ?? [],
    })),
  )
}

const digestOf = (dots: string) => createHash('sha256').update(dots).digest('hex')

async function readPdf(path: string) {
  const pictures = scratchFolder()
  execFileSync('pdftoppm', ['-r', '300', '-png', path, join(pictures, 'page')])
  const texts = execFileSync('pdftotext', [path, '-'], { encoding: 'utf8' }).split('\f')
  return Promise.all(
    readdirSync(pictures).map(async (name, index) => ({
      text: texts[index]?.normalize('NFKC'),
      codes: (await scanPicture(readFileSync(join(pictures, name)))).toSorted(),
    })),
  )
}
