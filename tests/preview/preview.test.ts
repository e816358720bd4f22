import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, it } from 'vitest'
import { statusMessageTexts } from '@/config/statusMessageTexts'
import { orderProject } from '@/testing/orderProject'
import { printBatchSubmissionFailed } from '@/utils/errorMessages'
import { clickRole, stripMessage } from '../harness/controlBar'
import { pressOn } from '../harness/keyboard'
import { projectInPage, shownFile, statusNotice } from '../harness/mainWindow'
import { clickMenuEntry } from '../harness/menus'
import {
  closeJob,
  openPreview,
  pressCloseButton,
  shownText,
  turnTo,
  windowClosed,
} from '../harness/previewWindow'
import { choosePrinter } from '../harness/settings'
import { typeInCell } from '../harness/sheet'
import { openShop, PRINTER, SPARE_PRINTER } from '../printing/openShop'

const ROWS = [
  ['羽绒服', 'SKU-1001', '12'],
  ['衬衫', 'SKU-1002', ''],
  ['长裤', 'SKU-1003', '13'],
]
const IN_TENS = { printerName: PRINTER, printBatchSize: 10, autoClearQtyAfterPrint: true }

it.each([undefined, 'norlune'] as const)(
  'shows a job page by page, and prints the bytes of a direct print (%s)',
  async (brand) => {
    const project = orderProject(ROWS)
    Object.assign(project.label, { cols: 2, rows: 3 })
    const shop = await openShop(project, { printerName: PRINTER }, brand)
    const preview = await openPreview(shop.program, shop.page)
    expect(await preview.title()).toBe('打印预览 — 25 张吊牌 / 5 页')

    await preview.keyboard.press('End')
    await shownText(preview, 'preview-page-input', '5')
    await preview.waitForSelector('[data-page-index="4"] [data-piece-index="24"]')
    await preview.locator('[data-role="preview-page-input"]').click({ count: 3 })
    await preview.keyboard.type('2\n')
    const paper = await preview.waitForSelector('[data-page-index="1"] [data-rendered="yes"]')
    const before = (await paper?.boundingBox())!
    expect(before.y).toBe(
      (await (await preview.$('[data-role="preview-scroll"]'))?.boundingBox())?.y,
    )

    await preview.mouse.move(before.x + before.width / 2, before.y + before.height / 2)
    await preview.keyboard.down('Control')
    await preview.mouse.wheel({ deltaY: -300 })
    await preview.keyboard.up('Control')
    await shownText(preview, 'preview-zoom-percent', '133%')
    const after = (await paper?.boundingBox())!
    expect(after.height / before.height).toBeCloseTo(1.331)
    expect(Math.abs(after.y + after.height / 2 - before.y - before.height / 2)).toBeLessThan(10)

    await clickRole(preview, 'preview-start-print')
    const fromPreview = await shop.printedBytes()
    await shownText(preview, 'preview-print-result', '共提交 25 张')
    await stripMessage(shop.page, 'preview-completed')
    expect((await shop.saved()).printLogs).toMatchObject([
      { status: 'completed', rowQuantities: [12, 0, 13], submittedPieces: 25 },
    ])

    await clickRole(shop.page, 'start-print')
    expect((await shop.printedBytes()).equals(fromPreview)).toBe(true)
  },
)

it('presses no button again for a scanner that reads the new labels, and each one for Tab and Enter', async () => {
  const settings = { printerName: PRINTER, autoClearQtyAfterPrint: false }
  const { gate, page, printedBytes, program } = await openShop(orderProject(ROWS), settings)
  const preview = await openPreview(program, page)
  const press = (role: string) => preview.click(`[data-role="${role}"]`, { delay: 60 })
  const scan = () => preview.keyboard.type('SKU-1001\n')

  await press('preview-print-test-page')
  await printedBytes()
  await scan()
  await press('preview-start-print')
  await printedBytes()
  await closeJob(preview)
  await scan()
  await press('preview-next-page')
  await scan()
  await shownText(preview, 'preview-page-input', '2')
  await press('preview-fit-width')
  await press('preview-zoom-out')
  await scan()
  await preview.keyboard.press('End')
  await shownText(preview, 'preview-page-input', '25')
  await pressOn(preview, 'preview-prev-page')
  await shownText(preview, 'preview-page-input', '24')
  expect(gate.batchCount()).toBe(2)
})

it('shows the last edit of a large sheet each time it is opened, and leads back to a row that gives no label', async () => {
  const rows = Array.from({ length: 20_000 }, (_, index) => [
    '衬衫',
    'A1',
    index === 9000 ? '' : '1',
  ])
  const { program, page } = await openShop(orderProject(rows), IN_TENS)
  await typeInCell(page, 'C', 2, '101')
  const preview = await openPreview(program, page)
  expect(await preview.title()).toBe('打印预览 — 20099 张吊牌 / 20099 页')
  await turnTo(page)
  await typeInCell(page, 'C', 2, '1')
  await openPreview(program, page)
  await shownText(preview, 'preview-title', '打印预览 — 19999 张吊牌 / 19999 页')
  expect(await preview.$('[data-role="preview-refresh"]')).toBeNull()

  const stamp = "localStorage.getItem('velmora.previewWindowAlive')"
  await page.waitForFunction(`${stamp} !== null`)
  await Promise.all([windowClosed(preview), clickRole(preview, 'preview-skipped-rows')])
  await page.waitForFunction(`${stamp} === null`)
  await page.waitForSelector('[data-role="grid-index"] [data-row="9001"]')
})

