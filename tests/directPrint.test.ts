import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, it, vi } from 'vitest'
import { statusMessageTexts } from '@/config/statusMessageTexts'
import { ORDER_COLUMNS, orderProject } from '@/testing/orderProject'
import { printBatchSubmissionFailed, tooManyPieces } from '@/utils/errorMessages'
import { clickRole, stripMessage } from './harness/controlBar'
import { shownFile } from './harness/mainWindow'
import { clickMenuEntry } from './harness/menus'
import { choosePrinter } from './harness/settings'
import { clickCell, dropFile, typeInCell } from './harness/sheet'
import { openShop, PRINTER, SPARE_PRINTER } from './printing/openShop'

// Every batch opens a print window, which takes seconds on a busy computer.
vi.setConfig({ testTimeout: 120_000 })

const ROWS = [
  ['羽绒服', 'SKU-1001', '12'],
  ['衬衫', 'SKU-1002', ''],
  ['长裤', 'SKU-1003', '13'],
]
const READY = { printerName: PRINTER, printBatchSize: 10, autoClearQtyAfterPrint: true }

describe('a click on the start button', () => {
  it.each([undefined, 'norlune'] as const)(
    'prints imported rows in batches, books them and clears their quantities (%s)',
    async (brand) => {
      const { folder, page, printed, saved } = await openShop(orderProject([]), {}, brand)
      const csv = join(folder, 'order.csv')
      writeFileSync(csv, [ORDER_COLUMNS, ...ROWS].join('\n'))
      await dropFile(page, csv)
      await clickRole(page, 'import-start')
      await page.waitForSelector('[data-role="import-report-dialog"]')
      await page.keyboard.press('Escape')
      await choosePrinter(page, PRINTER, async () => {
        await clickRole(page, 'settings-auto-clear')
        await page.locator('[data-role="settings-batch-size"] input').click({ count: 3 })
        await page.keyboard.type('10')
      })
      await clickRole(page, 'start-print')

      expect([await printed(), await printed(), await printed()]).toEqual([
        ['SKU-1001 PRINT 1,10'],
        ['SKU-1001 PRINT 1,2', 'SKU-1003 PRINT 1,8'],
        ['SKU-1003 PRINT 1,5'],
      ])
      expect(await stripMessage(page, 'completed')).toBe(
        '已发送 25 张到打印机。已把 2 行的数量归零，按 Ctrl+Z 可撤销',
      )
      expect(await saved()).toMatchObject({
        printLogs: [{ status: 'completed', rowQuantities: [12, 0, 13], submittedPieces: 25 }],
        quantities: ['0', '', '0'],
      })
    },
  )

  it('prints the quantity that is still being typed, though it is the first and the button is grey', async () => {
    const { page, printed } = await openShop(orderProject([['衬衫', 'SKU-1', '0']]), READY)
    await clickCell(page, 'C', 2)
    await page.keyboard.type('5')
    await page.click('[data-role="start-print"]:disabled', { delay: 60 })
    expect(await printed()).toEqual(['SKU-1 PRINT 1,5'])
  })

  it('books what went out before the printer was lost, and leaves the rest for another', async () => {
    const { cups, gate, page, printed, saved } = await openShop(orderProject(ROWS), READY)
    await clickRole(page, 'start-print')
    await printed()
    await printed()
    const letPass = await gate.nextBatch()
    await cups.deletePrinter(PRINTER)
    await letPass()

    // The sheet asks for the rest: it is not to be printed from the record as well.
    const message = printBatchSubmissionFailed(PRINTER, { isRestInSheet: true })
    expect(await stripMessage(page, 'failed')).toContain(message)
    expect(await saved()).toMatchObject({
      printLogs: [{ status: 'failed', plannedPieces: 25, submittedPieces: 20 }],
      quantities: ['0', '', '5'],
    })
    await choosePrinter(page, SPARE_PRINTER)
    await clickRole(page, 'start-print')
    expect(await printed()).toEqual(['SKU-1003 PRINT 1,5'])
  })

  it('refuses an article number as a quantity at once, with one template and with two', async () => {
    const project = orderProject([['羽绒服', 'SKU-1', '6901234567892']], ['吊牌', '合格证'])
    const { gate, page } = await openShop(project, READY)
    const refusal = (templateCount: number) =>
      page.waitForFunction(
        (text) => document.querySelector('[data-role="print-feedback"]')?.textContent === text,
        {},
        tooManyPieces(6901234567892 * templateCount, 1_000_000),
      )
    await clickRole(page, 'start-print')
    await refusal(1)
    await clickRole(page, 'multi-template-trigger')
    await page.locator('[data-role="multi-template-panel"] ::-p-text(合格证)').click()
    await page.keyboard.press('Escape')
    await clickRole(page, 'start-print')
    await refusal(2)
    expect(gate.batchCount()).toBe(0)
  })
})

