/*
 * Drives the transport against a fake `fetch`, so that addresses, headers, error codes and time
 * limits are checked without a network. The helpers build a fresh transport for each exchange and
 * hand back its mocks; a test then looks at the outcome, at what `fetch` received and at whether a
 * warning was logged. The time tests run on a fake clock and read the limits off it. The last
 * table leaves the transport aside and checks which base address the configuration settles on.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import type { ShellHttp } from '@shell/desktopShell'
import { ApiTransport } from './apiTransport'
import { resolveCloudConfig } from './cloudConfig'
import { errorCodeOf } from './cloudRequestError'

/**
 * The time limits expected further down, 15, 25, 25 and 70 seconds, are built on these two values
 * and change with them.
 */
const config = {
  apiBaseUrl: 'https://cloud.invalid',
  requestTimeoutMs: 15_000,
  downloadTimeoutMs: 60_000,
}

function transportOver(answer: ShellHttp['fetch']) {
  const [fetch, warn] = [vi.fn(answer), vi.fn()]
  return {
    transport: new ApiTransport({ config, fetch, appVersion: '1.2.3', log: { warn } }),
    fetch,
    warn,
  }
}

/**
 * Null must stay a missing body: `Response` throws when a 204 is given one. A string goes out
 * unquoted, which lets a case send HTML or an empty text.
 */
const answering = (status: number, body: unknown = null) =>
  transportOver(
    async () =>
      new Response(body === null || typeof body === 'string' ? body : JSON.stringify(body), {
        status,
      }),
  )

it('sends path, query, body and the headers of the protocol', async () => {
  const { transport, fetch } = answering(204)
  const input = {
    params: { id: 'a/b?' },
    query: { q: '吊 牌', cursor: undefined, all: true },
    body: {},
  }
  expect(await transport.call('deletePrintPoint', input, 'secret')).toBeUndefined()
  expect(fetch).toHaveBeenCalledWith(
    'https://cloud.invalid/v1/print-points/a%2Fb%3F?q=%E5%90%8A+%E7%89%8C&all=true',
    {
      method: 'DELETE',
      body: '{}',
      headers: {
        'X-Velmora-Protocol': '1',
        'X-Velmora-App': '1.2.3',
        accept: 'application/json',
        authorization: 'Bearer secret',
        'content-type': 'application/json',
      },
      signal: expect.anything(),
      redirect: 'error',
    },
  )
})

// `encodeURIComponent` leaves dots as they are, and URL parsing would then fold the segment away
// and reach another route.
it.each(['.', '..'])('sends nothing for the path value "%s"', async (id) => {
  const { transport, fetch } = answering(204)
  await expect(transport.call('revokeTask', { params: { id } }, 't')).rejects.toMatchObject({
    code: 'VALIDATION_FAILED',
  })
  expect(fetch).not.toHaveBeenCalled()
})

// The body's code counts if the whole error body fits the schema. Without a message, or with a
// code that the schema does not take, the status decides: 401 gives TOKEN_INVALID. An empty 200
// fails in `JSON.parse`, before the response schema is asked.
it.each([
  [400, { error: { code: 'FORBIDDEN', message: 'no' } }, 'FORBIDDEN'],
  [400, { error: { code: 'FORBIDDEN' } }, 'INTERNAL_ERROR'],
  [401, { error: { code: 'NETWORK_OFFLINE', message: 'no' } }, 'TOKEN_INVALID'],
  [404, '<html>', 'NOT_FOUND'],
  [429, null, 'RATE_LIMITED'],
  [502, null, 'SERVICE_UNAVAILABLE'],
  [200, '', 'NETWORK_OFFLINE'],
  [200, { items: 5 }, 'INTERNAL_ERROR'],
])('takes status %i with %j for %s', async (status, body, code) => {
  const { transport, warn } = answering(status, body)
  await expect(transport.call('listTemplates', {}, 't')).rejects.toMatchObject({ code })
  // INTERNAL_ERROR also comes from the 400 without a message, which logs nothing; hence the check
  // of the status too.
  expect(warn).toHaveBeenCalledTimes(status === 200 && code === 'INTERNAL_ERROR' ? 1 : 0)
})

