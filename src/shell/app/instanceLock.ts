import { chmodSync, mkdirSync, rmdirSync, rmSync, statSync } from 'node:fs'
import { connect, createServer, type Server, type Socket } from 'node:net'
import { setTimeout as delay } from 'node:timers/promises'
import { parseJson } from '@/core/document/jsonRecord'
import { lockAddress } from './lockAddress'
import { parseSystemEvent, type SystemEvent } from './systemEvents'

/** A running instance may be busy or show an error box; what we wrote reaches it all the same. */
const HAND_OVER_TIMEOUT_MS = 5000
const RETRY_MS = 30
/** Clearing takes a moment; a claim this old belongs to a process that died in it. */
const ABANDONED_CLAIM_MS = 2000

/**
 * One program per data folder: the first one listens, and every later one hands over what it was
 * started with. False when another instance has taken `own`.
 */
export async function takeInstanceLock(
  dataFolder: string,
  own: SystemEvent,
  receive: (event: SystemEvent) => void,
): Promise<boolean> {
  makePrivateFolder(dataFolder)
  const address = await lockAddress(dataFolder)
  for (;;) {
    if (await listen(address, receive)) return true
    if (await handOver(address, own)) return false
    await clearDeadLock(address)
  }
}

/** It holds customers' orders. A folder from earlier, or one that was made for us, may be open to all. */
function makePrivateFolder(folder: string) {
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  // One like /tmp, which a development run may name, has other users.
  if ((statSync(folder).mode & 0o1000) !== 0) return
  try {
    chmodSync(folder, 0o700)
  } catch {
    // Some disks know no modes, and some folders belong to somebody else.
  }
}

async function listen(address: string, receive: (event: SystemEvent) => void): Promise<boolean> {
  const server = createServer((socket) => serve(socket, receive))
  const isListening = await new Promise<boolean>((resolve, reject) => {
    server.once('listening', () => resolve(true))
    // Also hears of a later instance that could not be let in, which must not end this one.
    server.on('error', (error: NodeJS.ErrnoException) =>
      error.code === 'EADDRINUSE' ? resolve(false) : reject(error),
    )
    server.listen(address)
  })
  if (isListening) keepUntilExit(server, address)
  return isListening
}

function keepUntilExit(server: Server, address: string) {
  server.unref()
  if (process.platform !== 'win32') process.on('exit', () => rmSync(address, { force: true }))
}

function serve(socket: Socket, receive: (event: SystemEvent) => void) {
  let text = ''
  socket.setEncoding('utf8')
  socket.on('error', () => socket.destroy())
  socket.on('data', (part: string) => {
    text += part
    if (!text.endsWith('\n')) return
    const event = parseSystemEvent(parseJson(text))
    socket.end('taken\n')
    if (event) receive(event)
  })
}

/** False when nobody listens, or whoever did has ended without taking it. */
function handOver(address: string, event: SystemEvent): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(address)
    socket.once('connect', () => socket.write(`${JSON.stringify(event)}\n`))
    const taken = () => {
      resolve(true)
      socket.destroy()
    }
    socket.setTimeout(HAND_OVER_TIMEOUT_MS, taken)
    socket.once('data', taken)
    socket.once('error', () => resolve(false))
    socket.once('close', () => resolve(false))
  })
}

/**
 * A killed process leaves its socket file behind. Two starters that find it must not both remove
 * it: the second would remove the lock that the first has just taken.
 */
async function clearDeadLock(address: string) {
  const claim = `${address}.clearing`
  try {
    mkdirSync(claim)
  } catch {
    await delay(RETRY_MS)
    if (ageMs(claim) > ABANDONED_CLAIM_MS) rmSync(claim, { recursive: true, force: true })
    return
  }
  try {
    // A lock that is just being taken refuses for an instant.
    await delay(RETRY_MS)
    if (!(await isAnswered(address))) rmSync(address, { force: true })
  } finally {
    rmdirSync(claim)
  }
}

function isAnswered(address: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(address, () => {
      socket.destroy()
      resolve(true)
    })
    socket.once('error', () => resolve(false))
  })
}

function ageMs(path: string): number {
  try {
    return Date.now() - statSync(path).mtimeMs
  } catch {
    return 0
  }
}
