/*
 * Runs the service against a local test server and checks what a sync fetches, stores and reports.
 * Several tests plant a fault, then call restart for a second service that must go on from what
 * the first one left on disk. The server's request list shows whether a run fetched everything,
 * only changes or a single missing page.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, it, vi } from 'vitest'
import { garment, garments } from '@tests/productData/catalogue'
import {
  dieInBody,
  PATHS,
  send,
  sendWhole,
  stallInBody,
  type Product,
} from '@tests/productData/productServer'
import { useProductServer } from '@tests/productData/useProductServer'
import { openProgram } from '../testing/openProgram'
import type { DataSourceService } from './dataSourceService'
import { sanitizeProductQuery } from './snapshot/productQuery'
import { openService } from './testing/openService'

vi.setConfig({ testTimeout: 30_000 })

/**
 * With three rows a page, the usual eight products take three requests: 3, 3 and 2 rows.
 */
async function openSource(products: Product[] = garments(8)) {
  const server = await useProductServer(products, { pageSize: 3 })
  return { server, ...openService({ baseUrl: server.url }) }
}

/**
 * Sanitizes the query as the request channel does, so malformed queries can be tried here as well.
 */
async function skusOf(service: DataSourceService, query: unknown): Promise<string[]> {
  const { rows } = await service.queryRows(sanitizeProductQuery(query))
  return rows.map(({ sku }) => sku)
}

describe('a sync', () => {
  it('runs once for two callers, and tells of each page', async () => {
    const { service, broadcasts } = await openSource()
    const [first, second] = await Promise.all([service.syncNow(), service.syncNow()])
    await service.getStatus()
    // The very same object, so the second caller joined the running sync instead of starting one.
    expect(first).toBe(second)
    expect(broadcasts.map(({ sync, progress }) => progress?.done ?? sync)).toEqual([
      'syncing',
      3,
      6,
      8,
      'idle',
    ])
  })

  it('fetches only changes, and remembers them as recent until there are others', async () => {
    const { server, service, restart } = await openSource()
    await service.syncNow()
    // The first sync brings every row, yet none of them counts as recent.
    expect(await skusOf(service, { recent: true })).toEqual([])

    // Of these, 1070000-1 and 1070000-3 are the two expected as modified. 1070000-2, where only
    // the price value is set, is not in the recent list below.
    server.put({ sku: '1070000-1', color: '红' }, { sku: '1070000-2', retail_price_value: 1 })
    // As a key of a plain object, __proto__ would set the prototype instead of adding an entry, so
    // this product would get lost.
    server.put({ sku: '__proto__' }, { sku: '1070000-3', supplier: '' })
    server.remove('1070000-0')
    // Removing a product that the snapshot never held must not count: one added and one removed
    // leave 8 rows.
    server.remove('never-seen')
    server.requests.length = 0
    expect(await service.syncNow()).toMatchObject({
      summary: { added: 1, modified: 2, removed: 1 },
    })
    // Only requests for rows carry updated_since, so the second request of this run is the one for
    // the changes.
    expect(server.requests[1]?.url.searchParams.get('updated_since')).toBe(
      '2026-01-01T00:00:07.000Z',
    )

    const next = restart()
    // The version is unchanged, so the sync is skipped, and a skipped sync must not empty the
    // recent list.
    expect(await next.syncNow()).toMatchObject({ skipped: true, summary: { rowCount: 8 } })
    expect(await skusOf(next, { recent: true })).toEqual(['__proto__', '1070000-1', '1070000-3'])
  })

  it('that was cancelled goes on in the next run with the page that it lacks', async () => {
    const { server, service, restart } = await openSource()
    // Two pages arrive and the third stalls, so six rows are there when the sync is cancelled.
    void server.failAfter(2, stallInBody).then(() => service.cancelSync())
    expect(await service.syncNow()).toMatchObject({ failure: { message: '已取消同步。' } })

    server.requests.length = 0
    expect(await restart().syncNow()).toMatchObject({ summary: { added: 2, rowCount: 8 } })
    // A single request: neither the version nor the first two pages are asked for again, and the
    // two rows still lacking are added.
    expect(server.requests.map(({ url }) => url.search)).toEqual(['?cursor=6&limit=2000'])
  })

  it.each([
    ['in one go', false],
    ['cut and gone on with', true],
  ])(
    '%s ends with the version of its first page, and the next brings what changed behind it',
    async (_, isCut) => {
      const server = await useProductServer(garments(8), { pageSize: 3, isSortedBySku: true })
      const { service, restart } = openService({ baseUrl: server.url })
      // Strikes at the second page. In the order of skus, 1070000-0 was on the page already
      // fetched, while 1070001-3 is still to come and arrives with its change.
      void server.failAfter(1, (response, body) => {
        server.put({ sku: '1070000-0', retail_price: '259' }, { sku: '1070001-3', color: '红' })
        if (isCut) dieInBody(response, body)
        else sendWhole(response, body)
      })
      await service.syncNow()
      const next = restart()
      // After a cut, one more run is needed to finish the interrupted download.
      if (isCut) await next.syncNow()
      // Were the last page's version kept instead, the next sync would see nothing new and miss
      // the change to 1070000-0.
      expect(await next.getStatus()).toMatchObject({ dataVersion: '8' })
      expect(await next.syncNow()).toMatchObject({ summary: { modified: 1, dataVersion: '10' } })
    },
  )

  it('fetches everything after a damaged row, which until then is no deleted product', async () => {
    const { server, service, restart, folder } = await openSource()
    await service.syncNow()
    const path = join(folder, 'product-data', 'snapshot.json')
    const snapshot = JSON.parse(readFileSync(path, 'utf8'))
    // The third row loses its fields, so seven of the eight can be read.
    delete snapshot.rows[2].fields
    writeFileSync(path, JSON.stringify(snapshot))
    const next = restart()
    expect(await next.getStatus()).toMatchObject({ rowCount: 7, lastSyncedAt: null })
    expect(await next.syncNow()).toMatchObject({ summary: { added: 1, rowCount: 8 } })
    // Eight rows take three requests, so the third from the end opened the run. It has no
    // updated_since and therefore asks for everything.
    expect(server.requests.at(-3)?.url.search).toBe('?limit=2000')
  })

  it('stops at a cursor that does not advance', async () => {
    const { server, service } = await openSource()
    // The first page already ended with cursor 3; following it again would fetch the same page
    // without end.
    void server.failAfter(1, send({ rows: [], next_cursor: '3', data_version: 8 }))
    expect(await service.syncNow()).toMatchObject({ failure: { code: 'BAD_RESPONSE' } })
  })

  it('fetches everything again when the source starts to name suppliers', async () => {
    const { server, service } = await openSource([{ sku: 'a' }, garment(0)])
    await service.syncNow()
    // Nothing was put on the server since the sync, yet an update is reported. Comparing versions
    // alone would leave the stored rows without suppliers.
    expect(await service.checkUpdate()).toEqual({ ok: true, hasUpdate: true, remoteVersion: '2' })
    expect(await service.syncNow()).toMatchObject({ skipped: false })
    expect(server.requests.at(-1)?.url.search).toBe('?limit=2000')
  })
})

