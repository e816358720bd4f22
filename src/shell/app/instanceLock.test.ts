/*
 * Checks who gets the lock of a data folder and what the holder is told, with real sockets in a
 * scratch folder. Live instances all run in the test's own process, while holders that have to die
 * are separate Node processes started by `holdLock`. Each starter gets a callback, but only that
 * of the one holding the lock is called.
 */
import { spawn, type ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { chmodSync, readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { takeInstanceLock } from './instanceLock'
import type { SystemEvent } from './systemEvents'

let folder: string
beforeEach(() => void (folder = scratchFolder()))

const started = (name: string): SystemEvent => ({
  kind: 'secondInstance',
  commandLine: ['node', name],
  workingFolder: '/工厂',
})

it('is held by the first instance, which is told how every later one was started', async () => {
  const told: SystemEvent[] = []
  const take = (name: string) =>
    takeInstanceLock(folder, started(name), (event) => told.push(event))
  expect(await take('first')).toBe(true)
  expect(await take('second.bvkp')).toBe(false)
  expect(await take('第三.bvkp')).toBe(false)
  expect(told).toEqual([started('second.bvkp'), started('第三.bvkp')])
})

it.runIf(process.platform === 'linux')(
  'lies in the private data folder, however long its path',
  async () => {
    // Sixty characters of three bytes each make 180 bytes, more than the 108 that Linux allows for
    // a socket's path.
    const deep = join(folder, '很长'.repeat(30))
    const take = () => takeInstanceLock(deep, started('a'), () => {})
    expect([await take(), await take()]).toEqual([true, false])
    expect(readdirSync(deep)).toEqual(['instance.lock'])
  },
)

it.skipIf(process.platform === 'win32')(
  'closes a data folder that was open to other users',
  async () => {
    chmodSync(folder, 0o777)
    await takeInstanceLock(folder, started('a'), () => {})
    // The mask drops the bits that tell the file type.
    expect(statSync(folder).mode & 0o777).toBe(0o700)
  },
)

it.skipIf(process.platform === 'win32')(
  'passes to one of several starters when its holder was killed',
  async () => {
    await leaveDeadLock(join(folder, 'instance.lock'))
    const told: SystemEvent[] = []
    // All four start before any is awaited, so they meet the dead lock together.
    const starters = ['a', 'b', 'c', 'd'].map((name) =>
      takeInstanceLock(folder, started(name), (event) => told.push(event)),
    )
    const results = await Promise.all(starters)
    expect(results.filter(Boolean)).toHaveLength(1)
    expect(told).toHaveLength(3)
    // The folder by which a starter claims the clearing must be gone again.
    expect(readdirSync(folder)).toEqual(['instance.lock'])
  },
)

it.skipIf(process.platform === 'win32')(
  'passes to a starter whose holder ends before it has taken anything',
  async () => {
    // This holder accepts the connection but exits on the first data without replying, so the
    // starter must not count its event as handed over and has to try again.
    await holdLock(join(folder, 'instance.lock'), 'process.exit()')
    expect(await takeInstanceLock(folder, started('a.bvkp'), () => {})).toBe(true)
  },
)

/** Only a killed process leaves its socket file behind. */
async function leaveDeadLock(address: string) {
  const holder = await holdLock(address)
  holder.kill('SIGKILL')
  // Until the process has ended, its socket might still accept a starter.
  await once(holder, 'exit')
}

async function holdLock(address: string, whenTold = ''): Promise<ChildProcess> {
  // `whenTold` is inserted as code; left empty, the holder reads and never replies. With `-e`
  // there is no script path, so the address is `argv[1]`.
  const script = `require('node:net').createServer((socket) => socket.on('data', () => {${whenTold}}))
    .listen(process.argv[1], () => console.log())`
  const holder = spawn(process.execPath, ['-e', script, address])
  // The holder prints a line once it listens; going on earlier could find no socket yet.
  await once(holder.stdout, 'data')
  return holder
}
