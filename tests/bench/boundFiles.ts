import { mkdtempSync, writeFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { parseProject } from '@/core/document/parseProject'
import type { useProductData } from '@/stores/productData/useProductData'
import type { useProjectStore } from '@/stores/project/projectStore'
import { openFileName, storeOf } from '../harness/mainWindow'
import { startProgram } from '../harness/startProgram'
import { garments, tagProject } from '../productData/catalogue'
import { startProductServer } from '../productData/productServer'
import { atMost, type BenchResult } from './benchResult'
import { watchStops } from './watchStops'

const ROWS = 100_000
const STOP_LIMIT_PERCENT = { closed: 20, open: 40 }

/** A file with many rows follows the product data while its user works, in another one or in it. */
export async function benchBoundFile(): Promise<BenchResult[]> {
  const products = garments(ROWS)
  const text = JSON.stringify(tagProject(products))
  const folder = mkdtempSync(join(tmpdir(), 'bench-bound-'))
  const path = join(folder, 'bound.nrlp')
  writeFileSync(path, text)
  const server = await startProductServer(products)
  const env = { VELMORA_DATASOURCE_DEV_URL: server.url }
  const program = startProgram({ brand: 'norlune', env })
  try {
    const page = await program.mainPage()
    await openFileName(page)
    await page.evaluate('api.dataSource.getStatus()')
    await page.evaluate('api.dataSource.syncNow()')
    const store = await storeOf<ReturnType<typeof useProductData>>(page, 'productData')
    await store.evaluate((it, file) => it.saveBindings([{ path: file, supplier: null }]), path)
    const session = await page.createCDPSession()
    const bareMs = durationMs(() => JSON.stringify(parseProject(text).project))

    async function updated(state: 'closed' | 'open'): Promise<BenchResult> {
      // What the opening left behind is not the update's.
      await session.send('HeapProfiler.collectGarbage')
      const stops = await watchStops(page)
      await store.evaluate((it) => it.check())
      const stopMs = await stops.longestMs()
      const name = `the longest stop of the window while a bound file of 100,000 rows, ${state}, is updated (${stopMs.toFixed(0)} ms)`
      const share = (100 * stopMs) / bareMs
      return atMost(name, share, '% of barely reading and writing it', STOP_LIMIT_PERCENT[state])
    }

    const closed = await updated('closed')
    const project = await storeOf<ReturnType<typeof useProjectStore>>(page, 'project')
    await project.evaluate((it, file) => it.openProject(file), path)
    // The opening asks for a check of its own.
    await store.evaluate((it) => it.check())
    server.put(...products.slice(0, 1000).map((product) => ({ ...product, retail_price: '259' })))
    return [closed, await updated('open')]
  } finally {
    await program.stop()
    server.stop()
    await rm(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}

function durationMs(work: () => unknown): number {
  const start = performance.now()
  work()
  return performance.now() - start
}
