import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it } from 'vitest'
import { scene } from '@/config/scene'
import { scratchFolder } from '@/testing/scratchFolder'
import { role, roleGone } from './harness/cloudScreens'
import { clickRole } from './harness/controlBar'
import { chooseInList, drag, enterDesigner, openPanelTab } from './harness/designer'
import { pressCtrl, shownFile } from './harness/mainWindow'
import { clickToolbarButton } from './harness/menus'
import { clickCell } from './harness/sheet'
import { choosePrinter } from './harness/settings'
import type { RunningProgram } from './harness/startProgram'
import { useProgram } from './harness/useProgram'
import { BRANDS } from './menus/openGarmentTag'
import { PRINTER } from './printing/openShop'
import { useSpooler } from './printing/useSpooler'

const ORDER = ['品名,条码,数量', '羽绒服,SKU-1001,2', '衬衫,SKU-1002,1', '合计,,3']

const says = (page: Page, place: string, text: string) =>
  page.waitForSelector(`${role(place)} ::-p-text(${text})`)

async function importTable(program: RunningProgram, page: Page, lines: string[]): Promise<string> {
  const path = join(scratchFolder(), '订单.csv')
  writeFileSync(path, lines.join('\n'))
  await clickToolbarButton(page, '导入 Excel')
  ;(await program.dialogs.next()).pick(path)
  await clickRole(page, 'import-start')
  const report = await page.waitForSelector(role('import-report-dialog'))
  const text = await report?.evaluate((dialog) => (dialog as HTMLElement).innerText)
  await page.locator(`${role('import-report-dialog')} ::-p-text(知道了)`).click()
  await roleGone(page, 'import-report-dialog')
  return text ?? ''
}

/** Copied in a spreadsheet program. */
async function pasteTable(page: Page, lines: string[]): Promise<void> {
  const text = lines.join('\n').replaceAll(',', '\t')
  await page.evaluate((copied) => {
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/plain', copied)
    const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
    document.activeElement?.dispatchEvent(paste)
  }, text)
}

async function typeRow(page: Page, cells: string[]): Promise<void> {
  for (const text of cells) {
    await page.keyboard.type(text)
    await page.keyboard.press('Tab')
  }
}

it.each(BRANDS)(
  'stops who reads nothing but the screen of %s before he prints waste',
  async (brand) => {
    const folder = scratchFolder()
    const { env, printed } = await useSpooler(folder, [PRINTER])
    const program = useProgram({ brand, env, workingFolder: folder })
    const page = await program.mainPage()
    await shownFile(page, brand === 'norlune' ? '未命名.nrlp' : '未命名.bvkp')
    await choosePrinter(page, PRINTER)

    const titled = ['冬季订单,,', ...ORDER]
    const report = await importTable(program, page, titled)
    expect(report).toMatch(/第一行不像表头.*请先点一下表格，按 Ctrl\+Z/)
    await clickCell(page, 'A', 1)
    await pressCtrl(page, 'z')
    await pasteTable(page, ORDER.slice(0, 3))
    await clickRole(page, 'import-start')
    await page.waitForSelector(role('import-report-dialog'))
    await page.keyboard.press('Enter')
    await roleGone(page, 'import-report-dialog')
    await clickCell(page, 'A', 6)
    await pasteTable(page, ORDER.slice(3))
    await clickCell(page, 'A', 5)
    await typeRow(page, ['长裤', 'SKU-1003', '1'])

    await enterDesigner(page)
    await drag(page, '[data-tool="barcode"]', [22, 15])
    await pressCtrl(page, '1')
    await clickRole(page, 'start-print')
    await says(page, 'print-confirmation', '还是示例号码')
    await page.click(`${role('print-confirmation')} ::-p-text(${scene.cancel})`)

    await pressCtrl(page, '2')
    await openPanelTab(page, '数据源')
    await page.locator(`${role('property-panel')} button::-p-text(绑定数据列)`).click()
    await chooseInList(page, role('source-column'), '条码')

    await pressCtrl(page, '1')
    await says(page, 'row-warning', '第 4 行的「条码」是空的，却要打 3 张')
    await page.locator('[data-role="grid-index"] [data-row="3"] [data-role="row-check"]').click()
    await roleGone(page, 'row-warning')
    await clickRole(page, 'start-print')
    const labels = ['SKU-1001 PRINT 1,2', 'SKU-1002 PRINT 1,1', 'SKU-1003 PRINT 1,1']
    expect(await printed()).toEqual(labels)

    await says(page, 'direct-print-status', '已发送 4 张到打印机')
    await clickCell(page, 'A', 6)
    await typeRow(page, ['外套', 'SKU-1004', '2'])
    await clickRole(page, 'start-print')
    expect(await printed()).toEqual([...labels, 'SKU-1004 PRINT 1,2'])
    await says(page, 'direct-print-status', '已发送 6 张到打印机')

    await clickToolbarButton(page, '新建')
    await page.waitForSelector(role('new-project-dialog'))
    await page.keyboard.press('Enter')
    ;(await program.dialogs.next()).click('不保存')
    await roleGone(page, 'direct-print-status')
  },
)
