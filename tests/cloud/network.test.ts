import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { fail } from '@bridge/cloud/cloudResult'
import { browserPid } from '@shell/browser/testing/browserPid'
import { usePrivateNetwork } from '../harness/privateNetwork'
import { signIn } from './cloudSteps'
import { useCloud, useLiveProgram, useSignedInProgram } from './liveCloud'

async function useCloudBehindProxy() {
  const cloud = await useCloud()
  return {
    cloud,
    network: await usePrivateNetwork((request, response) => void cloud.serve(request, response)),
  }
}

it.each(['byProxy', 'byPacFile'] as const)(
  'signs in and syncs over HTTPS with a private CA, %s',
  async (way) => {
    const { cloud, network } = await useCloudBehindProxy()
    const { api } = await useLiveProgram(network, {
      env: { ...network[way], ...network.trustingHome },
    })
    await signIn(api.cloud, cloud, 'brenvik-print')
    expect((await api.cloud.getState()).connection).toBe('online')
    expect(cloud.requestsTo('fileDownload')).toHaveLength(8)
    // Neither of the program's browsers has errands of its own.
    expect([...new Set(network.asked)]).toEqual([`${new URL(network.url).host}:443`])
  },
)

it('sends no password to a service whose CA is not trusted', async () => {
  const { cloud, network } = await useCloudBehindProxy()
  // A scratch HOME stands where the first test has `trustingHome`, so the proxy is used as before
  // but its CA is not accepted.
  const { api } = await useLiveProgram(network, {
    env: { ...network.byProxy, HOME: scratchFolder() },
  })
  expect(
    await api.cloud.login({ loginName: 'brenvik-print', password: 'any', remember: false }),
  ).toEqual(fail('NETWORK_OFFLINE'))
  // An empty request list alone would also come from a program that never tried to connect, so the
  // proxy must have been asked too.
  expect([network.asked.length > 0, cloud.requests]).toEqual([true, []])
})

it('syncs again after its HTTP browser was killed in the middle of a sync', async () => {
  const cloud = await useCloud()
  const { program, api } = await useSignedInProgram(cloud, 'brenvik-print')
  const stall = cloud.disturb('syncChanges', { stall: 'before', times: 1 })
  const interrupted = api.cloud.syncNow()
  // Waits until the request is held, so that the kill falls inside the sync.
  await stall.reached
  const profiles = join(program.dataFolder, 'http')
  for (const name of readdirSync(profiles))
    process.kill(browserPid(join(profiles, name)), 'SIGKILL')
  await interrupted
  expect(await api.cloud.getState()).toMatchObject({
    connection: 'offline',
    lastError: 'NETWORK_OFFLINE',
  })
  await api.cloud.syncNow()
  expect((await api.cloud.getState()).connection).toBe('online')
})
