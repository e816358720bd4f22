/*
 * Checks at what moment a change of rights takes hold in the client, not just that it does. The
 * mocked `settleWork` is the probe: when the client calls it, it records the rights still in
 * force, to be compared with those before the change and after it. Each change is made on the
 * service first and reaches the client by a sync or a new login. Narrower rights have to wait for
 * that call, and wider ones must not cause it.
 */
import { expect, it, vi } from 'vitest'
import type { CloudApi } from '@bridge/cloud/cloudApi'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { signIn, syncFully, valueOf } from './cloudSteps'
import type { StandInCloud } from './standIn/standInCloud'
import { revokeTask } from './standIn/taskRoutes'
import { useSignedInClient } from './useClient'

/** What an account may do with the work that is open. */
async function rightsOf(client: Pick<CloudApi, 'getState'>) {
  const { identity, lastError, printerPolicy } = await client.getState()
  return { identity, lastError, printerPolicy }
}

it.each([
  {
    name: 'a lost login',
    take: (cloud: StandInCloud) => cloud.revokeLogin('brenvik-print'),
    left: { lastError: 'TOKEN_INVALID' },
  },
  {
    name: 'an unbound computer',
    take: (cloud: StandInCloud) => cloud.revokeLogin('brenvik-print', 'DEVICE_UNBOUND'),
    left: { lastError: 'DEVICE_UNBOUND', identity: { kind: 'none' } },
  },
  {
    name: 'a withdrawn right',
    take: (cloud: StandInCloud) => cloud.changeRights('brenvik-print', { 'print.edit_qty': false }),
    left: { printerPolicy: { canEditQty: false } },
  },
  {
    name: 'a revoked task',
    take: (cloud: StandInCloud) => revokeTask(cloud.team, MOCK_IDS.taskNew),
    left: { printerPolicy: { block: 'revoked' } },
  },
  {
    name: 'the role of a print operator',
    login: 'brenvik-design',
    take: ({ logins }: StandInCloud) => {
      logins.account('brenvik-design').user.role = 'printer'
    },
    left: { printerPolicy: { isPrinterMode: true } },
  },
])('$name takes effect once the pages have settled', async ({ login, take, left }) => {
  const settleWork = vi.fn(async () => {})
  const { cloud, client } = await useSignedInClient(login ?? 'brenvik-print', { settleWork })
  // Rows without a login of their own need an open task, and it is the same one that the revoked
  // task row withdraws. This comes before `before` is read, so that opening the task does not
  // count as a change.
  if (!login) valueOf(await client.openTask(MOCK_IDS.taskNew))
  const before = await rightsOf(client)
  const seen: unknown[] = []
  // Set only now, so that calls made while signing in or opening the task leave nothing in `seen`.
  settleWork.mockImplementation(async () => void seen.push(await rightsOf(client)))

  take(cloud)
  await syncFully(client)
  expect(await rightsOf(client)).toMatchObject(left)
  // A single entry equal to `before` proves two things: the client asked just once, and the old
  // rights still held while it waited.
  expect(seen).toEqual([before])
})

it('a narrower right that comes with a new login waits too', async () => {
  const settleWork = vi.fn(async () => {})
  const { cloud, client } = await useSignedInClient('brenvik-design', { settleWork })
  cloud.revokeLogin('brenvik-design')
  await syncFully(client)
  // Forgets the calls from signing in and from losing the login; only the new login is to be
  // judged.
  settleWork.mockReset()
  const seen: boolean[] = []
  settleWork.mockImplementation(async () => {
    seen.push((await rightsOf(client)).printerPolicy.isPrinterMode)
  })
  cloud.logins.account('brenvik-design').user.role = 'printer'
  await signIn(client, cloud, 'brenvik-design', { activate: false })
  expect([seen, (await rightsOf(client)).printerPolicy.isPrinterMode]).toEqual([[false], true])
})

it('a wider right interrupts nobody', async () => {
  const settleWork = vi.fn(async () => {})
  const { cloud, client } = await useSignedInClient('brenvik-print', { settleWork })
  settleWork.mockClear()
  cloud.changeRights('brenvik-print', { 'print.export': true })
  // Proves that the change has arrived. Without this, the next check would also pass if nothing
  // had been synced.
  expect((await syncFully(client)).printerPolicy.canExport).toBe(true)
  expect(settleWork).not.toHaveBeenCalled()
  // Nor does the login of another account, until it acts.
  await signIn(client, cloud, 'ningbo-print', { activate: false })
  expect(settleWork).not.toHaveBeenCalled()
})
