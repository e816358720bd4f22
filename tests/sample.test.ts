import { fileURLToPath } from 'node:url'
import { expect, it } from 'vitest'
import { clickRole } from './harness/controlBar'
import { readProject } from './harness/projectFiles'
import { openPreview, shownText } from './harness/previewWindow'
import { openShop, PRINTER } from './printing/openShop'
import { garments } from './productData/catalogue'
import { closeDialog, loadStyle, openProductDialog, shown } from './productData/productDialogs'
import { useProductServer } from './productData/useProductServer'

const sampleFor = (extension: string) =>
  readProject(fileURLToPath(new URL(`../samples/garment-tag.${extension}`, import.meta.url)))

const COMPLAINTS = '.tone-warning, .tone-danger'

/** The scanner finds its two codes in either order. */
const tag = (style = '', code = '', quantity = '') =>
  expect.toBeOneOf([`${style},${code} PRINT 1,${quantity}`, `${code},${style} PRINT 1,${quantity}`])

it.each([
  { extension: 'bvkp', brand: undefined, style: 1, code: 7, quantity: 8 },
  { extension: 'nrlp', brand: 'norlune', style: 0, code: 5, quantity: 9 },
] as const)('the $extension sample prints every row without a complaint', async (example) => {
  const { extension, brand, style, code, quantity } = example
  const sample = sampleFor(extension)
  const { program, page, printed } = await openShop(sample, { printerName: PRINTER }, brand)
  const preview = await openPreview(program, page)
  await clickRole(preview, 'preview-start-print')

  expect(await printed()).toEqual(
    sample.sheet.rows.map(({ cells }) => tag(cells[style], cells[code], cells[quantity])),
  )
  await shownText(preview, 'preview-print-result', '共提交 24 张')
  expect(await preview.$('[data-role="preview-issue-toggle"]')).toBeNull()
  expect(await page.$$(COMPLAINTS)).toEqual([])
})

it('product data loaded into the sample of its brand prints as it is', async () => {
  const products = garments(4)
  const { url } = await useProductServer(products)
  const env = { VELMORA_DATASOURCE_DEV_URL: url }
  const shop = await openShop(sampleFor('nrlp'), { printerName: PRINTER }, 'norlune', env)
  const { page, printed } = shop
  await openProductDialog(page)
  await clickRole(page, 'product-sync')
  await shown(page, '同步完成')
  await loadStyle(page, '1070000')
  await closeDialog(page)
  expect(await page.$$(COMPLAINTS)).toEqual([])
  await clickRole(page, 'start-print')
  expect(await printed()).toEqual(
    products.map(({ style_no = '', sku, print_qty = '' }) => tag(style_no, sku, print_qty)),
  )
})