it(
  'prints by the settings that hold when it starts, to the end of the job',
  { timeout: 120_000 },
  async () => {
    const { cups, gate, program, page, saved } = await openShop(orderProject(ROWS), IN_TENS)
    const preview = await openPreview(program, page)
    const turn = () => clickRole(page, 'settings-rotate')
    await choosePrinter(page, SPARE_PRINTER, turn)
    await clickRole(preview, 'preview-start-print')
    const letPass = await gate.nextBatch()
    await clickRole(preview, 'preview-print-pause')
    await letPass()
    const first = await cups.takeJob()

    await choosePrinter(page, PRINTER, turn)
    await clickRole(preview, 'preview-print-resume')
    const letSecondPass = await gate.nextBatch()
    await clickRole(preview, 'preview-print-stop')
    await letSecondPass()
    const second = await cups.takeJob()
    const upsideDown = 'DIRECTION 0,0'
    expect([first, second].map(({ data }) => data.includes(upsideDown))).toEqual([true, true])
    await stripMessage(page, 'preview-stopped')
    expect((await saved()).printLogs).toMatchObject([{ printerName: SPARE_PRINTER }])
  },
)

describe('in the middle of a job', () => {
  async function afterFirstBatch() {
    const shop = await openShop(orderProject(ROWS), IN_TENS)
    const preview = await openPreview(shop.program, shop.page)
    await clickRole(preview, 'preview-start-print')
    await shop.printed()
    return { ...shop, preview }
  }

  it('a lost printer leaves a record of what went out', async () => {
    const { cups, gate, page, preview, saved } = await afterFirstBatch()
    const letPass = await gate.nextBatch()
    await cups.deletePrinter(PRINTER)
    await letPass()
    await shownText(preview, 'preview-print-title', '打印失败')
    expect(
      await preview.$eval('[data-role="preview-print-result"]', (p) => p.textContent),
    ).toContain(printBatchSubmissionFailed(PRINTER, { isRestInSheet: true }))
    expect(await stripMessage(page, 'preview-stopped')).toContain('计划 25 张，实际发送 10 张')
    expect(await saved()).toMatchObject({
      printLogs: [{ status: 'failed', submittedPieces: 10 }],
      quantities: ['2', '', '13'],
    })
  })

  it('the title bar stops the job, and closes when the batch under way is booked', async () => {
    const { gate, page, preview, printed, saved } = await afterFirstBatch()
    const closed = windowClosed(preview)
    await printed(async () => {
      await pressCloseButton(preview)
      await shownText(preview, 'preview-print-title', '已停止')
    })
    await closed
    await stripMessage(page, 'preview-stopped')
    expect(await saved()).toMatchObject({
      printLogs: [{ status: 'stopped', submittedPieces: 20 }],
      quantities: ['0', '', '5'],
    })
    expect(gate.batchCount()).toBe(2)
  })

  it('another project gets no record of it, and its own gets it at the next opening', async () => {
    const { fileName, folder, page, preview, printed, program } = await afterFirstBatch()
    await printed(() => clickRole(preview, 'preview-print-pause'))
    writeFileSync(join(folder, 'next.bvkp'), JSON.stringify(orderProject([['帽子', 'H1', '3']])))
    await turnTo(page)
    await clickMenuEntry(page, 'openProject')
    ;(await program.dialogs.next()).pick(join(folder, 'next.bvkp'))
    await shownFile(page, 'next.bvkp')

    await clickRole(preview, 'preview-print-stop')
    await page.waitForSelector('::-p-text(这次发送的 20 张会在下次打开原工程时记入)')
    expect((await projectInPage(page)).printLogs).toEqual([])
    await clickRole(preview, 'preview-print-close')
    await shownText(preview, 'preview-total-pieces', '3')

    await turnTo(page)
    await clickMenuEntry(page, 'openProject')
    ;(await program.dialogs.next()).pick(join(folder, fileName))
    await page.waitForSelector('::-p-text(这个工程有 20 张标签已经打印)')
    expect((await projectInPage(page)).printLogs).toMatchObject([{ submittedPieces: 20 }])
  })

  it('a dead page leaves its record, and the next preview prints the rest', async () => {
    const { page, preview, printed, program, saved } = await afterFirstBatch()
    const devtools = await preview.createCDPSession()
    await printed(async () => {
      await program.closeMainWindow()
      await statusNotice(page, statusMessageTexts.jobOpen)
      devtools.send('Page.crash').catch(() => {})
      await windowClosed(preview)
    })

    await stripMessage(page, 'preview-stopped')
    expect(await saved()).toMatchObject({
      printLogs: [{ status: 'stopped', submittedPieces: 20 }],
      quantities: ['0', '', '5'],
    })

    const next = await openPreview(program, page)
    await clickRole(next, 'preview-start-print')
    expect(await printed()).toEqual(['SKU-1003 PRINT 1,5'])
    await expect
      .poll(async () => (await projectInPage(page)).printLogs)
      .toMatchObject([{ submittedPieces: 20 }, { submittedPieces: 5 }])
    await program.closeMainWindow()
    const question = await program.dialogs.next()
    question.click('不保存')
    expect(await program.ended).toBe(0)
  })
})
