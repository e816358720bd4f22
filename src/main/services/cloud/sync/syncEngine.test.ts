import { join } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import type { CloudErrorCode } from '@bridge/cloud/cloudResult'
import { createKeyFileSecrets } from '@shell/app/secrets'
import { createAccountFiles } from '../accounts/accountFiles'
import { AccountStore } from '../accounts/accountStore'
import { FIXTURE_LOGINS, sessionFor } from '../demo/fixtures/teamFixtures'
import { resolveCloudConfig } from '../http/cloudConfig'
import { CloudRequestError } from '../http/cloudRequestError'
import { NetworkGate } from '../http/networkGate'
import { SyncEngine, type SyncRole } from './syncEngine'

const SECOND = 1000
const config = resolveCloudConfig({ isPackaged: true, env: {} })
/** In the middle of every spread: backoffs are exact, and a wait at the gate is 2.5 s longer. */
const timing = { config, now: () => Date.now(), random: () => 0.5 }
const session = sessionFor(FIXTURE_LOGINS.printer)
const noChanges = {
  tasks: [],
  removedTaskIds: [],
  nextCursor: 'c',
  hasMore: false,
  resetRequired: false,
  session,
}

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] }))
afterEach(() => void vi.useRealTimers())

function engineOf(role: SyncRole, gate = new NetworkGate(timing)) {
  const log = { info() {}, warn() {} }
  const cloudRoot = join(scratchFolder(), 'cloud')
  const owner = { teamId: session.team.id, userId: session.user.id }
  const files = createAccountFiles(
    new AccountStore({
      cloudRoot,
      codec: createKeyFileSecrets(() => cloudRoot),
      log,
      now: timing.now,
    }),
  )(owner)
  const service = { refusal: null as CloudErrorCode | null, pulls: 0 }
  async function syncChanges() {
    service.pulls++
    if (service.refusal) throw new CloudRequestError(service.refusal)
    return noChanges
  }
  const transport = {
    syncChanges,
    taskPackage: vi.fn(),
    distributionPackage: vi.fn(),
    download: vi.fn(),
    uploadPrintRecords: vi.fn(),
  }
  const engine = new SyncEngine(role, {
    ...timing,
    ...owner,
    files,
    transport,
    gate,
    log,
    beforeChanges: async () => {},
    onSession: async () => {},
    onStatus() {},
    onTaskEvent() {},
    onSharedEvent() {},
    activeShared: () => null,
  })

  /** The seconds before each of the next pulls. */
  async function pauses(count: number): Promise<number[]> {
    const seconds: number[] = []
    while (seconds.length < count && vi.getTimerCount() > 0) {
      const [since, pulls] = [Date.now(), service.pulls]
      while (service.pulls === pulls && vi.getTimerCount() > 0) {
        vi.advanceTimersToNextTimer()
        do await nextTurn()
        while (engine.status.connection === 'syncing')
      }
      seconds.push((Date.now() - since) / SECOND)
    }
    return seconds
  }
  return { engine, service, pauses }
}

it.each([
  { role: 'current', refusal: null, seconds: [45, 45] },
  { role: 'background', refusal: null, seconds: [180, 180] },
  { role: 'current', refusal: 'CLIENT_TOO_OLD', seconds: [5, 10, 20, 40, 80, 160, 300, 300] },
  { role: 'current', refusal: 'NETWORK_OFFLINE', seconds: [7.5, 12.5, 22.5] },
] as const)(
  'a $role account that meets $refusal pauses for $seconds s',
  async ({ role, refusal, seconds }) => {
    const { engine, service, pauses } = engineOf(role)
    service.refusal = refusal
    await engine.start()
    expect(await pauses(seconds.length)).toEqual(seconds)
    service.refusal = null
    await engine.syncNow()
    expect(engine.status).toMatchObject({ connection: 'online', lastError: null })
  },
)

it('stops for a lost login', async () => {
  const { engine, service } = engineOf('current')
  service.refusal = 'REFRESH_REUSED'
  await engine.start()
  await engine.syncNow()
  expect([engine.status.connection, service.pulls, vi.getTimerCount()]).toEqual([
    'needs_login',
    1,
    0,
  ])
})

it('slows down after ten minutes without the focus, and speeds up when it returns', async () => {
  const { engine, pauses } = engineOf('background')
  await engine.start()
  engine.setForeground(false)
  expect(await pauses(5)).toEqual([180, 180, 180, 180, 300])
  engine.setForeground(true)
  expect(await pauses(1)).toEqual([180])
})

it.each([
  { dueIn: 150, pause: 0 },
  { dueIn: 30, pause: 30 },
])(
  'an account that becomes current $dueIn s before its run waits $pause s',
  async ({ dueIn, pause }) => {
    const { engine, pauses } = engineOf('background')
    await engine.start(dueIn * SECOND)
    engine.setRole('current')
    expect(await pauses(2)).toEqual([pause, 45])
  },
)

it.each([-400, 400])('goes on after the clock was moved by %i days', async (days) => {
  const { engine, service, pauses } = engineOf('current')
  service.refusal = 'NETWORK_OFFLINE'
  await engine.start()
  vi.setSystemTime(Date.now() + days * 86_400 * SECOND)
  expect((await pauses(3)).map((seconds) => seconds < 30)).toEqual([true, true, true])
})

it('replaces a timer that should have fired while the computer slept', async () => {
  const { engine, pauses } = engineOf('background')
  await engine.start()
  vi.setSystemTime(Date.now() + 3600 * SECOND)
  engine.syncSoon(30 * SECOND)
  expect(await pauses(1)).toEqual([30])
})

it('accounts back off together, and the first that gets through wakes the other', async () => {
  const gate = new NetworkGate(timing)
  const [first, second] = [engineOf('current', gate), engineOf('background', gate)]
  first.service.refusal = second.service.refusal = 'SERVICE_UNAVAILABLE'
  await Promise.all([first.engine.start(), second.engine.start()])
  expect(gate.pauseMs()).toBe(5 * SECOND)
  first.engine.stop()
  second.engine.syncSoon(0)
  expect(await second.pauses(4)).toEqual([7.5, 12.5, 22.5, 42.5])

  first.service.refusal = second.service.refusal = null
  await first.engine.start()
  expect(await second.pauses(1)).toEqual([17.5])
})
