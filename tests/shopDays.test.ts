import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it, vi } from 'vitest'
import { scene } from '@/config/scene'
import { ORDER_COLUMNS, orderProject } from '@/testing/orderProject'
import { clickRole } from './harness/controlBar'
import { pressCtrl } from './harness/mainWindow'
import { clickMenuEntry } from './harness/menus'
import { openPreview, shownText, turnTo } from './harness/previewWindow'
import { clickCell, copyTable, dropFile, tickRow, typeInCell } from './harness/sheet'
import { openShop, PRINTER } from './printing/openShop'

vi.setConfig({ testTimeout: 240_000 })

const BATCH_SIZE = 10
const ORDER = [
  ['羽绒服', 'SKU-1001', '12'],
  ['衬衫', 'SKU-1002', '6'],
  ['长裤', 'SKU-1003', '7'],
]
const DIRECT_PRINT = {
  start: 'start-print',
  stop: 'direct-print-stop',
  close: 'direct-print-dismiss',
}
const PREVIEW = {
  start: 'preview-start-print',
  stop: 'preview-print-stop',
  close: 'preview-print-close',
}
const withQuantities = (...quantities: number[]) =>
  ORDER.map(([name = '', code = ''], index) => [name, code, String(quantities[index])])

it.each([
  { brand: undefined, autoClearQtyAfterPrint: false },
  { brand: 'norlune', autoClearQtyAfterPrint: true },
] as const)(
  'days of a shop print what the window shows, and ask only behind a stop ($brand)',
  async ({ brand, autoClearQtyAfterPrint }) => {
    const settings = { printerName: PRINTER, printBatchSize: BATCH_SIZE, autoClearQtyAfterPrint }
    const project = orderProject(ORDER, ['吊牌', '合格证'])
    const { cups, folder, gate, page, printed, program } = await openShop(project, settings, brand)

    async function importTable(table: readonly string[][], mode: '追加' | '覆盖') {
      const path = join(folder, 'order.csv')
      writeFileSync(path, [ORDER_COLUMNS, ...table].join('\n'))
      await dropFile(page, path)
      await page.locator(`[data-role="import-dialog"] fieldset ::-p-text(${mode})`).click()
      await clickRole(page, 'import-start')
      if (mode === '覆盖') await clickRole(page, 'import-overwrite')
      await page.waitForSelector('[data-role="import-report-dialog"]')
      await page.keyboard.press('Escape')
    }

    async function pasteOver(table: readonly string[][]): Promise<void> {
      await copyTable(page, table)
      await clickCell(page, 'A', 2)
      await pressCtrl(page, 'v')
    }

    /** Answers how many labels came out. A question would hold the first batch back. */
    async function printShown(start = () => clickRole(page, 'start-print')): Promise<number> {
      const pieces = Number(
        await page.$eval('[data-role="total-pieces"]', (one) => one.textContent),
      )
      await start()
      expect(await printedPieces(pieces)).toBe(pieces)
      return pieces
    }

    async function printedPieces(pieces: number): Promise<number> {
      let sent = 0
      for (let batch = 0; batch < Math.ceil(pieces / BATCH_SIZE); batch++) {
        for (const label of await printed()) sent += Number(/PRINT 1,(\d+)/.exec(label)?.[1])
      }
      return sent
    }

    async function stopBehindFirstBatch(
      window = page,
      { start, stop, close } = DIRECT_PRINT,
    ): Promise<void> {
      await clickRole(window, start)
      const letPass = await gate.nextBatch()
      await clickRole(window, stop)
      await letPass()
      await cups.takeJob()
      await clickRole(window, close)
    }

    async function previewRest(pieces: number): Promise<Page> {
      await clickRole(page, 'reprint-confirm')
      const preview = await program.previewPage()
      await shownText(preview, 'preview-total-pieces', String(pieces))
      return preview
    }

    async function printRest(pieces: number): Promise<void> {
      const preview = await previewRest(pieces)
      await clickRole(preview, 'preview-start-print')
      expect(await printedPieces(pieces)).toBe(pieces)
      await clickRole(preview, 'preview-print-close')
    }

    expect(await printShown()).toBe(25)
    await pasteOver(withQuantities(12, 8, 7))
    expect(await printShown()).toBe(27)
    await importTable(withQuantities(12, 8, 9), '覆盖')
    expect(await printShown()).toBe(29)
    const before = autoClearQtyAfterPrint ? 0 : 29
    await importTable(withQuantities(3, 2, 1), '追加')
    await importTable(withQuantities(3, 2, 1), '追加')
    expect(await printShown()).toBe(before + 12)

    await importTable(ORDER, '覆盖')
    await stopBehindFirstBatch()
    // Where quantities are cleared, the next order is typed over the rest: the record has that.
    if (autoClearQtyAfterPrint) {
      await typeInCell(page, 'C', 2, '12')
      await clickMenuEntry(page, 'printLogs')
      await clickRole(page, 'print-log-row')
      await clickRole(page, 'print-log-reprint')
      await clickRole(page, 'reprint-select-unsubmitted')
    } else {
      await clickRole(page, 'start-print')
      await clickRole(page, 'print-rest')
    }
    await printRest(15)
    expect(await printShown()).toBe(25)

    await typeInCell(page, 'C', 2, '4')
    await clickRole(page, 'multi-template-trigger')
    await page.locator('[data-role="multi-template-panel"] ::-p-text(合格证)').click()
    await page.keyboard.press('Escape')
    expect(await printShown()).toBe(autoClearQtyAfterPrint ? 8 : 34)

    await importTable(ORDER, '覆盖')
    await stopBehindFirstBatch()
    const corrected = ORDER.map(([name = '', ...cells]) => [`新${name}`, ...cells])
    await pasteOver([ORDER_COLUMNS, ...corrected])
    await clickRole(page, 'start-print')
    await clickRole(page, 'print-rest')
    const preview = await previewRest(15)
    await stopBehindFirstBatch(preview, PREVIEW)
    await clickRole(preview, PREVIEW.start)
    await clickRole(preview, 'print-rest')
    await printRest(5)
    await clickRole(page, 'start-print')
    await clickRole(page, 'print-rest')
    await printRest(25)

    await importTable(ORDER, '覆盖')
    await stopBehindFirstBatch()
    await importTable([['急单', 'SKU-1004', '5']], '追加')
    for (const row of [0, 1, 2]) await tickRow(page, row)
    const urgent = await openPreview(program, page)
    expect(await printShown(() => clickRole(urgent, PREVIEW.start))).toBe(10)
    // Its result stays open.
    await turnTo(page)
    for (const row of [0, 1, 2, 3]) await tickRow(page, row)
    await clickRole(page, 'start-print')
    await clickRole(page, 'print-rest')
    await previewRest(15)
    await turnTo(page)
    await pasteOver(ORDER.map(([name = '', code, pieces = '']) => [name, `NEW-${code}`, pieces]))
    expect(await printShown()).toBe(50)
    await shownText(page, 'total-pieces', autoClearQtyAfterPrint ? '0' : '50')
    expect(await page.$(`::-p-text(${scene.controlBar.warningConfirmTitle})`)).toBeNull()
  },
)
