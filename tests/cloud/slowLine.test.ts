import { once } from 'node:events'
import { connect, createServer, type AddressInfo, type Socket } from 'node:net'
import { Transform } from 'node:stream'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, it, onTestFinished, vi } from 'vitest'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { resolveCloudConfig } from '@main/services/cloud/http/cloudConfig'
import { printRecord, signIn, valueOf } from './cloudSteps'
import { useCloud } from './liveCloud'
import { useClient } from './useClient'

const DAY_MS = 24 * 60 * 60_000
/** 128 kbit/s. */
const BYTES_PER_MS = 16

// The records of a week take a quarter of an hour: WEEK=1 npx vitest run tests/cloud/slowLine.test.ts
const { timeoutMs, rowCounts, breakEveryMs, ...pace } = process.env.WEEK
  ? {
      rowCounts: Array.from({ length: 300 }, (_, index) => (index % 150 === 99 ? 20_000 : 280)),
      breakEveryMs: 150_000,
      timeoutMs: 50 * 60_000,
    }
  : {
      rowCounts: Array.from({ length: 9 }, () => 140),
      breakEveryMs: 3_000,
      timeoutMs: 3 * 60_000,
      requestTimeoutMs: 1_000,
      syncIntervalMs: 500,
      backoffInitialMs: 100,
    }

/** A way to the service that is as slow as a print point's, and breaks now and then. */
async function useSlowLine(service: { url: string }) {
  const sockets = new Set<Socket>()
  const slowed = () =>
    new Transform({
      highWaterMark: 1,
      async transform(piece: Buffer, _, done) {
        await sleep(piece.length / BYTES_PER_MS)
        done(null, piece)
      },
    })
  const breakAll = () => {
    for (const socket of sockets) socket.destroy()
    sockets.clear()
  }

  const server = createServer((near) => {
    const far = connect(Number(new URL(service.url).port), '127.0.0.1')
    for (const socket of [near, far]) {
      sockets.add(socket)
      socket.on('error', () => {}).on('close', () => [near, far].forEach((end) => end.destroy()))
    }
    near.pipe(slowed()).pipe(far)
    far.pipe(slowed()).pipe(near)
  }).listen(0, '127.0.0.1')
  const timer = setInterval(breakAll, breakEveryMs)
  onTestFinished(async () => {
    clearInterval(timer)
    breakAll()
    await once(server.close(), 'close')
  })
  await once(server, 'listening')
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, breakAll }
}

it(
  'the records of offline days reach the office through a slow line, each once',
  async () => {
    const cloud = await useCloud()
    const line = await useSlowLine(cloud)
    // Somebody sets the clock a day forward or back, again and again.
    const dayOff = () => [0, 1, 0, -1][Math.floor(performance.now() / 1000) % 4]!
    const client = useClient(line, {
      now: () => Date.now() + dayOff() * DAY_MS,
      config: {
        ...resolveCloudConfig({ isPackaged: false, env: { VELMORA_CLOUD_URL: line.url } }),
        ...pace,
      },
    })
    await signIn(client, cloud, 'brenvik-print')
    const renew = vi.spyOn(cloud.logins, 'refresh')
    renew.mockImplementationOnce((...request) => {
      renew.mockRestore()
      setImmediate(line.breakAll)
      return cloud.logins.refresh(...request)
    })
    const outage = cloud.goOffline()
    await client.syncNow()
    const ids: string[] = []
    for (const count of rowCounts) {
      const rows = Array.from({ length: count }, (_, index) => ({
        rowId: `row-${index}`.padEnd(40, 'x'),
        planned: 1,
        submitted: 1,
      }))
      const record = { ...printRecord({ taskId: MOCK_IDS.taskNew }), rows }
      valueOf(await client.enqueuePrintRecord(record))
      ids.push(record.id)
    }
    outage.end()
    const { password = '' } = cloud.logins.account('brenvik-print')
    for (;;) {
      const { pendingRecords, connection } = await client.getState()
      if (pendingRecords === 0) break
      // The line broke under the answer that renewed the login, and the next try looked like theft.
      if (connection === 'needs_login')
        await client.login({ loginName: 'brenvik-print', password, remember: true })
      await sleep(100)
    }
    expect([...cloud.team.records.keys()].toSorted()).toEqual(ids.toSorted())
  },
  timeoutMs,
)