describe('a running job', () => {
  it('is untouched by whatever happens in its pause, and leaves another project alone', async () => {
    const { folder, gate, program, page, printed } = await openShop(orderProject(ROWS), READY)
    await clickRole(page, 'start-print')
    await printed(() => clickRole(page, 'direct-print-pause'))
    await page.waitForSelector('::-p-text(已暂停：已发送 10 张，还有 15 张没发送)')

    await typeInCell(page, 'B', 4, 'EDITED')
    await program.closeMainWindow()
    await page.waitForSelector(
      `[data-role="status-notice"]::-p-text(${statusMessageTexts.jobOpen})`,
    )
    await clickMenuEntry(page, 'modeDesign')
    await page.waitForSelector('[data-role="control-bar"]', { hidden: true })
    const other = join(folder, 'other.bvkp')
    writeFileSync(other, JSON.stringify(orderProject(ROWS)))
    await clickMenuEntry(page, 'openProject')
    const chooser = await program.dialogs.next()
    chooser.pick(other)
    const question = await program.dialogs.next()
    question.click('不保存')
    await shownFile(page, 'other.bvkp')
    expect(gate.batchCount()).toBe(1)

    await clickRole(page, 'direct-print-resume')
    expect([await printed(), await printed()]).toEqual([
      ['SKU-1001 PRINT 1,2', 'SKU-1003 PRINT 1,8'],
      ['SKU-1003 PRINT 1,5'],
    ])
    expect(await stripMessage(page, 'completed')).toBe('已发送 25 张到打印机')
    await page.waitForSelector(
      '::-p-text(打印结束时工程已经更换，这次发送的 25 张会在下次打开原工程时记入。)',
    )
    // Without the star of a change.
    await shownFile(page, 'other.bvkp')
    await program.closeMainWindow()
    expect(await program.ended).toBe(0)
  })

  it('ends with its page, and the reloaded page books it and prints the rest', async () => {
    const { fileName, gate, program, page, printed } = await openShop(orderProject(ROWS), READY)
    const devtools = await page.createCDPSession()
    await clickRole(page, 'start-print')
    await printed(async () => {
      devtools.send('Page.crash').catch(() => {})
      const crashBox = await program.dialogs.next()
      crashBox.click('重新载入')
    })
    const reloaded = await program.mainPage()
    await reloaded.waitForSelector('::-p-text(这个工程有 10 张标签已经打印)')
    await shownFile(reloaded, `${fileName} *`)
    expect(gate.batchCount()).toBe(1)

    await clickRole(reloaded, 'start-print')
    expect([await printed(), await printed()]).toEqual([
      ['SKU-1001 PRINT 1,2', 'SKU-1003 PRINT 1,8'],
      ['SKU-1003 PRINT 1,5'],
    ])
    expect(await stripMessage(reloaded, 'completed')).toContain('已发送 15 张')
    expect(gate.batchCount()).toBe(3)
  })
})
