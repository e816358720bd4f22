/*
 * Asks the product server for a page of rows or for its data version. Both go through get, which
 * builds the headers and the URL, downloads the text and parses it; the shapes are then checked in
 * wireShapes. The base address is checked once, in the constructor, so a client with an
 * unacceptable one never exists.
 */
import type { BrandDataSource } from '@brands/brandConfig'
import { DataSourceError } from '../dataSourceError'
import type { ProductFetcher } from './productFetcher'
import {
  readDataVersion,
  readRowsPage,
  type ProductDataVersion,
  type ProductRowsPage,
} from './wireShapes'

const REQUEST_TIMEOUT_MS = 60_000
const PAGE_LIMIT = 2000

const LOOPBACK_HOSTS = ['127.0.0.1', 'localhost', '[::1]']

export interface ProductApiConfig extends BrandDataSource {
  /** No token is read or sent: the source knows the office network. */
  readonly anonymous?: boolean
}

interface RowsRequest {
  /** Inclusive, so that rows which share a time are not lost between two pages. */
  readonly updatedSince?: string | null
  readonly cursor?: string | null
}

/**
 * Null and undefined leave a parameter out; an empty string is still sent.
 */
type Query = Record<string, string | null | undefined>

/** Keeps nothing between requests and never retries. Every failure is a `DataSourceError`. */
export class ProductApiClient {
  private readonly base: URL

  constructor(
    private readonly config: ProductApiConfig,
    private readonly fetcher: ProductFetcher,
    private readonly readToken: () => Promise<string | null>,
    allowLoopbackHttp = false,
    private readonly timeoutMs = REQUEST_TIMEOUT_MS,
  ) {
    this.base = assertSafeBaseUrl(config.baseUrl, allowLoopbackHttp)
  }

  async fetchRows(
    { updatedSince, cursor }: RowsRequest,
    signal?: AbortSignal,
  ): Promise<ProductRowsPage> {
    const query = { updated_since: updatedSince, cursor, limit: String(PAGE_LIMIT) }
    return readRowsPage(await this.get(this.config.rowsPath, query, signal))
  }

  async fetchVersion(signal?: AbortSignal): Promise<ProductDataVersion> {
    return readDataVersion(await this.get(this.config.versionPath, {}, signal))
  }

  async get(path: string, query: Query, signal?: AbortSignal): Promise<unknown> {
    const headers = await this.headers()
    const url = new URL(path, this.base)
    for (const [name, value] of Object.entries(query)) {
      if (typeof value === 'string') url.searchParams.set(name, value)
    }
    const body = await this.download(url, headers, signal)
    try {
      return JSON.parse(body)
    } catch {
      throw new DataSourceError('BAD_RESPONSE', '不是有效的数据')
    }
  }

  private async headers(): Promise<Record<string, string>> {
    const accept = { Accept: 'application/json' }
    // Returns before readToken is called, so an anonymous source needs no login.
    if (this.config.anonymous) return accept
    const token = await this.readToken()
    if (!token) throw new DataSourceError('NOT_LOGGED_IN')
    return { ...accept, Authorization: `Bearer ${token}` }
  }

  private async download(url: URL, headers: Record<string, string>, signal?: AbortSignal) {
    // The fetcher gets a signal of this request alone, which both the timer and the caller can
    // fire. The caller's own signal stays apart, so that the catch below can tell a cancellation
    // from a timeout.
    const exchange = new AbortController()
    const end = () => exchange.abort()
    const timer = setTimeout(end, this.timeoutMs)
    signal?.addEventListener('abort', end)
    try {
      // A listener added to a signal that has already fired is not called, so that case is caught
      // here and becomes CANCELLED.
      signal?.throwIfAborted()
      const response = await this.fetcher(url.href, { headers, signal: exchange.signal })
      const refusal = refusalOf(response.status, this.config)
      // The await matters: without it, finally would stop the timer before the body is in, and a
      // broken body would get past the catch.
      if (!refusal) return await response.text()
      // A body that nobody reads would hold its connection.
      end()
      throw refusal
    } catch (error) {
      // The refusal thrown above already has its code and must not turn into OFFLINE.
      if (error instanceof DataSourceError) throw error
      throw new DataSourceError(signal?.aborted ? 'CANCELLED' : 'OFFLINE')
    } finally {
      clearTimeout(timer)
      signal?.removeEventListener('abort', end)
    }
  }
}

export function assertSafeBaseUrl(baseUrl: string, allowLoopbackHttp = false): URL {
  if (!URL.canParse(baseUrl)) throw new DataSourceError('NOT_CONFIGURED', '地址不合法')
  const url = new URL(baseUrl)
  // Hosts are compared whole, so 127.0.0.1.example.com does not count as loopback. The list has
  // [::1] in brackets because a URL's hostname keeps them.
  const isLoopbackHttp = url.protocol === 'http:' && LOOPBACK_HOSTS.includes(url.hostname)
  if (url.protocol === 'https:' || (allowLoopbackHttp && isLoopbackHttp)) return url
  throw new DataSourceError('NOT_CONFIGURED', '地址必须是 https')
}

/**
 * Null means that the body may be read. The order counts: the named codes come first, and the last
 * test takes what remains, so 404 and 302 are BAD_RESPONSE while 503 is SERVER_ERROR. On an
 * anonymous source 401 and 403 both speak of the network, as there is no login to renew.
 */
function refusalOf(status: number, { anonymous }: ProductApiConfig): DataSourceError | null {
  if (status === 401) return new DataSourceError(anonymous ? 'NOT_OFFICE_NETWORK' : 'NOT_LOGGED_IN')
  if (status === 403) return new DataSourceError(anonymous ? 'NOT_OFFICE_NETWORK' : 'FORBIDDEN')
  if (status === 429) return new DataSourceError('RATE_LIMITED')
  if (status >= 500) return new DataSourceError('SERVER_ERROR')
  if (status < 200 || status > 299) return new DataSourceError('BAD_RESPONSE', `状态码 ${status}`)
  return null
}
