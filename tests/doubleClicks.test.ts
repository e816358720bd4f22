import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { ORDER_COLUMNS, orderProject } from '@/testing/orderProject'
import { clickRole, stripMessage } from './harness/controlBar'
import { clickMenuEntry } from './harness/menus'
import { doubleClick } from './harness/pointer'
import { openPreview, windowClosed } from './harness/previewWindow'
import { dropFile } from './harness/sheet'
import { openShop, PRINTER } from './printing/openShop'

it.each([
  { brand: undefined, slipPx: 0 },
  { brand: 'norlune', slipPx: 3 },
] as const)(
  'does for a double click what it does for a click ($brand, slipped by $slipPx px)',
  { timeout: 120_000 },
  async ({ brand, slipPx }) => {
    const settings = { printerName: PRINTER, printBatchSize: 10 }
    const shop = await openShop(orderProject([['衬衫', 'SKU-1', '1']]), settings, brand)
    const { folder, gate, page, printed, program } = shop
    const press = (role: string) => doubleClick(page, `[data-role="${role}"]`, slipPx)

    await doubleClick(page, '[data-role="main-toolbar"] button::-p-text(打开)', slipPx)
    ;(await program.dialogs.next()).pick(null)

    await press('start-print')
    expect(await printed()).toEqual(['SKU-1 PRINT 1,1'])

    await clickMenuEntry(page, 'printLogs')
    await clickRole(page, 'print-log-row')
    await press('print-log-reprint')
    const quantity = '[data-role="reprint-row"] input[type="number"]'
    await doubleClick(page, quantity)
    await page.keyboard.type('3')
    expect(await page.$eval(quantity, (field) => (field as HTMLInputElement).value)).toBe('3')
    await page.keyboard.press('Escape')

    const csv = join(folder, 'order.csv')
    writeFileSync(csv, `${ORDER_COLUMNS}\n长裤,SKU-2,30`)
    await dropFile(page, csv)
    await page.locator('[data-role="import-dialog"] ::-p-text(覆盖)').click()
    await press('import-start')
    await clickRole(page, 'import-overwrite')
    await page.waitForSelector('[data-role="import-report-dialog"]:focus-within')
    await page.keyboard.press('Escape')

    await press('start-print')
    const pause = async () => {
      await press('direct-print-pause')
      expect(await stripMessage(page, 'pausing')).not.toMatch(/\d/)
    }
    expect(await printed(pause)).toEqual(['SKU-2 PRINT 1,10'])
    expect(await stripMessage(page, 'paused')).toContain('还有 20 张没发送')
    await press('direct-print-resume')
    await printed(() => press('direct-print-stop'))
    expect(await stripMessage(page, 'stopped')).toContain('实际发送 20 张')

    const preview = await openPreview(program, page)
    const startTop = () =>
      preview.$eval(
        '[data-role="preview-start-print"]',
        (button) => button.getBoundingClientRect().y,
      )
    const topBefore = await startTop()
    await doubleClick(preview, '[data-role="preview-print-test-page"]', slipPx)
    await shop.printedBytes()
    await preview.waitForSelector('[data-role="preview-test-page-notice"]')
    expect(await startTop()).toBe(topBefore)
    const closed = windowClosed(preview)
    await doubleClick(preview, '[data-role="preview-return-to-edit"]', slipPx)
    await closed
    expect([gate.batchCount(), program.dialogs.count]).toEqual([4, 0])
  },
)
