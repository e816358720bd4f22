import { onTestFinished, vi } from 'vitest'
import type { ImportMode } from '@/core/sheet/data/prepareImport'
import { openProjectPage } from '@/stores/project/testing/openProjectPage'
// The program loads it late; here that would count against the time of whichever test is first.
import '@main/services/productData/openDataSource'
import { garments } from '@tests/productData/catalogue'
import { useProductServer } from '@tests/productData/useProductServer'
import { useProductData } from '../useProductData'

/** A page of the second brand that has synced, with the real main process and a server behind it. */
export async function openProducts(
  catalogue = garments(8),
  options?: Parameters<typeof useProductServer>[1],
) {
  const server = await useProductServer(catalogue, options)
  vi.stubEnv('VELMORA_DATASOURCE_DEV_URL', server.url)
  const { page, project, sheet } = await openProjectPage()
  await project.initialize()
  const products = useProductData()
  const user = { isBusy: false }
  products.start(() => user.isBusy)
  onTestFinished(products.stop)
  await products.check()
  await products.syncNow()

  return {
    server,
    page,
    project,
    sheet,
    products,
    user,
    load: (styleNos: string[] | null, mode: ImportMode = 'overwrite') =>
      products.load({ styleNos, suppliers: [] }, mode),
    column: (position: number) => sheet.rows.map(({ cells }) => cells[position]),
    ticks: () => sheet.rows.map(({ checked }) => (checked ? '✓' : '·')).join(''),
  }
}
