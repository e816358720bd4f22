import { expect, it, vi } from 'vitest'
import { clickRole, stripMessage } from '../harness/controlBar'
import { openFileName } from '../harness/mainWindow'
import { openPreview, startAtOnce } from '../harness/previewWindow'
import { useProgram } from '../harness/useProgram'
import { openShop, PRINTER } from '../printing/openShop'
import { readTsplBitmaps } from '../printing/tsplBitmaps'
import { garments, tagProject } from './catalogue'
import { closeDialog, loadStyle, openProductDialog, shown } from './productDialogs'
import { useProductServer } from './useProductServer'

vi.setConfig({ testTimeout: 120_000 })

it('prints a new price on the one tag whose product changed, and goes on without the server', async () => {
  const server = await useProductServer(garments(12))
  const env = { VELMORA_DATASOURCE_DEV_URL: server.url }
  const preferences = { printerName: PRINTER, autoClearQtyAfterPrint: false }
  const shop = await openShop(tagProject([]), preferences, 'norlune', env)
  const { page, printedBytes } = shop
  async function printTags(start = () => clickRole(page, 'start-print')): Promise<string[]> {
    await start()
    const bitmaps = readTsplBitmaps(await printedBytes())
    return bitmaps.map(({ widthDots, heightDots, isBlack }) =>
      Array.from({ length: widthDots * heightDots }, (_, dot) =>
        Number(isBlack(dot % widthDots, Math.floor(dot / widthDots))),
      ).join(''),
    )
  }

  await openProductDialog(page)
  await clickRole(page, 'product-sync')
  await shown(page, '同步完成：新增 12 行，修改 0 行，删除 0 行。')
  await loadStyle(page, '1070001')
  await closeDialog(page)
  const before = await printTags()
  await stripMessage(page, 'completed')
  const preview = await openPreview(shop.program, page)

  server.put({ sku: '1070001-2', retail_price: '259' })
  await openProductDialog(page)
  await shown(page, '产品资料有更新：1 行有修改。')
  await closeDialog(page)
  await clickRole(page, 'product-banner-view')
  await shown(page, '零售价：「199」→「259」')
  await clickRole(page, 'product-apply')
  const after = await printTags(() => startAtOnce(preview, shop.gate.batchCount))
  await shown(page, '有 1 行已经打印过，打印后产品资料又改了内容。')
  expect(after.map((tag, index) => tag === before[index])).toEqual([true, true, false, true])

  server.stop()
  await openProductDialog(page)
  await shown(page, '同步的产品资料。')
  await loadStyle(page, '1070002')
  await closeDialog(page)
  expect(await printTags()).toHaveLength(4)
})

it('is no part of the default brand', async () => {
  const server = await useProductServer(garments(4))
  const page = await useProgram({ env: { VELMORA_DATASOURCE_DEV_URL: server.url } }).mainPage()
  await openFileName(page)

  expect(await page.$$('[data-role*="product"], script[src*="roduct"]')).toEqual([])
  expect(await page.evaluate('api.dataSource.syncNow()')).toMatchObject({
    failure: { code: 'NOT_CONFIGURED' },
  })
  expect(server.requests).toEqual([])
})
