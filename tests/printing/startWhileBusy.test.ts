/*
 * Clicks the print button at moments when the program is occupied with files. A print during a
 * save must come out, while one during the reading of another order must be turned away with the
 * busy message. Named pipes hold each reading open until the test writes, so the clicks fall into
 * that time for certain.
 */
import { execFileSync } from 'node:child_process'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, it, vi } from 'vitest'
import { statusMessageTexts } from '@/config/statusMessageTexts'
import { ORDER_COLUMNS, orderProject } from '@/testing/orderProject'
import { pressCtrl } from '../harness/mainWindow'
import { clickToolbarButton } from '../harness/menus'
import { typeInCell } from '../harness/sheet'
import { openShop, PRINTER } from './openShop'

/** What a start may meet, with what comes of the file: nothing, or the next order. */
const ARRIVALS = [
  { button: '导入 Excel', name: 'next.csv', order: `${ORDER_COLUMNS}\n长裤,NEXT,1`, asks: true },
  { button: '打开', name: 'next.bvkp', order: JSON.stringify(orderProject([])), asks: false },
]

it('prints the open order during its save, and none that is about to give way to another', async () => {
  const settings = { printerName: PRINTER, autoClearQtyAfterPrint: false }
  const shop = await openShop(orderProject([['衬衫', 'SKU-1', '1']]), settings)
  const { folder, gate, page, printed, program } = shop
  const start = () => page.click('[data-role="start-print"]', { delay: 60 })
  const busy = `[data-role="control-bar"] ::-p-text(${statusMessageTexts.busy})`

  await typeInCell(page, 'A', 2, '大衣')
  // Nothing waits for the save to end here, so that the next click can meet it still running.
  await pressCtrl(page, 's')
  await start()
  expect(await printed()).toEqual(['SKU-1 PRINT 1,1'])
  await shop.saved()

  for (const { button, name, order, asks } of ARRIVALS) {
    // Whoever reads it waits until it is written, as for a folder on the network.
    const path = join(folder, name)
    execFileSync('mkfifo', [path])
    // The first round ends the reading with no content, the second with a whole order.
    for (const content of ['', order]) {
      await clickToolbarButton(page, button)
      const dialog = await program.dialogs.next()
      dialog.pick(path)
      // The program may not have begun to read yet, so the click is repeated until the busy
      // message appears.
      await vi.waitFor(async () => {
        await start()
        expect(await page.$(busy)).not.toBeNull()
      })
      // Opening a pipe for writing waits for its reader, and closing it gives the reader the end
      // of the file.
      await writeFile(path, content)
      if (asks) {
        await page.waitForSelector('[role$="dialog"]')
        await page.keyboard.press('Escape')
      }
      await page.waitForSelector(busy, { hidden: true })
    }
  }
  // The one batch is that of the first print, so none of the clicks during the readings got
  // through.
  expect(gate.batchCount()).toBe(1)
})