it('never takes the snapshot of another server, and keeps its own without the network', async () => {
  const { server, service, restart } = await openSource()
  await service.syncNow()
  // The domain .invalid is reserved and never resolves, so nothing can come from there.
  const elsewhere = restart({ config: { ...PATHS, baseUrl: 'https://other.invalid' } })
  expect(await elsewhere.getStatus()).toMatchObject({ rowCount: 0, dataVersion: null })

  server.stop()
  const next = restart()
  // The check fails against the stopped server, which is what sets offline in the status.
  await next.checkUpdate()
  expect(await next.getStatus()).toMatchObject({ offline: true, rowCount: 8, dataVersion: '8' })
})

it('answers queries in the order of style numbers, ignoring what is malformed', async () => {
  const { service } = await openSource([
    { sku: 'b', style_no: '2', product_name: 'Abc' },
    { sku: 'c', style_no: '10' },
    { sku: 'Z', style_no: '2' },
  ])
  await service.syncNow()
  // The letters are the expected skus in order. Without a filter cZb agrees with plain text order,
  // where '10' comes before '2' and Z before b. A style number of 201 characters or a list with a
  // number in it is ignored as a whole, while a limit of 0 becomes 1, 2.7 becomes 2 and an offset
  // of -1 becomes 0.
  for (const [query, skus] of [
    [null, 'cZb'],
    [{ styleNo: '2' }, 'Zb'],
    [{ styleNo: 'x'.repeat(201) }, 'cZb'],
    [{ skus: ['b', 'c'] }, 'cb'],
    [{ skus: ['b', 1] }, 'cZb'],
    [{ search: ' ABC ' }, 'b'],
    [{ limit: 0 }, 'c'],
    [{ offset: -1, limit: 2.7 }, 'cZ'],
    [{ offset: 3 }, ''],
  ] as const) {
    // The query is the message of the assertion, so a failure shows which case it was.
    expect((await skusOf(service, query)).join(''), JSON.stringify(query)).toBe(skus)
  }
})

it('serves the main window only', async () => {
  const run = openProgram()
  // The preview window is turned away by the sender check, though its query is well formed.
  await expect(run.ask(run.preview, 'dataSource:queryRows', {})).rejects.toThrow('仅主窗口')
  expect(await run.ask(run.main, 'dataSource:getStatus')).toMatchObject({ enabled: false })
  run.end()
})
