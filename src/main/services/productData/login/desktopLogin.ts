/*
 * Sends the user to the login address and waits on a loopback port for the callback that carries
 * the token. The first event settles the one promise: a valid callback, the timeout, an abort, a
 * server error or a browser that did not open. Whichever it is, the same cleanup follows.
 */
import { randomBytes } from 'node:crypto'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { DataSourceError } from '../dataSourceError'
import { answerCallback, CALLBACK_PATH } from './answerCallback'

const LOGIN_TIMEOUT_MS = 180_000
/** The browser must still get its result page. */
const CLOSE_DELAY_MS = 50
const CALLBACK_HOST = '127.0.0.1'

interface DesktopLoginOptions {
  readonly authUrl: string
  /** Rejects when the address could not be opened. */
  readonly openExternal: (url: string) => Promise<void>
  readonly timeoutMs?: number
  readonly allowLoopbackHttp?: boolean
  readonly signal?: AbortSignal
}

/** The employee signs in with the system's browser, which brings the token to a port of ours. */
export async function desktopLogin(options: DesktopLoginOptions): Promise<string> {
  const { openExternal, timeoutMs = LOGIN_TIMEOUT_MS, signal } = options
  const address = safeLoginAddress(options)
  // A signal that is already aborted fires no further event, so the listener below would miss it.
  if (signal?.aborted) throw new DataSourceError('LOGIN_CANCELLED')
  const state = randomBytes(16).toString('hex')
  const server = createServer()
  // Aborting it removes the listener from the caller's signal and tells a late listen callback
  // that the login is over.
  const ended = new AbortController()
  let timer: NodeJS.Timeout | undefined

  try {
    return await new Promise<string>((resolve, reject) => {
      const cancel = (detail?: string) => reject(new DataSourceError('LOGIN_CANCELLED', detail))
      timer = setTimeout(() => reject(new DataSourceError('LOGIN_TIMEOUT')), timeoutMs)
      signal?.addEventListener('abort', () => cancel(), { signal: ended.signal })
      server.on('error', () => cancel('本机端口不可用'))
      server.on('request', (request, response) => {
        const token = answerCallback(request, response, state)
        if (token !== null) resolve(token)
      })
      // Port 0 lets the system choose a free one, so the redirect address can be completed only
      // once the server listens.
      server.listen(0, CALLBACK_HOST, () => {
        // A timeout or abort can come before the port is open; no browser should open then.
        if (ended.signal.aborted) return
        const { port } = server.address() as AddressInfo
        address.searchParams.set('redirect_uri', `http://${CALLBACK_HOST}:${port}${CALLBACK_PATH}`)
        address.searchParams.set('state', state)
        openExternal(address.href).catch(() => cancel('没能打开浏览器'))
      })
    })
  } finally {
    clearTimeout(timer)
    ended.abort()
    // Not awaited: the caller has its outcome at once while the response still goes out.
    setTimeout(() => closeServer(server), CLOSE_DELAY_MS)
  }
}

function closeServer(server: Server): void {
  // Closing alone would leave the server waiting for connections that are still in use.
  server.close()
  server.closeAllConnections()
}

function safeLoginAddress({ authUrl, allowLoopbackHttp }: DesktopLoginOptions): URL {
  const url = URL.canParse(authUrl) ? new URL(authUrl) : null
  if (url?.protocol === 'https:') return url
  const isHttp = url?.protocol === 'http:'
  if (allowLoopbackHttp && isHttp && ['127.0.0.1', 'localhost'].includes(url.hostname)) return url
  throw new DataSourceError('NOT_CONFIGURED', '登录地址必须是 https')
}
