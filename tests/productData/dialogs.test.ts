/*
 * Drives the product data dialog as a user would, with four sizes of one style on the server. The
 * first test types prices into the sheet, changes the same prices on the server, and settles the
 * conflicts for a chosen set of products. The second measures a field's place before and after two
 * syncs, so that a message cannot push it from under the pointer.
 */
import { expect, it, vi } from 'vitest'
import { clickRole } from '../harness/controlBar'
import { projectInPage } from '../harness/mainWindow'
import { doubleClick } from '../harness/pointer'
import { typeInCell } from '../harness/sheet'
import { useProgram } from '../harness/useProgram'
import { garments, PRICE } from './catalogue'
import { closeDialog, openProductDialog, shown } from './productDialogs'
import { useProductServer } from './useProductServer'

vi.setConfig({ testTimeout: 120_000 })

it('keeps what was typed unless the user chooses otherwise, and touches only chosen products', async () => {
  const server = await useProductServer(garments(4))
  const env = { VELMORA_DATASOURCE_DEV_URL: server.url }
  const page = await useProgram({ brand: 'norlune', env }).mainPage()
  await openProductDialog(page)
  await clickRole(page, 'product-sync')
  await clickRole(page, 'product-mode-append')
  // The button has to be enabled first, or the clicks would have no effect.
  await page.waitForSelector('[data-role="product-load"]:enabled')
  // In append mode a second load could add the products again; the message and the four prices at
  // the end hold it to one.
  await doubleClick(page, '[data-role="product-load"]')
  const loaded = '[data-role="product-results"] ::-p-text(已载入 4 行产品资料。)'
  await page.waitForSelector(loaded)
  await clickRole(page, 'product-scope-named')
  // The message speaks of the load before, so choosing another scope has to take it away.
  await page.waitForSelector(loaded, { hidden: true })
  await closeDialog(page)
  // Row 2 of the sheet is the first product, as row 1 is the header. The prices of the first two
  // products are now the user's own.
  await typeInCell(page, 'I', 2, '10')
  await typeInCell(page, 'I', 3, '20')

  // All four prices change, but only the two typed over have changed on both sides.
  server.put(...garments(4).map(({ sku }) => ({ sku, retail_price: '259' })))
  await openProductDialog(page)
  await clickRole(page, 'product-view-updates')
  await shown(page, '需要你选择（2 处两边都改过）')
  // Takes the server's price for the second conflict; the first is left as it is and keeps the
  // user's 10.
  await page.locator('.conflict:nth-child(2) ::-p-text(用产品资料的)').click()
  await page.locator('::-p-text(只应用我选的产品)').click()
  // With the choice limited to picked products and none picked yet, there is nothing to apply.
  await page.waitForSelector('[data-role="product-apply"]:disabled')
  await clickRole(page, 'product-update-picker')
  // Each part is the end of one SKU. 1070000-2 is left out on purpose.
  for (const part of ['00-0', '00-1', '00-3']) {
    await page.keyboard.type(part)
    await page.keyboard.press('Enter')
  }
  await page.keyboard.press('Escape')
  await clickRole(page, 'product-apply')
  await shown(page, '已应用：修改 3 行，新增 0 行，取消勾选 0 行，保留你改的 1 处。')

  const { sheet } = await projectInPage(page)
  // In order: the typed price that was kept, the conflict given to the server, the product not
  // chosen, and the plain update.
  expect(sheet.rows.map(({ cells }) => cells[PRICE])).toEqual(['10', '259', '199', '259'])
  // The product that was not chosen is still on offer afterwards.
  await shown(page, '产品资料有更新：1 行有修改。')
})

it('leaves the fields where the user is about to click when a sync ends', async () => {
  const server = await useProductServer(garments(4))
  const env = { VELMORA_DATASOURCE_DEV_URL: server.url }
  const page = await useProgram({ brand: 'norlune', env }).mainPage()
  await openProductDialog(page)
  // Measured within the dialog, which may still be sliding in.
  const placeOfScope = () =>
    page.$eval('[data-role="product-scope-named"]', (scope) => {
      const dialog = scope.closest('[data-role="product-data-dialog"]')!
      return Math.round(scope.getBoundingClientRect().top - dialog.getBoundingClientRect().top)
    })
  // Taken before the first sync, while there is no result to show.
  const before = await placeOfScope()
  await clickRole(page, 'product-sync')
  await shown(page, '同步完成：新增 4 行')
  expect(await placeOfScope()).toBe(before)
  server.put(...garments(4).map(({ sku }) => ({ sku, retail_price: '259' })))
  await clickRole(page, 'product-sync')
  await shown(page, '修改 4 行')
  // The second sync reports changes instead of additions, and this other message must not move the
  // field either.
  expect(await placeOfScope()).toBe(before)
})