it.each([
  [403, 'INTERNAL_ERROR'],
  [500, 'SERVICE_UNAVAILABLE'],
])('downloads without headers, and takes status %i for %s', async (status, code) => {
  const { transport, fetch } = answering(status)
  await expect(transport.download('https://files.invalid/a', 5)).rejects.toMatchObject({ code })
  expect(fetch).toHaveBeenCalledWith('https://files.invalid/a', { signal: expect.anything() })
})

/** The seconds until the transport gives up on an answer of which no more than this arrives. */
async function secondsUntilGivenUp(
  exchange: (transport: ApiTransport) => Promise<unknown>,
  arrivingBytes = 0,
) {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { transport } = transportOver(async (_, request) => {
    // The stream is never closed, so the read hangs after the first bytes until the abort makes it
    // fail.
    const start = (body: ReadableStreamDefaultController) => {
      if (arrivingBytes > 0) body.enqueue(new Uint8Array(arrivingBytes))
      request?.signal?.addEventListener('abort', () => body.error())
    }
    return new Response(new ReadableStream({ start }))
  })
  const startedAt = Date.now()
  // The handler is attached before the clock runs, or the rejection would surface as unhandled
  // meanwhile.
  const outcome = exchange(transport).catch(errorCodeOf)
  await vi.runAllTimersAsync()
  expect(await outcome).toBe('NETWORK_OFFLINE')
  return (Date.now() - startedAt) / 1000
}

it('gives each exchange 15 seconds, each download 60, and a second more for every 8,000 bytes', async () => {
  const list = (transport: ApiTransport) => transport.call('listTemplates', {}, 't')
  // JSON adds two quotes, which makes 80,000 bytes to send: 10 seconds on top of 15.
  const body = 'x'.repeat(79_998)
  expect([
    await secondsUntilGivenUp(list),
    await secondsUntilGivenUp(list, 80_000),
    await secondsUntilGivenUp((transport) => transport.call('createTemplate', { body }, 't')),
    await secondsUntilGivenUp(
      (transport) => transport.download('https://files.invalid/a', 90_000),
      80_000,
    ),
  ]).toEqual([15, 25, 25, 70])
})

// After two pieces 2,000 bytes are in, below 2,500, so a third is read and the result is 3,000
// long. That excess shows the caller a wrong file. The bound on `pieces` leaves room for what the
// stream fetches ahead.
it('reads no further than a file may be long', async () => {
  let pieces = 0
  const endless = () =>
    new ReadableStream({ pull: (body) => body.enqueue(new Uint8Array(++pieces && 1000)) })
  const { transport } = transportOver(async () => new Response(endless()))
  expect(await transport.download('https://files.invalid/a', 2500)).toHaveLength(3000)
  expect(pieces).toBeLessThan(6)
})

// In turn: a development override is cut to its origin, a packaged app ignores it, a scheme other
// than http or https falls back to the deployment's address, and a deployment on plain http ends
// at the address that never resolves.
it.each([
  {
    isPackaged: false,
    override: 'http://127.0.0.1:81/a?b',
    own: 'https://a.test',
    url: 'http://127.0.0.1:81',
  },
  {
    isPackaged: true,
    override: 'http://127.0.0.1:81',
    own: 'https://a.test/v1/',
    url: 'https://a.test',
  },
  { isPackaged: false, override: 'ftp://b.test', own: 'https://a.test', url: 'https://a.test' },
  { isPackaged: true, override: '', own: 'http://a.test', url: 'https://cloud.velmora.invalid' },
])('speaks to $url when $override would override $own', ({ isPackaged, override, own, url }) => {
  const deployment = { apiBaseUrl: own, displayName: '' }
  expect(
    resolveCloudConfig({ deployment, isPackaged, env: { VELMORA_CLOUD_URL: override } }).apiBaseUrl,
  ).toBe(url)
})
