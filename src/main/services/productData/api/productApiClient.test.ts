/*
 * Runs the client against a local test server, over plain http and over TLS with a pinned
 * certificate. Faults are planted in the server before a request, and the tests check which error
 * code the client makes of them. The last test goes through the whole service, to see that pinning
 * holds in a sync.
 */
import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, it, vi } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { garments } from '@tests/productData/catalogue'
import { dieInBody, PATHS, refuse, send, stallInBody } from '@tests/productData/productServer'
import { useProductServer } from '@tests/productData/useProductServer'
import { openService } from '../testing/openService'
import { createPinnedFetch } from './pinnedFetch'
import { assertSafeBaseUrl, ProductApiClient } from './productApiClient'
import { plainFetch } from './productFetcher'

// Shorter than the client's 60 seconds in connect, so a hanging request fails the test instead of
// passing as OFFLINE.
vi.setConfig({ testTimeout: 30_000 })

/**
 * Needs openssl on the path. The request is split at spaces, so none of its words may contain one.
 * Each call makes a new key, hence another fingerprint under the same subject.
 */
function makeCertificate() {
  const folder = scratchFolder()
  const request = 'req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /CN=products'
  const words = [...request.split(' '), '-keyout', 'key', '-out', 'cert']
  execFileSync('openssl', words, { cwd: folder, stdio: 'ignore' })
  const read = (name: string) => readFileSync(join(folder, name), 'utf8')
  return { key: read('key'), cert: read('cert') }
}

/**
 * The client gets the token 't' and may use http on loopback, which the plain server needs.
 */
async function connect(transport: string, { anonymous = false, timeoutMs = 60_000 } = {}) {
  const tls = transport === 'pinned' ? makeCertificate() : undefined
  const server = await useProductServer(garments(2), { tls })
  const fetcher = tls ? createPinnedFetch(tls.cert) : plainFetch
  const config = { ...PATHS, baseUrl: server.url, anonymous }
  return { server, client: new ProductApiClient(config, fetcher, async () => 't', true, timeoutMs) }
}

/**
 * A last page with a single row; the version is a number here, to be read as text.
 */
const page = (row: object) => ({ rows: [row], next_cursor: null, data_version: 42 })

describe.each(['plain', 'pinned'])('over the %s transport', (transport) => {
  it('names what went wrong', async () => {
    const { server, client } = await connect(transport)
    // The transports differ only at the redirect: fetch rejects it, which reads as OFFLINE, while
    // node:http hands over the 302, which is a status outside 200 to 299.
    for (const [fault, code] of [
      [refuse(401), 'NOT_LOGGED_IN'],
      [refuse(403), 'FORBIDDEN'],
      [refuse(429), 'RATE_LIMITED'],
      [refuse(503), 'SERVER_ERROR'],
      [refuse(404), 'BAD_RESPONSE'],
      [
        refuse(302, { Location: PATHS.rowsPath }),
        transport === 'plain' ? 'OFFLINE' : 'BAD_RESPONSE',
      ],
      [dieInBody, 'OFFLINE'],
      [send('<html>'), 'BAD_RESPONSE'],
      [send({ rows: [], data_version: 1 }), 'BAD_RESPONSE'],
      [send(page({ sku: 'a', updated_at: 'x', supplier: null })), 'BAD_RESPONSE'],
      [send(page({ sku: '', updated_at: 'x' })), 'BAD_RESPONSE'],
    ] as const) {
      // Not awaited, because the promise settles only once the fault has struck, and that takes
      // the request below.
      void server.failAfter(0, fault)
      await expect(client.fetchRows({})).rejects.toMatchObject({ code })
    }
  })

  it('counts a body that never ends as offline, and as cancelled only for the caller', async () => {
    const hurried = await connect(transport, { timeoutMs: 300 })
    void hurried.server.failAfter(0, stallInBody)
    // This signal is passed but never fires, so the client must tell its own timeout from the
    // caller's wish.
    const unfired = new AbortController().signal
    await expect(hurried.client.fetchRows({}, unfired)).rejects.toMatchObject({ code: 'OFFLINE' })

    const { server, client } = await connect(transport)
    const caller = new AbortController()
    // The abort waits until the body has stalled, so it strikes after the headers have arrived.
    void server.failAfter(0, stallInBody).then(() => caller.abort())
    await expect(client.fetchRows({}, caller.signal)).rejects.toMatchObject({ code: 'CANCELLED' })
  })
})

it('fills in what a row leaves out, and takes numbers as texts', async () => {
  const { server, client } = await connect('plain')
  void server.failAfter(0, send(page({ sku: 'a', updated_at: 'x', retail_price_value: 9.5 })))
  // The space and the plus must both survive the query: '1 +8' is sent as 1+%2B8.
  expect(await client.fetchRows({ updatedSince: '1 +8', cursor: 'c' })).toMatchObject({
    rows: [{ deleted: false, row: { fields: { sku: 'a', color: '' }, retailPriceValue: '9.5' } }],
    dataVersion: '42',
    total: null,
  })
  expect(server.requests[0]).toMatchObject({
    url: { search: '?updated_since=1+%2B8&cursor=c&limit=2000' },
    headers: { authorization: 'Bearer t' },
  })
})

it.each([401, 403])('sends no token on an office network, and reads %i so', async (status) => {
  const { server, client } = await connect('plain', { anonymous: true })
  void server.failAfter(0, refuse(status))
  await expect(client.fetchVersion()).rejects.toMatchObject({ code: 'NOT_OFFICE_NETWORK' })
  expect(server.requests[0]?.headers).not.toHaveProperty('authorization')
})

// The last address only begins like a loopback address, so the host must be compared as a whole.
it.each([
  ['', true, '地址不合法'],
  ['http://127.0.0.1', false, '地址必须是 https'],
  ['http://127.0.0.1.example.com', true, '地址必须是 https'],
])('refuses the address %j', (address, allowLoopbackHttp, detail) => {
  expect(() => assertSafeBaseUrl(address, allowLoopbackHttp)).toThrow(detail)
})

it('syncs with the pinned certificate, and sends nothing to a server with another', async () => {
  const [tls, other] = [makeCertificate(), makeCertificate()]
  const syncWith = ({ url }: { url: string }) =>
    openService({ baseUrl: url, trustedCertificate: tls.cert }).service.syncNow()

  // At 2000 rows a page, 4500 rows take at least three requests, each with a connection and a
  // certificate check of its own.
  const genuine = await useProductServer(garments(4500), { tls })
  expect(await syncWith(genuine)).toMatchObject({ ok: true, summary: { rowCount: 4500 } })
  const impostor = await useProductServer(garments(1), { tls: other })
  expect(await syncWith(impostor)).toMatchObject({ failure: { code: 'OFFLINE' } })
  // The handshake took place, but no HTTP request may have arrived, and so no token either.
  expect(impostor.requests).toEqual([])
})
