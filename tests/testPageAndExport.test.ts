import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { scene } from '@/config/scene'
import { orderProject } from '@/testing/orderProject'
import { tooManyPieces } from '@/utils/errorMessages'
import { clickRole } from './harness/controlBar'
import { openFileName, projectInPage, storeOf } from './harness/mainWindow'
import { clickMenuEntry } from './harness/menus'
import { shownText } from './harness/previewWindow'
import { openShop } from './printing/openShop'
import { scan } from './printing/scanner'
import { readTsplBitmaps } from './printing/tsplBitmaps'

const ROWS = [
  ['羽绒服', 'SKU-1001', '2'],
  ['衬衫', 'SKU-1002', ''],
  ['长裤', 'SKU-1003', '3'],
]

it('the settings dialog prints a test page with the options being edited, and leaves no record', async () => {
  const project = orderProject(ROWS)
  project.label.height = 80
  const { fileName, page, printedBytes } = await openShop(project)
  await clickMenuEntry(page, 'printerSettings')
  await clickRole(page, 'settings-tsc-software')
  await page.locator('[data-tsc-field="density"] input').click({ count: 3 })
  await page.keyboard.type('13')
  await clickRole(page, 'settings-test-page')

  const job = await printedBytes()
  expect(job.toString('latin1')).toContain('DENSITY 13')
  const [bitmap] = readTsplBitmaps(job)
  expect((await scan(bitmap!)).toSorted()).toEqual(['TEST12345', 'TESTQR123'])
  expect([bitmap?.isBlack(0, 0), bitmap?.isBlack(399, 639), bitmap?.isBlack(10, 100)]).toEqual([
    true,
    true,
    false,
  ])
  await shownText(page, 'settings-test-page-notice', scene.preview.printTestPage.done)
  expect([await openFileName(page), (await projectInPage(page)).printLogs]).toEqual([fileName, []])
})

it('the export dialog writes a PDF of all rows and pictures of some, and leaves no record', async () => {
  const { fileName, folder, page, program } = await openShop(orderProject(ROWS), {}, 'norlune')
  await clickMenuEntry(page, 'exportPdf')
  await clickRole(page, 'export-start')
  ;(await program.dialogs.next()).pick(join(folder, '标签.pdf'))
  await page.waitForSelector(`[data-role="export-result"] ::-p-text(${scene.export.savedPdf(5)})`)
  expect(readFileSync(join(folder, '标签.pdf'), 'latin1').match(/\/Type \/Page\b/g)).toHaveLength(5)

  await page.click('[data-format="png"]')
  await page.click(`[data-role="export-dialog"] button::-p-text(${scene.export.dialog.rangeRows})`)
  await page.locator('[data-role="export-row-start"]').fill('5')
  await page.waitForSelector('[data-role="export-start"]:disabled')
  await page.locator('[data-role="export-row-start"]').fill('3')
  await clickRole(page, 'export-start')
  ;(await program.dialogs.next()).pick(folder)
  const path = await page.waitForSelector('[data-role="export-result"] .is-selectable')
  const pictures = (await path?.evaluate(({ textContent }) => textContent)) ?? ''
  expect(readdirSync(pictures).filter((name) => name.endsWith('.png'))).toHaveLength(3)

  // The next rows of the same kind.
  await page.click(`[data-role="export-dialog"] button::-p-text(${scene.export.dialog.rangeRows})`)
  await page.waitForSelector('[data-role="export-start"]:enabled')
  expect([await openFileName(page), (await projectInPage(page)).printLogs]).toEqual([fileName, []])
})

it.each([[['吊牌']], [['吊牌', '合格证']]])(
  'an article number as quantity is not exported (%j)',
  async (templateNames) => {
    const { page, program } = await openShop(
      orderProject([['衬衫', 'A', '6901234567892']], templateNames),
    )
    const print = await storeOf<{ setSelectedTemplateIds(ids: string[]): void }>(page, 'print')
    await print.evaluate((store) => store.setSelectedTemplateIds(['template_0', 'template_1']))
    await clickMenuEntry(page, 'exportImage')
    await clickRole(page, 'export-start')
    await shownText(page, 'export-message', tooManyPieces(6_901_234_567_892, 1_000_000))
    expect(program.dialogs.count).toBe(0)
  },
)
