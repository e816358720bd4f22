import { existsSync, readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'

type ServerAddress = { socketPath: string } | { host: string; port: number }

const LOCAL_SOCKETS = ['/run/cups/cups.sock', '/private/var/run/cupsd']
const IPP_PORT = 631

/** Finds the print server as `lp` does, so that every listed printer can be printed on. */
export function cupsServer(): ServerAddress {
  const server =
    process.env.CUPS_SERVER ||
    configuredServer(join(homedir(), '.cups/client.conf')) ||
    configuredServer('/etc/cups/client.conf') ||
    LOCAL_SOCKETS.find((path) => existsSync(path)) ||
    'localhost'
  return parseServer(server)
}

function configuredServer(path: string): string | undefined {
  if (!existsSync(path)) return undefined
  return /^\s*ServerName\s+(\S+)/im.exec(readFileSync(path, 'utf8'))?.[1]
}

/** "/socket", "host", "host:port" or "[address]:port", each with an optional "/version=1.1". */
function parseServer(server: string): ServerAddress {
  const address = server.replace(/\/version=.*$/, '')
  if (address.startsWith('/')) return { socketPath: address }
  const [, host = 'localhost', port] = /^\[?(.*?)\]?(?::(\d+))?$/.exec(address) ?? []
  return { host, port: port ? Number(port) : IPP_PORT }
}
