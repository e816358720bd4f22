import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, vi } from 'vitest'
import { ORDER_COLUMNS, orderProject } from '@/testing/orderProject'
import { scratchFolder } from '@/testing/scratchFolder'
import { clickRole, stripMessage } from './harness/controlBar'
import { openFileName, pressCtrl, projectInPage, shownFile, storeOf } from './harness/mainWindow'
import { clickMenuEntry } from './harness/menus'
import { openPreview } from './harness/previewWindow'
import { dropFile, typeInCell } from './harness/sheet'
import { useProgram } from './harness/useProgram'
import { useSpooler } from './printing/useSpooler'

vi.setConfig({ testTimeout: 150_000 })

const PRINTER = 'TSC_TE244'
const ROWS = [
  ['羽绒服', 'SKU-1001', '12'],
  ['衬衫', 'SKU-1002', ''],
  ['长裤', 'SKU-1003', '13'],
]
/** Booking a job takes a while with so many, printed or not. */
const MANY_ROWS = Array.from({ length: 20_000 }, (_, row) => ['围巾', `SKU-${2000 + row}`, ''])
const preferences = { printerName: PRINTER, printBatchSize: 10, autoClearQtyAfterPrint: true }

/** A shop whose program can be killed and started again. */
async function openShop(brand: 'brenvik' | 'norlune') {
  const dataFolder = scratchFolder()
  writeFileSync(join(dataFolder, 'config.json'), JSON.stringify({ preferences }))
  const { env, ...spooler } = await useSpooler(dataFolder, [PRINTER])
  const start = (files: string[] = []) => useProgram({ brand, dataFolder, env, files })
  return { ...spooler, dataFolder, start }
}

it.each([
  { brand: 'brenvik', fileName: 'order.bvkp' },
  { brand: 'norlune', fileName: 'order.nrlp' },
] as const)(
  'a power cut in the second batch leaves a record, and only the rest to print ($brand)',
  async ({ brand, fileName }) => {
    const { dataFolder, gate, printed, start } = await openShop(brand)
    const file = join(dataFolder, fileName)
    writeFileSync(file, JSON.stringify(orderProject([...ROWS, ...MANY_ROWS])))
    const first = start([file])
    const page = await first.mainPage()
    await shownFile(page, fileName)
    await clickRole(page, 'start-print')
    await printed()
    const letPass = await gate.nextBatch()
    await first.killHard()
    await letPass()

    const next = await start([file]).mainPage()
    // At once: the start waits until the project knows what is out.
    await clickRole(next, 'start-print')
    await next.waitForSelector('::-p-text(这个工程有 10 张标签已经打印)')
    const doubt = '::-p-text(最后 10 张可能已经打出)'
    await next.waitForSelector(`[data-role="doubtful-labels"] ${doubt}`)
    await next.waitForSelector(`[data-role="print-confirmation"] ${doubt}`)
    await shownFile(next, `${fileName} *`)
    await next.locator('::-p-text(继续打印)').click()
    expect(await printed()).toEqual(['SKU-1001 PRINT 1,2', 'SKU-1003 PRINT 1,8'])
    expect(await printed()).toEqual(['SKU-1003 PRINT 1,5'])
    await stripMessage(next, 'completed')
    await next.waitForSelector('[data-role="doubtful-labels"]', { hidden: true })
    expect((await projectInPage(next)).printLogs).toMatchObject([
      { status: 'stopped', submittedPieces: 10 },
      { status: 'completed', submittedPieces: 15 },
    ])
  },
)

it.each([
  { way: 'left without a save', brand: 'brenvik', extension: 'bvkp' },
  { way: 'saved under another name', brand: 'norlune', extension: 'nrlp' },
] as const)('a printed order that is $way leaves its file as it was', async (example) => {
  const { brand, extension, way } = example
  const { dataFolder, printed, start } = await openShop(brand)
  const pathOf = (name: string) => join(dataFolder, `${name}.${extension}`)
  writeFileSync(pathOf('order'), JSON.stringify(orderProject(ROWS)))
  const program = start([pathOf('order')])
  const page = await program.mainPage()
  await shownFile(page, `order.${extension}`)
  await clickRole(page, 'start-print')
  for (let batch = 0; batch < 3; batch++) await printed()
  await stripMessage(page, 'completed')
  if (way === 'saved under another name') {
    await clickMenuEntry(page, 'saveProjectAs')
    ;(await program.dialogs.next()).pick(pathOf('monday'))
    await shownFile(page, `monday.${extension}`)
  }
  await program.closeMainWindow()
  if (way === 'left without a save') (await program.dialogs.next()).click('不保存')
  expect(await program.ended).toBe(0)

  const next = start([pathOf('order')])
  const nextPage = await next.mainPage()
  await shownFile(nextPage, `order.${extension}`)
  const unbooked = await storeOf<{ booked: () => Promise<void> }>(nextPage, 'unbookedJobs')
  await unbooked.evaluate((store) => store.booked())
  const { sheet, printLogs } = await projectInPage(nextPage)
  expect([sheet.rows.map(({ cells }) => cells[2]), printLogs]).toEqual([['12', '', '13'], []])
  // Nobody asks: it has no changes.
  await next.closeMainWindow()
  expect(await next.ended).toBe(0)
})

it('a power cut leaves a record of work that was never saved, in its backup', async () => {
  const { dataFolder, gate, start } = await openShop('brenvik')
  const csv = join(dataFolder, 'order.csv')
  writeFileSync(csv, [ORDER_COLUMNS, ...ROWS].join('\n'))
  const first = start()
  const page = await first.mainPage()
  await openFileName(page)
  await dropFile(page, csv)
  await clickRole(page, 'import-start')
  await page.waitForSelector('[data-role="import-report-dialog"]')
  await page.keyboard.press('Escape')
  await clickRole(page, 'start-print')
  // Its template is still blank.
  await page.locator('::-p-text(继续打印)').click()
  const letPass = await gate.nextBatch()
  await first.killHard()
  await letPass()

  const program = start()
  ;(await program.dialogs.next()).click('恢复')
  const next = await program.mainPage()
  await next.waitForSelector('::-p-text(最后 10 张可能已经打出)')
  expect((await projectInPage(next)).printLogs).toMatchObject([
    { submittedPieces: 0, doubtfulPieces: 10 },
  ])
})

it('says that labels are in no record while the data folder refuses them, until they are saved', async () => {
  const { dataFolder, printed, start } = await openShop('brenvik')
  const file = join(dataFolder, 'order.bvkp')
  writeFileSync(file, JSON.stringify(orderProject(ROWS)))
  // Where a file is, no folder can be made.
  writeFileSync(join(dataFolder, 'print-journal'), '')
  const program = start([file])
  const page = await program.mainPage()
  await shownFile(page, 'order.bvkp')
  await clickRole(page, 'start-print')
  await printed()
  const text = '这次打印还没有记入任何记录'
  await page.waitForSelector(`[data-state="printing"] ::-p-text(${text})`)
  await printed()
  await printed()
  await page.waitForSelector(`[data-state="completed"] ::-p-text(${text})`)
  await clickRole(page, 'direct-print-dismiss')

  await typeInCell(page, 'C', 2, '3')
  const preview = await openPreview(program, page)
  await clickRole(preview, 'preview-start-print')
  await printed()
  await page.waitForSelector(`[data-state="preview-completed"] ::-p-text(${text})`)
  await pressCtrl(page, 's')
  await page.waitForFunction((part) => !document.body.textContent.includes(part), {}, text)
})
