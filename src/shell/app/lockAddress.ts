import { createHash, randomUUID } from 'node:crypto'
import { openSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'

/** The system cuts longer socket addresses off. */
const LONGEST_SOCKET_ADDRESS = 100
const SOCKET_NAME = 'instance.lock'
/** Another starter has made the file and is about to fill it. */
const FILLING_MS = 200

/** Whoever listens here gets our command line and keeps us from starting: no other user may. */
export async function lockAddress(dataFolder: string): Promise<string> {
  if (process.platform === 'win32') return `\\\\.\\pipe\\${await secretName(dataFolder)}`
  const address = join(dataFolder, SOCKET_NAME)
  if (Buffer.byteLength(address) <= LONGEST_SOCKET_ADDRESS) return address
  // A short way into the same folder, open for as long as the process lives.
  if (process.platform === 'linux')
    return `/proc/self/fd/${openSync(dataFolder, 'r')}/${SOCKET_NAME}`
  // On macOS each user has a temporary folder of their own.
  return join(tmpdir(), await secretName(dataFolder))
}

async function secretName(dataFolder: string): Promise<string> {
  const path = join(dataFolder, 'instance.key')
  try {
    writeFileSync(path, randomUUID(), { flag: 'wx', mode: 0o600, flush: true })
  } catch (error) {
    if (!(error instanceof Error && 'code' in error && error.code === 'EEXIST')) throw error
  }
  const read = () => readFileSync(path, 'utf8')
  if (!read()) await delay(FILLING_MS)
  if (!read()) writeFileSync(path, randomUUID(), { flush: true })
  // A copy of the data folder is another program's.
  const digest = createHash('sha256').update(read()).update(dataFolder).digest('hex')
  return `velmora-${digest.slice(0, 32)}`
}
