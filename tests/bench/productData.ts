/*
 * Measures the product data of the running program with 10,000 and with 100,000 products, and
 * judges the large run by the small one or by its own earlier figures. One call of measure is one
 * run: first sync, bare sync, linking of a fifth of the products, then heaps, diff and dialog. The
 * order counts: bareSyncMs reads a snapshot file from the program's data folder, and the diff
 * needs products that changed after they were linked. The main process reports its heap through a
 * module loaded ahead of the program.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import type { useProductData } from '@/stores/productData/useProductData'
import type { useProjectStore } from '@/stores/project/projectStore'
import { openFileName, storeOf } from '../harness/mainWindow'
import { startProgram, type RunningProgram } from '../harness/startProgram'
import { garments } from '../productData/catalogue'
import { closeDialog } from '../productData/productDialogs'
import { PATHS, startProductServer, type Product } from '../productData/productServer'
import { atMost, median, type BenchResult } from './benchResult'

const ROWS = 100_000
const ROUNDS = 5
const HEAP_REPORTER = new URL('reportHeap.mjs', import.meta.url)

type Products = ReturnType<typeof useProductData>

export async function benchProductData(): Promise<BenchResult[]> {
  const tenth = await measure(ROWS / 10)
  const full = await measure(ROWS)
  const ratio = (name: string, value: number, base: number, unit: string, limit: number) =>
    atMost(
      `${name} (${value.toFixed(1)} against ${base.toFixed(1)} ${unit})`,
      value / base,
      '×',
      limit,
    )
  // Ten times the rows may take up to 15 times as long for the dialog and the diff; strictly
  // linear growth would give 10.
  return [
    ratio(
      'first sync of 100,000 products to bare reads and writes',
      full.syncMs,
      full.bareMs,
      'ms',
      2,
    ),
    ratio('opening the product dialog to a tenth of the rows', full.openMs, tenth.openMs, 'ms', 15),
    ratio('diff of 20,000 linked rows to a tenth', full.diffMs, tenth.diffMs, 'ms', 15),
    ratio('main heap after five more syncs', full.later.main, full.first.main, 'MB', 1.2),
    ratio('page heap after five more syncs', full.later.page, full.first.page, 'MB', 1.2),
  ]
}

/** With a fifth of the products in the sheet. */
async function measure(rowCount: number) {
  const catalogue = garments(rowCount)
  const server = await startProductServer(catalogue)
  // The --import option makes Node run the reporter before the program, which lets the main
  // process answer reportHeap.
  const env = { VELMORA_DATASOURCE_DEV_URL: server.url, NODE_OPTIONS: `--import=${HEAP_REPORTER}` }
  const program = startProgram({ brand: 'norlune', env })
  try {
    const page = await program.mainPage()
    await openFileName(page)
    await page.evaluate('api.dataSource.getStatus()')
    const syncMs = await timed(() => page.evaluate('api.dataSource.syncNow()'))
    const bareMs = await bareSyncMs(server.url, program.dataFolder)

    const products = await linkRows(page, catalogue.slice(0, rowCount / 5))
    async function syncChanges(round: number): Promise<void> {
      // Another fiftieth of the catalogue in each round: round 3 takes the indexes 3, 53, 103 and
      // so on, in the large run 2,000 of 100,000 products, 400 of them among the linked fifth.
      const changed = catalogue.filter((_, index) => index % 50 === round)
      server.put(...changed.map(({ sku }) => ({ sku, retail_price: String(round) })))
      await products.evaluate((store) => store.syncNow())
      await openingMs(page)
    }
    // Some seconds behind the new rows the program has backed them up, and keeps more in memory.
    await syncChanges(0)
    const first = await heapsMb(program, page)
    for (let round = 1; round <= ROUNDS; round++) await syncChanges(round)
    const later = await heapsMb(program, page)
    const diffMs = await medianOf(() => products.evaluate(diffingMs))

    // Without a link nothing reads the rows ahead of the dialog, and each sync empties the cache.
    const project = await storeOf<ReturnType<typeof useProjectStore>>(page, 'project')
    await project.evaluate((store) => store.setProductLink(null))
    // The sync before each opening stays outside the time, because medianOf collects what the
    // callback returns.
    const openMs = await medianOf(async () => {
      await products.evaluate((store) => store.syncNow())
      return openingMs(page)
    })
    return { syncMs, bareMs, first, later, diffMs, openMs }
  } finally {
    await program.stop()
    server.stop()
  }
}

async function bareSyncMs(url: string, dataFolder: string): Promise<number> {
  // Read and parsed before the clock starts; timed below are the requests with their parsing and
  // the writes with their JSON.
  const snapshot: unknown = JSON.parse(
    readFileSync(join(dataFolder, 'product-data/snapshot.json'), 'utf8'),
  )
  return timed(async () => {
    // Each answer names the next cursor, and null ends the loop: 100,000 rows at 2,000 a page come
    // to 50 pages.
    for (let cursor: string | null = '0'; cursor !== null;) {
      const response = await fetch(`${url}${PATHS.rowsPath}?cursor=${cursor}&limit=2000`)
      const page: { next_cursor: string | null } = JSON.parse(await response.text())
      cursor = page.next_cursor
    }
    for (let write = 0; write < 10; write++) {
      writeFileSync(join(dataFolder, 'bare.json'), JSON.stringify(snapshot))
    }
  })
}

async function linkRows(page: Page, linked: Product[]) {
  await openingMs(page)
  const products = await storeOf<Products>(page, 'productData')
  // Products without a style number fall out, and a number shared by several products is asked for
  // once.
  const styleNos = [...new Set(linked.flatMap(({ style_no }) => style_no ?? []))]
  await products.evaluate((store, scope) => store.load(scope, 'overwrite'), {
    styleNos,
    suppliers: [],
  })
  return products
}

/**
 * Handed to evaluate and run inside the page, so it can use its argument and the page's globals
 * but nothing else from this module.
 */
async function diffingMs(store: Products): Promise<number> {
  const startedAt = performance.now()
  await store.refreshDiff()
  // An empty diff would be quick and say nothing about the linked rows.
  if (!store.diff?.modified.length) throw new Error('The diff found no change')
  return performance.now() - startedAt
}

async function openingMs(page: Page): Promise<number> {
  const ms = await page.$eval('button[data-role="toolbar-product-data"]', async (button) => {
    const startedAt = performance.now()
    button.click()
    while (!document.querySelector('[data-role="product-matches"]')) {
      await new Promise(requestAnimationFrame)
    }
    return performance.now() - startedAt
  })
  // Closed again, since the next call clicks the same button and waits for the matches to appear;
  // left open, they would be found at once.
  await closeDialog(page)
  return ms
}

async function heapsMb(program: RunningProgram, page: Page) {
  const path = join(program.dataFolder, 'heap')
  // The reporter replies after it has written the file, so the read below finds the full number.
  // Both figures are bytes and become MB through 1e6.
  await program.ask({ kind: 'reportHeap', path })
  const session = await page.createCDPSession()
  await session.send('HeapProfiler.collectGarbage')
  const { usedSize } = await session.send('Runtime.getHeapUsage')
  return { main: Number(readFileSync(path, 'utf8')) / 1e6, page: usedSize / 1e6 }
}

async function timed(work: () => Promise<unknown>): Promise<number> {
  const startedAt = performance.now()
  await work()
  return performance.now() - startedAt
}

async function medianOf(measureOnce: () => Promise<number>): Promise<number> {
  const times: number[] = []
  for (let round = 0; round < ROUNDS; round++) times.push(await measureOnce())
  return median(times)
}
