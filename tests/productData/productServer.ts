import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { createServer as createTlsServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import type { WireRow } from '@main/services/productData/api/wireShapes'

export const PATHS = {
  rowsPath: '/api/open/tag-rows',
  versionPath: '/api/open/tag-rows/version',
  desktopAuthPath: '/api/auth/desktop',
}

export type Product = Omit<WireRow, 'updated_at'>

/** Answers a request in the server's place; `body` is what the server would have sent. */
export type Fault = (response: ServerResponse, body: string) => void

interface ServerOptions {
  /** The most that a page holds, whatever was asked for. */
  pageSize?: number
  /** Pages go by SKU, so that a change behind the cursor comes in no later page. */
  isSortedBySku?: boolean
  tls?: { key: string; cert: string }
  /** With it, only its bearer is served, and the login page hands it out. */
  token?: string
}

const FIRST_CHANGE_MS = Date.UTC(2026, 0, 1)

/** The firm's product system: a list of changes, of which each product keeps its last. */
export async function startProductServer(products: Product[], options: ServerOptions = {}) {
  const { pageSize = Infinity, isSortedBySku = false, tls, token } = options
  /** A change's position is its time and its cursor; overtaken ones leave a hole. */
  const changes: (WireRow | null)[] = []
  const positions = new Map<string, number>()
  const requests: { url: URL; headers: IncomingMessage['headers'] }[] = []
  let planned: { after: number; fault: Fault } | null = null

  function put(...changed: Product[]): void {
    for (const product of changed) {
      const position = positions.get(product.sku) ?? changes.length
      const updated_at = new Date(FIRST_CHANGE_MS + changes.length * 1000).toISOString()
      const row = { ...changes[position], deleted: undefined, ...product, updated_at }
      if (position < changes.length) changes[position] = null
      positions.set(product.sku, changes.push(row) - 1)
    }
  }

  function rowsPage(query: URLSearchParams) {
    const since = Date.parse(query.get('updated_since') ?? '') || FIRST_CHANGE_MS
    const first = (since - FIRST_CHANGE_MS) / 1000
    const limit = Math.min(pageSize, Number(query.get('limit')))
    if (isSortedBySku) return pageBySku(first, query.get('cursor') ?? '', limit)
    const rows: WireRow[] = []
    let next = Number(query.get('cursor') ?? first)
    for (; next < changes.length && rows.length < limit; next++) {
      const row = changes[next]
      if (row) rows.push(row)
    }
    const next_cursor = next < changes.length ? String(next) : null
    const total = first === 0 ? positions.size : null
    return { rows, next_cursor, data_version: changes.length, total }
  }

  function pageBySku(first: number, cursor: string, limit: number) {
    const due = changes.slice(first).flatMap((row) => (row && row.sku > cursor ? [row] : []))
    const rows = due.toSorted((a, b) => (a.sku < b.sku ? -1 : 1)).slice(0, limit)
    const next_cursor = due.length > rows.length ? rows.at(-1)?.sku : null
    return { rows, next_cursor, data_version: changes.length, total: null }
  }

  function answer({ url: target = '', headers }: IncomingMessage, response: ServerResponse): void {
    const url = new URL(target, 'http://products')
    requests.push({ url, headers })
    if (url.pathname === PATHS.desktopAuthPath) return signIn(url.searchParams, response, token)
    if (token && headers.authorization !== `Bearer ${token}`) return refuse(401)(response, '')
    const body = JSON.stringify(
      url.pathname === PATHS.rowsPath
        ? rowsPage(url.searchParams)
        : {
            data_version: changes.length,
            supplier_available: changes.at(-1)?.supplier !== undefined,
          },
    )
    const fault = planned && planned.after-- === 0 ? planned.fault : sendWhole
    fault(response, body)
  }

  for (const product of products) put(product)
  const server = tls ? createTlsServer(tls, answer) : createServer(answer)
  await once(server.listen(0, '127.0.0.1'), 'listening')

  return {
    url: `${tls ? 'https' : 'http'}://127.0.0.1:${(server.address() as AddressInfo).port}`,
    requests,
    /** New products, or the given fields of known ones. */
    put,
    remove: (sku: string) => put({ sku, deleted: true }),
    /** Answers this many requests as usual and the next with the fault; settles when it has. */
    failAfter: (after: number, fault: Fault) =>
      new Promise<void>((resolve) => {
        planned = { after, fault: (...args) => resolve(fault(...args)) }
      }),
    stop(): void {
      server.close()
      server.closeAllConnections()
    },
  }
}

export const sendWhole: Fault = (response, body) => {
  response.writeHead(200, { 'Content-Type': 'application/json' }).end(body)
}

export function refuse(status: number, headers = {}): Fault {
  return (response) => void response.writeHead(status, headers).end()
}

export function send(body: unknown): Fault {
  return (response) => sendWhole(response, typeof body === 'string' ? body : JSON.stringify(body))
}

export const stallInBody: Fault = (response, body) => {
  response.writeHead(200).write(body.slice(0, body.length / 2))
}

export const dieInBody: Fault = (response, body) => {
  response.writeHead(200).write(body.slice(0, body.length / 2), () => response.destroy())
}

function signIn(query: URLSearchParams, response: ServerResponse, token = ''): void {
  const answer = new URLSearchParams({ state: query.get('state') ?? '', token })
  response.writeHead(302, { Location: `${query.get('redirect_uri')}?${answer}` }).end()
}
