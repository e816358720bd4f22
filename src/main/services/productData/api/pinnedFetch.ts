/*
 * Fetches over TLS from a server that is known by one certificate. For each request a socket is
 * opened and its certificate compared with the fingerprint computed at creation; only then does
 * node:http write the request on it. The abort signal is watched in two stretches, first during
 * the handshake and then during the exchange.
 */
import { X509Certificate } from 'node:crypto'
import { request, type IncomingMessage } from 'node:http'
import { isIP } from 'node:net'
import { text } from 'node:stream/consumers'
import { connect, type TLSSocket } from 'node:tls'
import type { ProductFetcher, ProductResponse } from './productFetcher'

const HTTPS_PORT = 443
const CANCELLED = '已取消'

/**
 * For a server on the office network whose self-signed certificate no chain vouches for: it must
 * be exactly this one. Each request has a connection of its own, never through a proxy.
 */
export function createPinnedFetch(certificatePem: string): ProductFetcher {
  const fingerprint = new X509Certificate(certificatePem).fingerprint256

  return async (url, { headers, signal }) => {
    const target = new URL(url)
    if (target.protocol !== 'https:') throw new Error('只允许 https')
    const socket = await openPinnedSocket(target, fingerprint, signal)
    return new Promise((resolve, reject) => {
      // The plain http client is right here, because the socket already encrypts.
      const exchange = request({
        createConnection: () => socket,
        path: target.pathname + target.search,
        headers: { Host: target.host, ...headers },
      })
      const cancel = () => exchange.destroy(new Error(CANCELLED))
      signal.addEventListener('abort', cancel)
      exchange.on('close', () => {
        signal.removeEventListener('abort', cancel)
        socket.destroy()
      })
      exchange.on('error', reject)
      exchange.on('response', (response) => resolve(answerOf(response)))
      // A signal that fired after the handshake's listener was removed and before this one was
      // added raises no further event, so it is asked once more before anything is sent.
      if (signal.aborted) cancel()
      else exchange.end()
    })
  }
}

/** Nothing is sent before the server has shown the pinned certificate. */
function openPinnedSocket(
  target: URL,
  fingerprint: string,
  signal?: AbortSignal,
): Promise<TLSSocket> {
  return new Promise((resolve, reject) => {
    if (signal?.aborted) return reject(new Error(CANCELLED))
    // A URL keeps the brackets of an IPv6 address, which connect and isIP do not take: [::1]
    // becomes ::1.
    const host = target.hostname.replace(/^\[|\]$/g, '')
    const socket = connect({
      host,
      port: Number(target.port || HTTPS_PORT),
      servername: isIP(host) ? undefined : host,
      ALPNProtocols: ['http/1.1'],
      rejectUnauthorized: false,
    })
    const cancel = () => fail(new Error(CANCELLED))
    function fail(error: Error): void {
      signal?.removeEventListener('abort', cancel)
      socket.destroy()
      reject(error)
    }
    signal?.addEventListener('abort', cancel)
    socket.on('error', fail)
    // With rejectUnauthorized off, the handshake succeeds for a certificate of any origin. This
    // comparison is what decides, so it must stay ahead of resolve.
    socket.once('secureConnect', () => {
      if (socket.getPeerCertificate().fingerprint256 !== fingerprint) {
        return fail(new Error('资料系统的证书与软件内置的不一致'))
      }
      signal?.removeEventListener('abort', cancel)
      socket.off('error', fail)
      resolve(socket)
    })
  })
}

function answerOf(response: IncomingMessage): ProductResponse {
  // Reading starts at once, and each call of text() gets this same promise.
  const body = text(response).catch((cause: unknown) => {
    throw new Error('响应中断', { cause })
  })
  // Nobody reads the body of a refusal.
  body.catch(() => {})
  return { status: response.statusCode ?? 0, text: () => body }
}
