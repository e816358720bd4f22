/*
 * Sends real requests through `SystemHttp` to small local servers, and cuts the connection, stops
 * the browser or sets a proxy on the way. Nearly all tests share one instance, and with it a
 * running browser and its profile folder, so their order matters. Where a test ends that browser,
 * the next request starts another.
 */
import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { existsSync, mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { afterAll, expect, it, onTestFinished, vi } from 'vitest'
import { browserPid } from '../browser/testing/browserPid'
import { SystemHttp } from './systemHttp'

// A test may have to start a browser, which alone is given up to 45 seconds.
vi.setConfig({ testTimeout: 60_000 })

const scratch = mkdtempSync(join(tmpdir(), 'http-'))
const profiles = join(scratch, 'http')
const http = new SystemHttp(() => profiles)

// The browser has to be gone first, as it may still write to its profile while the folder is
// removed.
afterAll(async () => {
  await http.end()
  await rm(scratch, { recursive: true, force: true, maxRetries: 5 })
})

async function serve(answer: RequestListener) {
  const server = createServer(answer).listen(0, '127.0.0.1')
  // Some answers are never finished and the browser keeps connections open; `close` alone would
  // wait for them.
  onTestFinished(() => void server.close().closeAllConnections())
  await once(server, 'listening')
  return { server, url: `http://127.0.0.1:${(server.address() as AddressInfo).port}` }
}

// Must stay the first test: once any other has started the shared browser, the profile folder
// exists. The last address already fails in `new URL`, the other two at the check of the protocol.
it.each(['file:///etc/hostname', 'data:,text', 'no address'])(
  'refuses %s without starting a browser',
  async (url) => {
    await expect(http.fetch(url)).rejects.toThrow(TypeError)
    expect(existsSync(profiles)).toBe(false)
  },
)

it('sends method, headers and body, and keeps no cookie', async () => {
  const { url } = await serve(async (request, response) => {
    const { method, headers } = request
    response.writeHead(409, { 'set-cookie': 'a=b', 'x-reason': 'taken' })
    response.end(
      JSON.stringify([method, headers.authorization, headers.cookie, await text(request)]),
    )
  })
  // Only there to be offered the cookie. The second request would bring it back if it were kept; a
  // missing header shows as null in the JSON.
  await http.fetch(url)
  const answer = await http.fetch(url, {
    method: 'PATCH',
    headers: { authorization: 'Bearer a' },
    body: '吊牌 😀',
  })
  expect([answer.status, answer.headers.get('x-reason')]).toEqual([409, 'taken'])
  expect(await answer.json()).toEqual(['PATCH', 'Bearer a', null, '吊牌 😀'])
})

it('sends an order once, though a kept connection is cut before the answer', async () => {
  const orders: unknown[] = []
  const { url } = await serve((request, response) => {
    if (request.url === '/') return response.end()
    orders.push(request.method)
    return response.destroy()
  })
  for (const method of ['POST', 'PUT', 'PATCH', 'DELETE']) {
    // Leaves a kept connection behind from the shared page and one from a page of the order's own
    // method. If the order went out on either, the browser would repeat it after the cut, and
    // `orders` would hold the method twice.
    for (const kept of ['GET', method]) await (await http.fetch(url, { method: kept })).text()
    await expect(http.fetch(`${url}/order`, { method })).rejects.toThrow('Failed to fetch')
  }
  expect(orders).toEqual(['POST', 'PUT', 'PATCH', 'DELETE'])
})

it('brings a long body in pieces, byte for byte', async () => {
  const bytes = randomBytes(10_000_000)
  const { url } = await serve((_, response) => response.end(bytes))
  const reader = (await http.fetch(url)).body!.getReader()
  const pieces: Uint8Array[] = []
  for (let next = await reader.read(); !next.done; next = await reader.read())
    pieces.push(next.value)
  expect(pieces.length).toBeGreaterThan(1)
  expect(Buffer.concat(pieces).equals(bytes)).toBe(true)
})

it('follows a redirect unless told not to', async () => {
  const { url } = await serve((request, response) => {
    // The 204 also takes the way of an answer without body, for which `Response` accepts nothing
    // but null.
    response.writeHead(request.url === '/' ? 302 : 204, { location: '/there' }).end()
  })
  expect((await http.fetch(url)).status).toBe(204)
  await expect(http.fetch(url, { redirect: 'error' })).rejects.toThrow('Failed to fetch')
})

// For "head" the server stays silent, so `fetch` itself is pending; for "body" it sends 2000
// characters and never ends, so `text` is.
it.each(['head', 'body'])('hangs up when cancelled while the %s is awaited', async (awaited) => {
  const { server, url } = await serve((_, response) => {
    if (awaited === 'body') response.write('x'.repeat(2000))
  })
  const canceller = new AbortController()
  const answer = http.fetch(url, { signal: canceller.signal })
  const body = answer.then((head) => head.text())
  const [, response] = await once(server, 'request')
  if (awaited === 'body') await answer
  canceller.abort(new Error('too slow'))
  // The reason given to `abort` comes back from our side at once; the closed response shows that
  // the browser has dropped the connection as well.
  await Promise.all([expect(body).rejects.toThrow('too slow'), once(response, 'close')])
})

it('takes no request that is on its way for idleness, however slow the line', async () => {
  // Faked before the instance starts its browser, so that its idle timer is a fake one.
  // `setImmediate` stays real and lets the answer out.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const slow = new SystemHttp(() => join(scratch, 'slow'))
  onTestFinished(() => slow.end())
  const { url } = await serve((_, response) => {
    // An hour passes while the question is open: the timer of 10 minutes fires six times, and must
    // refresh itself each time instead of ending the browser.
    vi.advanceTimersByTime(60 * 60_000)
    setImmediate(() => response.end('late'))
  })
  expect(await (await slow.fetch(url)).text()).toBe('late')
})

it('fails a body that breaks off', async () => {
  const { url } = await serve((_, response) => {
    response.writeHead(200, { 'content-length': 5000 })
    response.write('x'.repeat(2000), () => response.destroy())
  })
  // The error is made anew from the page's text, so the name is looked for in its message and not
  // in its class.
  await expect(http.fetch(url).then((answer) => answer.text())).rejects.toThrow(TypeError.name)
})

it('fails the requests of a killed browser and starts another', async () => {
  const { server, url } = await serve((request, response) => {
    if (request.url === '/again') response.end('here')
  })
  const lost = http.fetch(url)
  await once(server, 'request')
  process.kill(browserPid(profiles), 'SIGKILL')
  // The message names the DevTools command that was waiting. By then the instance has let go of
  // the browser, so the next request does not run into the dead one.
  await expect(lost).rejects.toThrow('Runtime.callFunctionOn')
  expect(await (await http.fetch(`${url}/again`)).text()).toBe('here')
})

it('ends a browser that hangs and starts another', async () => {
  const { url } = await serve((_, response) => response.end('here'))
  await (await http.fetch(url)).text()
  // Frozen, the process neither answers nor ends, so nothing but our own patience can notice it.
  process.kill(browserPid(profiles), 'SIGSTOP')
  vi.useFakeTimers({ toFake: ['setInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  await expect(http.fetch(url, { signal: AbortSignal.timeout(500) })).rejects.toThrow('timeout')
  vi.advanceTimersByTime(5 * 60_000)
  // Asked repeatedly, because the frozen browser is killed and forgotten only some time after the
  // intervals have run.
  await expect.poll(async () => (await http.fetch(url)).text()).toBe('here')
})

it('goes through the proxy of the system and sends it nothing of its own', async () => {
  const asked: unknown[] = []
  const { server, url } = await serve((request, response) =>
    response.end(`${asked.push(request.url)}`),
  )
  // A request for an https address would reach the proxy as CONNECT, and is counted too.
  server.on('connect', (request, socket) => socket.end(`${asked.push(request.url)}`))
  vi.stubEnv('http_proxy', url).stubEnv('https_proxy', url)
  onTestFinished(() => void vi.unstubAllEnvs())
  // The next browser must start after the proxy variables are set.
  await http.end()
  // The browser's own errands begin with its start and are over long before these.
  const ours = Array.from({ length: 100 }, (_, n) => `http://labels.invalid/${n}`)
  // Names under `.invalid` never resolve, so an answer can only come from the proxy, which is sent
  // the whole address. One after another, they keep their order.
  for (const address of ours) await (await http.fetch(address)).text()
  expect(asked).toEqual(ours)
})
