/*
 * Follows changed prices from the server through the sheet to the printed label. The first test
 * moves one file between computers with older and newer product data, to see which changes the
 * program offers and which it loads on request. The second prints 200 products, changes three
 * prices and prints just those again through the preview. `sync` and `pricesIn` serve as their
 * common steps, and the labels are judged by scanning what the printer received.
 */
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it, vi } from 'vitest'
import type { useProductData } from '@/stores/productData/useProductData'
import { scratchFolder } from '@/testing/scratchFolder'
import { clickRole, stripMessage } from '../harness/controlBar'
import { pressCtrl, projectInPage, shownFile, storeOf } from '../harness/mainWindow'
import { readProject } from '../harness/projectFiles'
import { shownText } from '../harness/previewWindow'
import { useProgram } from '../harness/useProgram'
import { openShop, PRINTER } from '../printing/openShop'
import { scan } from '../printing/scanner'
import { readTsplBitmaps } from '../printing/tsplBitmaps'
import { garment, garments, PRICE, tagProject } from './catalogue'
import { closeDialog, loadStyle, openProductDialog, shown } from './productDialogs'
import { useProductServer } from './useProductServer'

vi.setConfig({ testTimeout: 120_000 })

async function sync(page: Page): Promise<void> {
  await openProductDialog(page)
  await clickRole(page, 'product-sync')
  // Waits for the summary to be filled, so callers go on with a finished sync.
  await page.waitForSelector('[data-role="product-sync-summary"]:not(:empty)')
}

async function pricesIn(page: Page) {
  const { sheet } = await projectInPage(page)
  return sheet.rows.map(({ cells }) => cells[PRICE])
}

it('offers no older data than the sheet has, and loads it when its user asks for it', async () => {
  const server = await useProductServer(garments(4))
  const start = { brand: 'norlune', env: { VELMORA_DATASOURCE_DEV_URL: server.url } } as const
  const dataFolder = scratchFolder()
  const path = join(scratchFolder(), '春款.nrlp')
  const packed = useProgram({ ...start, dataFolder })
  // Leaves the first prices in `dataFolder`, which the laptop uses again later without a server.
  await sync(await packed.mainPage())
  await packed.killHard()

  const office = useProgram(start)
  const page = await office.mainPage()
  await sync(page)
  await loadStyle(page, '1070000')
  // One price rises to 259 and a fifth product appears, so the office's sheet becomes newer than
  // the laptop's data.
  server.put({ sku: '1070000-1', retail_price: '259' }, { ...garment(0), sku: '1070000-9' })
  await clickRole(page, 'product-sync')
  await closeDialog(page)
  await clickRole(page, 'product-banner-view')
  await clickRole(page, 'product-apply')
  await shown(page, '已应用：修改 1 行，新增 1 行')
  await pressCtrl(page, 's')
  ;(await office.dialogs.next()).pick(path)
  await shownFile(page, '春款.nrlp')
  // From here on the laptop can only use the data it saved before.
  server.stop()

  const laptop = await useProgram({ ...start, dataFolder, files: [path] }).mainPage()
  await shown(laptop, '离线，使用')
  const products = await storeOf<ReturnType<typeof useProductData>>(laptop, 'productData')
  // The laptop's data differs from the sheet, but it is older, so the differences must not be
  // offered as updates.
  await expect.poll(() => products.evaluate(({ diff }) => diff?.isEmpty)).toBe(true)
  expect(await pricesIn(laptop)).toEqual(['199', '259', '199', '199', '199'])
  await openProductDialog(laptop)
  // Loading is an explicit wish, so the older data may replace the sheet: four rows at 199 again,
  // without the fifth product.
  await clickRole(laptop, 'product-load')
  await shown(laptop, '已载入 4 行产品资料。')
  expect(await pricesIn(laptop)).toEqual(Array(4).fill('199'))
  await closeDialog(laptop)
  await pressCtrl(laptop, 's')
  // The file is polled because the key press does not wait for the save to be written.
  await expect.poll(() => readProject(path).sheet.rows.length).toBe(4)

  // A new server takes the place of the stopped one, with the higher price put after its first
  // four products.
  const reopened = await useProductServer(garments(4))
  reopened.put({ sku: '1070000-1', retail_price: '259' })
  const backEnv = { VELMORA_DATASOURCE_DEV_URL: reopened.url }
  const back = await useProgram({ ...start, env: backEnv, files: [path] }).mainPage()
  await sync(back)
  await closeDialog(back)
  await clickRole(back, 'product-banner-view')
  // The sheet now holds the older data, so the same price of 259 is offered as an update once
  // more.
  await shown(back, '零售价：「199」→「259」')
})

it.each([
  { name: 'are cleared', autoClearQtyAfterPrint: true },
  { name: 'stay', autoClearQtyAfterPrint: false },
])('prints just three changed products again where quantities $name', async (preference) => {
  const products = garments(200)
  const changed = [7, 20, 199].flatMap((index) => products[index] ?? [])
  // The quantities 1, 2 and 3 are set on the products before the server receives them, which makes
  // each label recognisable by its count.
  changed.forEach((product, index) => (product.print_qty = String(index + 1)))
  const server = await useProductServer(products)
  const env = { VELMORA_DATASOURCE_DEV_URL: server.url }
  const preferences = { printerName: PRINTER, ...preference }
  const { page, program, cups, gate } = await openShop(tagProject([]), preferences, 'norlune', env)
  // The spooler need not stop batches here, as the test takes the jobs straight from the server.
  gate.letAllPass()
  await sync(page)
  await clickRole(page, 'product-load')
  await shown(page, '已载入 200 行产品资料。')
  await closeDialog(page)
  await clickRole(page, 'start-print')
  // The labels may come in several jobs, so their pictures are counted up to 200. Each product has
  // its own SKU, so no two labels merge into one picture.
  for (let rows = 0; rows < 200;) rows += readTsplBitmaps((await cups.takeJob()).data).length
  await stripMessage(page, 'completed')

  server.put(...changed.map(({ sku }) => ({ sku, retail_price: '259' })))
  await sync(page)
  await closeDialog(page)
  await clickRole(page, 'product-banner-view')
  await clickRole(page, 'product-apply')
  // It comes once the prices stand in the sheet.
  await page.waitForSelector('[data-role="product-reprint-select"]')
  // Taken after the prices were applied and before the reprint, to be compared at the end.
  const { sheet, printConfig } = await projectInPage(page)
  await clickRole(page, 'product-reprint-select')
  await clickRole(page, 'reprint-confirm')
  const preview = await program.previewPage()
  // The pieces are 1 + 2 + 3, the quantities of the changed products, whether or not the first
  // print cleared them.
  await shownText(preview, 'preview-total-pieces', '6')
  await clickRole(preview, 'preview-start-print')
  const { data } = await cups.takeJob()
  const codes = (await Promise.all(readTsplBitmaps(data).map(scan))).flat()
  // Exactly the three changed SKUs come out, in the order of the sheet.
  expect(codes).toEqual(changed.map(({ sku }) => sku))
  expect(data.toString('latin1').match(/PRINT 1,\d+/g)).toEqual(
    [1, 2, 3].map((n) => `PRINT 1,${n}`),
  )
  await page.waitForSelector('[data-role="product-reprint-banner"]', { hidden: true })
  await clickRole(preview, 'preview-print-close')
  // Printing again must leave the sheet and the print settings as they were, under both
  // preferences.
  expect(await projectInPage(page)).toMatchObject({ sheet, printConfig })
})
