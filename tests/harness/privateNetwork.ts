import { execFileSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, readFileSync } from 'node:fs'
import { createServer, type RequestListener, type Server } from 'node:http'
import { createServer as createSecureServer } from 'node:https'
import { connect, type AddressInfo } from 'node:net'
import { join } from 'node:path'
import { pipeline } from 'node:stream'
import { onTestFinished } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'

/** No name server knows it: only the proxy leads there. */
const HOST = 'service.velmora.test'

/** A company's network: a service with a certificate of its own CA, behind a proxy. */
export async function usePrivateNetwork(serve: RequestListener) {
  const folder = scratchFolder()
  const servicePort = await listen(createSecureServer(issueCertificate(folder), serve))
  /** Every host that the proxy was asked for. */
  const asked: string[] = []
  const proxy = createServer((request, response) => {
    if (request.url !== '/proxy.pac') asked.push(String(request.url))
    response.end(`function FindProxyForURL() { return 'PROXY 127.0.0.1:${proxyPort}' }`)
  })
  proxy.on('connect', (request, socket) => {
    asked.push(String(request.url))
    if (request.url !== `${HOST}:443`) return void socket.destroy()
    socket.write('HTTP/1.1 200 OK\r\n\r\n')
    pipeline(socket, connect(servicePort, '127.0.0.1'), socket, () => {})
  })
  const proxyPort = await listen(proxy)

  return {
    url: `https://${HOST}`,
    asked,
    /** These three are variables for the start of a program. */
    byProxy: { https_proxy: `http://127.0.0.1:${proxyPort}` },
    byPacFile: { auto_proxy: `http://127.0.0.1:${proxyPort}/proxy.pac` },
    trustingHome: { HOME: homeThatTrusts(folder) },
  }
}

async function listen(server: Server): Promise<number> {
  onTestFinished(() => void server.close().closeAllConnections())
  await once(server.listen(0, '127.0.0.1'), 'listening')
  return (server.address() as AddressInfo).port
}

export function issueCertificate(folder: string) {
  const create = (name: string, words: string) => {
    const key = `-newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -keyout ${name}.key`
    execFileSync('openssl', `req -x509 -days 2 ${key} -out ${name}.pem ${words}`.split(' '), {
      cwd: folder,
      stdio: 'pipe',
    })
  }
  create('ca', '-subj /CN=Company')
  create(
    'service',
    `-subj /CN=${HOST} -CA ca.pem -CAkey ca.key -addext subjectAltName=DNS:${HOST},IP:127.0.0.1 -addext basicConstraints=CA:FALSE`,
  )
  return {
    key: readFileSync(join(folder, 'service.key')),
    cert: readFileSync(join(folder, 'service.pem')),
  }
}

export function homeThatTrusts(folder: string): string {
  const home = join(folder, 'home')
  const database = join(home, '.pki', 'nssdb')
  mkdirSync(database, { recursive: true })
  execFileSync('certutil', ['-d', `sql:${database}`, '-N', '--empty-password'])
  execFileSync('certutil', [
    '-d',
    `sql:${database}`,
    '-A',
    '-n',
    'Company',
    '-t',
    'C,,',
    '-i',
    join(folder, 'ca.pem'),
  ])
  return home
}
