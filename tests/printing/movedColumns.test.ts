import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { utils, write } from '@e965/xlsx'
import type { Page } from 'puppeteer-core'
import { expect, it, vi } from 'vitest'
import type { Project } from '@/core/document/records'
import { orderProject } from '@/testing/orderProject'
import { clickRole } from '../harness/controlBar'
import { pressCtrl } from '../harness/mainWindow'
import { clickCell, copyTable, dropFile, typeInCell } from '../harness/sheet'
import { openShop, PRINTER } from './openShop'

vi.setConfig({ testTimeout: 120_000 })

/** Two columns hold prices; the label shows the tag price as a number and as a barcode. */
function priceProject(): Project {
  const text = JSON.stringify(orderProject([['50', '199', '1']]))
  const project = JSON.parse(text.replaceAll('品名', '零售价').replaceAll('条码', '吊牌价'))
  const [price, code] = project.templates[0].elements
  price.source = { ...code.source, mode: 'price', decimals: 2, thousandsSeparator: false }
  return project
}

/** Labels are asked about first where a column that they print has another name or is gone. */
async function startAsked(page: Page, question: string): Promise<void> {
  await clickRole(page, 'start-print')
  await page.waitForSelector(`[data-role="print-confirmation"] ::-p-text(${question})`)
  await clickRole(page, 'print-confirm')
}

function writeWorkbook(folder: string, rows: readonly unknown[][]): string {
  const workbook = utils.book_new()
  utils.book_append_sheet(workbook, utils.aoa_to_sheet(rows.map((row) => [...row])), '订单')
  const path = join(folder, '新订单.xlsx')
  writeFileSync(path, write(workbook, { type: 'buffer' }))
  return path
}

it.each([undefined, 'norlune'] as const)(
  'prints the chosen price of a file whose columns stand in another order (%s)',
  async (brand) => {
    const preferences = { printerName: PRINTER, importMode: 'overwrite' }
    const { folder, page, printed } = await openShop(priceProject(), preferences, brand)
    const sheet = [
      ['零售价', '货号', '吊牌价', '数量'],
      [60, 'K1', 299, 1],
    ]
    await dropFile(page, writeWorkbook(folder, sheet))
    await clickRole(page, 'import-start')
    await clickRole(page, 'import-overwrite')
    await page.waitForSelector('[data-role="import-report-dialog"]')
    await page.keyboard.press('Escape')
    await typeInCell(page, 'C', 1, '建议价')
    await page.waitForSelector('[data-role="mini-preview"] .label ::-p-text(299.00)')
    // Its templates have followed the new header.
    if (brand === 'norlune') await clickRole(page, 'start-print')
    else await startAsked(page, '会改打 C 列「建议价」')
    expect(await printed()).toEqual(['299 PRINT 1,1'])
  },
)

it.each([undefined, 'norlune'] as const)(
  'prints a table that is pasted with its headers in another order (%s)',
  async (brand) => {
    const rows = [['羽绒服', 'SKU-1', '2']]
    const { page, printed } = await openShop(orderProject(rows), { printerName: PRINTER }, brand)
    await copyTable(page, [
      ['数量', '价格', '条码'],
      ['3', '199', 'SKU-2'],
    ])
    await clickCell(page, 'A', 1)
    await pressCtrl(page, 'v')
    await startAsked(page, '「品名」不在表格里')
    expect(await printed()).toEqual(['SKU-2 PRINT 1,3'])
  },
)
