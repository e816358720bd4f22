/*
 * Switches a running program into printer mode and checks what remains in menus and toolbar, first
 * with and then without the export right. The table holds where the brands differ. Afterwards the
 * full toolbar must return.
 */
import { rmSync } from 'node:fs'
import { expect, it } from 'vitest'
import { applyPrinterPolicy, pressCtrl, statusNotice } from '../harness/mainWindow'
import { readMenu, readToolbar } from '../harness/menus'
import { typeInCell } from '../harness/sheet'
import { openGarmentTag } from './openGarmentTag'

const PRINTER = { isPrinterMode: true, canEditQty: true, canExport: false }

it.each([
  { brand: 'brenvik', saveAs: '', exportingSaveAs: '', refusal: '不能另存或导出模板' },
  {
    brand: 'norlune',
    saveAs: '(另存为) ',
    exportingSaveAs: '另存为 ',
    refusal: '没有「导出」权限',
  },
] as const)('$brand leaves a print operator what the account may do', async (wanted) => {
  const { page, path } = await openGarmentTag({ brand: wanted.brand })
  const menuNames = () => page.$eval('nav', ({ innerText }) => innerText.replace(/\s+/g, ' '))
  // Kept from before any policy, to compare with after the last one.
  const everything = await readToolbar(page)
  await pressCtrl(page, '2')

  // With the export right, one brand offers saving under another name and the other does not show
  // it at all. Without the right, the first shows it greyed, in parentheses.
  await applyPrinterPolicy(page, { ...PRINTER, canExport: true })
  expect(await readMenu(page, 'file')).toBe('(保存) - 导出 PDF 导出图片 - 退出')
  expect(await readMenu(page, 'tools')).toBe('导出表格到 Excel - 打印机与首选项')
  expect(await readToolbar(page)).toBe(`导出 Excel 保存 ${wanted.exportingSaveAs}打印记录 打印预览`)

  await applyPrinterPolicy(page, PRINTER)
  expect(await menuNames()).toBe('文件 编辑 视图 打印 工具 帮助')
  expect(await readMenu(page, 'file')).toBe('(保存) - 退出')
  expect(await readMenu(page, 'view')).toBe('✓打印控制 - ✓单元格引导线 - (清除所有筛选)')
  expect(await readMenu(page, 'tools')).toBe('打印机与首选项')
  expect(await readToolbar(page)).toBe(`保存 ${wanted.saveAs}打印记录 打印预览`)
  await pressCtrl(page, 'n')
  await statusNotice(page, '打印员模式下不能新建工程')

  // Neither the banner nor the dialog about a file that has gone is a way out.
  await typeInCell(page, 'G', 2, '7')
  // With an unsaved change and the file deleted, the focus event makes the program notice the
  // loss. Both places that would offer another path must stay disabled and say why.
  rmSync(path)
  await page.evaluate(() => window.dispatchEvent(new Event('focus')))
  await page.waitForSelector(
    `[data-role="disk-banner-save-as"][title*="${wanted.refusal}"]:disabled`,
  )
  await pressCtrl(page, 's')
  await page.waitForSelector(
    `[data-role="disk-conflict-save-as"][title*="${wanted.refusal}"]:disabled`,
  )
  await page.keyboard.press('Escape')

  await applyPrinterPolicy(page, { isPrinterMode: false, canEditQty: true, canExport: true })
  await expect.poll(() => readToolbar(page)).toBe(everything)
})
