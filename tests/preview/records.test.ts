import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { read, utils } from '@e965/xlsx'
import type { Page } from 'puppeteer-core'
import { expect, it } from 'vitest'
import { sheetOpsTexts } from '@/config/sheetOpsTexts'
import { scene } from '@/config/scene'
import { orderProject } from '@/testing/orderProject'
import { clickRole, stripMessage } from '../harness/controlBar'
import { projectInPage } from '../harness/mainWindow'
import { clickMenuEntry } from '../harness/menus'
import { openPreview, shownText } from '../harness/previewWindow'
import { typeInCell } from '../harness/sheet'
import { openShop, PRINTER } from '../printing/openShop'
import { scan } from '../printing/scanner'
import { readTsplBitmaps } from '../printing/tsplBitmaps'

const ROWS = [
  ['K-1', '6901234567892', '2'],
  ['K-2', '0012345678905', '3'],
  ['K-3', '6901234567908', '1'],
]

/** Above the SKU's barcode stands a number that counts on from 1001, across jobs. */
function numberedProject() {
  const project = orderProject(ROWS)
  const [style, sku] = project.sheet.columns
  const [text, barcode] = project.templates[0]!.elements
  Object.assign(style!, { name: '款号' })
  Object.assign(sku!, { name: 'SKU' })
  Object.assign(barcode!.source, { columnName: 'SKU' })
  Object.assign(text!.source, {
    mode: 'serial',
    start: 1001,
    step: 1,
    padLength: 6,
    increment: 'piece',
  })
  project.printConfig.serialContinuation = { enabled: true, nextPieceIndex: 0, nextRowIndex: 0 }
  return project
}

/** Each label's commands, from its bitmap to the next label's. */
function labelsOf(job: Buffer): string[] {
  return job.toString('latin1').match(/BITMAP [^]*?PRINT 1,\d+/g) ?? []
}

async function reprintFromNewestRecord(page: Page, sku: string) {
  await clickMenuEntry(page, 'printLogs')
  await clickRole(page, 'print-log-row')
  await clickRole(page, 'print-log-reprint')
  await page.locator(`[data-role="reprint-row"] ::-p-text(${sku})`).click()
  await clickRole(page, 'reprint-confirm')
  await page.waitForSelector('[data-role="reprint-dialog"]', { hidden: true })
}

it('reprints a row of a sorted sheet dot for dot, and that reprint again', async () => {
  const { page, printedBytes, program, saved } = await openShop(numberedProject(), {
    printerName: PRINTER,
  })
  await clickRole(page, 'start-print')
  const first = labelsOf(await printedBytes())
  expect(new Set(first).size).toBe(6)
  await stripMessage(page, 'completed')
  await page.locator('[data-filter-column="2"]').click()
  await page
    .locator(`[data-role="filter-panel"] ::-p-text(${sheetOpsTexts.menu.sortDescending})`)
    .click()
  const preview = await openPreview(program, page)

  for (const round of [1, 2]) {
    await reprintFromNewestRecord(page, '0012345678905')
    await shownText(preview, 'preview-total-pieces', '3')
    await clickRole(preview, 'preview-start-print')
    expect(labelsOf(await printedBytes()), `round ${round}`).toEqual(first.slice(2, 5))
    await clickRole(preview, 'preview-print-close')
    await expect
      .poll(async () => (await projectInPage(page)).printLogs.length, { timeout: 20_000 })
      .toBe(round + 1)
  }

  const { printLogs, quantities } = await saved()
  expect(printLogs.map(({ reprintOf }) => reprintOf)).toEqual([
    null,
    printLogs[0]?.id,
    printLogs[1]?.id,
  ])
  expect(quantities).toEqual(['3', '2', '1'])
  expect((await projectInPage(page)).printConfig.serialContinuation).toMatchObject({
    nextPieceIndex: 6,
  })
})

it('refreshes a reprint with the edited data of its rows, and of no others', async () => {
  const { page, printedBytes, program } = await openShop(numberedProject(), {
    printerName: PRINTER,
  })
  await clickRole(page, 'start-print')
  const first = labelsOf(await printedBytes())
  await stripMessage(page, 'completed')
  await reprintFromNewestRecord(page, '0012345678905')
  const preview = await program.previewPage()
  await shownText(preview, 'preview-total-pieces', '3')

  await page.bringToFront()
  await typeInCell(page, 'B', 3, '0012345678912')
  await clickRole(preview, 'preview-refresh')
  await preview.waitForSelector('[data-role="preview-refresh"]', { hidden: true })
  await shownText(preview, 'preview-total-pieces', '3')
  await clickRole(preview, 'preview-start-print')
  const again = labelsOf(await printedBytes())
  expect(again).toHaveLength(3)
  expect(again).not.toEqual(first.slice(2, 5))
})

it('checks printed labels with a scanner, and hands over their sheet and their count', async () => {
  const shop = await openShop(numberedProject(), { printerName: PRINTER }, 'norlune')
  const { folder, page, program } = shop
  const preview = await openPreview(program, page)
  await clickRole(preview, 'preview-start-print')
  const codes = (await Promise.all(readTsplBitmaps(await shop.printedBytes()).map(scan))).flat()
  expect(codes).toEqual(ROWS.flatMap(([, sku, quantity]) => Array(Number(quantity)).fill(sku)))

  await clickRole(page, 'direct-print-scan-check')
  await page.waitForSelector('[data-role="scan-check-input"]:focus')
  await page.mouse.click(20, 300)
  await page.keyboard.type([...codes, codes[3], ''].join('\n'))
  await shownText(page, 'scan-check-summary', '已核对 7 张，通过 6 张，失败 1 张')
  await page.waitForSelector('[data-role="scan-check-result"] ::-p-text(第 3 行第 1 张已核对过)')
  await clickRole(page, 'scan-check-close')
  const [log] = (await shop.saved()).printLogs
  expect(log?.scanCheck).toMatchObject({
    checkedPieces: 7,
    passedPieces: 6,
    failures: [{ value: '0012345678905', reason: 'duplicate' }],
  })

  await clickRole(preview, 'preview-batch-sheet-export')
  const dialog = await program.dialogs.next()
  expect(dialog.options.defaultPath).toMatch(/本批次打印单-\d{8}-\d{4}\.xlsx$/)
  dialog.pick(join(folder, '单.xlsx'))
  await shownText(
    preview,
    'preview-batch-sheet-notice',
    scene.export.batchSheet.saved('单.xlsx', 3),
  )
  const { 本批次打印单: sheet } = read(readFileSync(join(folder, '单.xlsx'))).Sheets
  expect(utils.sheet_to_json(sheet!, { header: 1 })).toEqual([
    ['款号', 'SKU', '张数', '打印时间'],
    ...ROWS.map((row) => [...row, log?.finishedAt]),
  ])

  await clickMenuEntry(page, 'printStats')
  await shownText(page, 'stats-total', `合计 ${codes.length} 张`)
  expect(
    await page.$eval('[data-role="stats-by-group"] tbody', (rows) => rows.innerText.trim()),
  ).toBe('K-1\t2\nK-2\t3\nK-3\t1')
})
