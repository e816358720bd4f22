import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it, vi } from 'vitest'
import type { useProductData } from '@/stores/productData/useProductData'
import { scratchFolder } from '@/testing/scratchFolder'
import { clickRole } from '../harness/controlBar'
import { pressCtrl, projectInPage, shownFile, storeOf } from '../harness/mainWindow'
import { typeInCell } from '../harness/sheet'
import { useProgram } from '../harness/useProgram'
import { garment, garments, PRICE } from './catalogue'
import { closeDialog, loadStyle, openProductDialog, shown } from './productDialogs'
import { useProductServer } from './useProductServer'

vi.setConfig({ testTimeout: 120_000 })

async function sync(page: Page): Promise<void> {
  await openProductDialog(page)
  await clickRole(page, 'product-sync')
  await page.waitForSelector('[data-role="product-sync-summary"]:not(:empty)')
}

async function pricesIn(page: Page) {
  const { sheet } = await projectInPage(page)
  return sheet.rows.map(({ cells }) => cells[PRICE])
}

it('keeps what the office took while this computer was away', async () => {
  const server = await useProductServer(garments(4))
  const start = { brand: 'norlune', env: { VELMORA_DATASOURCE_DEV_URL: server.url } } as const
  const dataFolder = scratchFolder()
  const path = join(scratchFolder(), '春款.nrlp')
  const packed = useProgram({ ...start, dataFolder })
  await sync(await packed.mainPage())
  await packed.killHard()

  const office = useProgram(start)
  const page = await office.mainPage()
  await sync(page)
  await loadStyle(page, '1070000')
  server.put({ sku: '1070000-1', retail_price: '259' }, { ...garment(0), sku: '1070000-9' })
  await clickRole(page, 'product-sync')
  await closeDialog(page)
  await clickRole(page, 'product-banner-view')
  await clickRole(page, 'product-apply')
  await shown(page, '已应用：修改 1 行，新增 1 行')
  await pressCtrl(page, 's')
  ;(await office.dialogs.next()).pick(path)
  await shownFile(page, '春款.nrlp')
  server.stop()

  const laptop = await useProgram({ ...start, dataFolder, files: [path] }).mainPage()
  await shown(laptop, '离线，使用')
  const products = await storeOf<ReturnType<typeof useProductData>>(laptop, 'productData')
  await expect.poll(() => products.evaluate(({ diff }) => diff?.isEmpty)).toBe(true)
  await openProductDialog(laptop)
  await clickRole(laptop, 'product-load')
  await shown(laptop, '这张表里有 1 个产品用的资料比本机的新')
  expect(await pricesIn(laptop)).toEqual(['199', '259', '199', '199', '199'])
})

it('offers the old price at the end of a sale whose price had been typed ahead of it', async () => {
  const server = await useProductServer(garments(4))
  const env = { VELMORA_DATASOURCE_DEV_URL: server.url }
  const page = await useProgram({ brand: 'norlune', env }).mainPage()
  await sync(page)
  await loadStyle(page, '1070000')
  await closeDialog(page)
  await typeInCell(page, 'I', 2, '159')
  for (const retail_price of ['159', '199']) {
    server.put({ sku: '1070000-0', retail_price })
    await sync(page)
    await closeDialog(page)
  }
  await clickRole(page, 'product-banner-view')
  await shown(page, '零售价：「159」→「199」')
  await clickRole(page, 'product-apply')
  await shown(page, '已应用：修改 1 行')
  expect(await pricesIn(page)).toEqual(Array(4).fill('199'))
})
