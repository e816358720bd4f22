/*
 * Drops an Excel order on the sheet, imports it over the open project and compares what reaches
 * the printer. It runs once per brand. The warning about an empty barcode has to be confirmed
 * before the batch is sent.
 */
import { fileURLToPath } from 'node:url'
import { expect, it, vi } from 'vitest'
import { orderProject } from '@/testing/orderProject'
import { clickRole } from '../harness/controlBar'
import { dropFile } from '../harness/sheet'
import { openShop, PRINTER } from './openShop'

vi.setConfig({ testTimeout: 120_000 })

/** With an empty first sheet, merged cells, a lookup that failed, and a format for each column. */
const ORDER = new URL('../../src/renderer/src/core/sheetFiles/testing/order.xlsx', import.meta.url)

it.each([undefined, 'norlune'] as const)('prints an order as it is read (%s)', async (brand) => {
  // Replacing in the JSON text renames the column wherever it is mentioned, so the header and the
  // element bound to it still agree.
  const text = JSON.stringify(orderProject([])).replaceAll('品名', '价格')
  const project = JSON.parse(text)
  const { source } = project.templates[0].elements[0]
  // With these settings 1299 is shown as ¥1,299.0, which the preview must contain before printing
  // starts.
  Object.assign(source, { mode: 'price', prefix: '¥', decimals: 1, thousandsSeparator: true })
  const preferences = { printerName: PRINTER, importMode: 'overwrite' }
  const { page, printed } = await openShop(project, preferences, brand)
  await dropFile(page, fileURLToPath(ORDER))
  await clickRole(page, 'import-start')
  await page.waitForSelector('[data-role="import-report-dialog"]')
  await page.keyboard.press('Escape')
  await page.waitForSelector('[data-role="mini-preview"] .label ::-p-text(¥1,299.0)')
  await clickRole(page, 'start-print')
  await page.waitForSelector('[data-role="print-confirmation"] ::-p-text(第 4 行的「条码」是空的)')
  await clickRole(page, 'print-confirm')
  // The third label has no barcode, so its scan gives an empty array, which turns into nothing
  // before the space.
  expect(await printed()).toEqual([
    '6901234567892 PRINT 1,5',
    '6901234567908 PRINT 1,6',
    ' PRINT 1,12',
    '6901234567915 PRINT 1,2',
    '6901234567922 PRINT 1,3',
    '6901234567946 PRINT 1,1',
  ])
})
