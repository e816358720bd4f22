import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, it } from 'vitest'
import { codeOf, openDemo, valueOf } from '@main/services/cloud/testing/openDemo'
import {
  finishedJob,
  PASSED_SCAN,
  sharedRecord,
  taskRecord,
} from '@main/services/cloud/testing/sampleRecords'
import { mockCloudEnabled, readMockNetwork } from '../demoSettings'
import { MOCK_IDS, mockId } from '../fixtures/fixedValues'

it('serves only a development run that asks for it exactly', () => {
  const enabled = (isPackaged: boolean, value: string) =>
    mockCloudEnabled(isPackaged, { VELMORA_CLOUD_MOCK: value })
  expect([enabled(false, '1'), enabled(false, 'true'), enabled(true, '1')]).toEqual([
    true,
    false,
    false,
  ])
  expect(
    readMockNetwork({ VELMORA_CLOUD_MOCK_DELAY_MS: '250ms', VELMORA_CLOUD_MOCK_OFFLINE: 'true' }),
  ).toEqual({ delayMs: 250, offline: false })
})

describe('a login', () => {
  it.each([
    [{}, ' Brenvik-ADMIN ', {}, 'ok'],
    [{}, 'brenvik-admin', { password: 'wrong' }, 'INVALID_CREDENTIALS'],
    [{ password: undefined }, 'brenvik-admin', {}, 'INVALID_CREDENTIALS'],
    [{ offline: true }, 'brenvik-admin', {}, 'NETWORK_OFFLINE'],
  ])('with %j as %s %j answers %s', async (options, name, request, code) => {
    expect(await codeOf(openDemo(options).login(name, request))).toBe(code)
  })

  it('replaces an account of its team only when told, and then takes its place', async () => {
    const { cloud, login, heard } = openDemo()
    await login('brenvik-design')
    await login('ningbo-print', { activate: false })
    expect(await codeOf(login('brenvik-admin'))).toBe('ACCOUNT_SAME_TEAM')
    const check = valueOf(await cloud.checkAddAccount('brenvik-admin'))
    if (check.kind !== 'replace') throw new Error(check.kind)
    const choices = { replaceAccountKey: check.accountKey, activate: false, remember: true }
    const outcome = valueOf(await login('brenvik-admin', choices))
    if (outcome.kind !== 'ok') throw new Error(outcome.kind)
    expect((await cloud.getState()).identity).toMatchObject({ accountKey: check.accountKey })
    valueOf(await cloud.switchIdentity({ kind: 'account', accountKey: outcome.accountKey }))
    expect(await cloud.getState()).toMatchObject({
      accounts: [{ loginName: 'brenvik-admin' }, { loginName: 'ningbo-print' }],
      session: { user: { role: 'admin' } },
      rememberedLoginName: 'brenvik-admin',
    })
    expect(heard).toEqual([
      'online',
      'added: none to account',
      'online',
      'online',
      'online',
      'switched: account to account',
    ])
  })

  it('stops at five accounts, also when they come at once', async () => {
    const { cloud, login } = openDemo({ sameTeamMultiAccount: true })
    const names = [
      'hangzhou-print',
      'hangzhou-replace',
      'ningbo-print',
      'office-demo',
      'brenvik-admin',
      'mock-six-print',
      'office-demo',
    ]
    const codes = await Promise.all(names.map((name) => codeOf(login(name))))
    expect(codes).toEqual(['ok', 'ok', 'ok', 'ok', 'ok', 'ACCOUNT_LIMIT', 'ok'])
    expect(valueOf(await cloud.checkAddAccount('mock-six-print'))).toEqual({
      kind: 'limit',
      limit: 5,
    })
  })

  it('is announced also when the account’s files cannot be opened', async () => {
    const { folder, login, heard } = openDemo()
    mkdirSync(join(folder, 'cloud', MOCK_IDS.team, MOCK_IDS.printer, 'queue.json'), {
      recursive: true,
    })
    await expect(login('brenvik-print')).rejects.toThrow()
    expect(heard).toEqual(['online', 'added: none to account'])
  })
})

it('falls back to local files after a logout, and offers them again only beside a printer', async () => {
  const { cloud, login } = openDemo()
  await login('office-demo')
  await login('brenvik-print')
  const [office] = (await cloud.getState()).accounts
  const accountKey = office?.accountKey ?? ''
  cloud.simulateBackgroundTask(accountKey)
  await cloud.logout()
  expect(await cloud.getState()).toMatchObject({
    identity: { kind: 'local' },
    session: null,
    accounts: [{ unseen: { tasks: 1 } }],
  })
  expect([await codeOf(cloud.listTasks()), await codeOf(cloud.distributions.listShared())]).toEqual(
    ['NOT_LOGGED_IN', 'ok'],
  )
  await cloud.switchIdentity({ kind: 'account', accountKey })
  expect((await cloud.getState()).accounts).toMatchObject([{ unseen: { tasks: 0 } }])
  expect(await codeOf(cloud.switchIdentity({ kind: 'local' }))).toBe('LOCAL_IDENTITY_UNAVAILABLE')
})

describe('a printer', () => {
  it('opens offline what was cached at the login, and nothing else', async () => {
    const { cloud, login } = openDemo()
    await login('brenvik-print')
    cloud.setOffline(true)
    const { taskNew, taskRevised, taskRevoked, distributionRevised } = MOCK_IDS
    const answers = [
      cloud.openTask(taskNew),
      cloud.openTask(taskRevised, 1),
      cloud.openTask(taskRevoked),
      cloud.openTask(mockId(2, 51)),
      cloud.distributions.openShared(distributionRevised),
      cloud.distributions.openShared(distributionRevised, 1),
    ]
    expect(await Promise.all(answers.map(codeOf))).toEqual([
      'ok',
      'CACHE_MISSING',
      'TASK_REVOKED',
      'NOT_FOUND',
      'ok',
      'CACHE_MISSING',
    ])

    cloud.setOffline(false)
    expect(
      valueOf(await cloud.distributions.openShared(distributionRevised, 1)).access,
    ).toMatchObject({ isLatest: false, latestRevision: 2 })
    expect(
      valueOf(await cloud.distributions.listShared()).map(({ cachedRevisions }) => cachedRevisions),
    ).toEqual([[1], [1, 2], [1]])
  })

  it('keeps its records through an outage and a logout, and sends a later scan check after them', async () => {
    const { cloud, login, heard } = openDemo()
    await login('brenvik-print')
    const job = finishedJob()
    await cloud.enqueuePrintRecord({
      ...job,
      source: { kind: 'task', taskId: MOCK_IDS.taskNew, taskRevision: 1 },
    })
    await cloud.enqueuePrintRecord(sharedRecord())
    expect(await codeOf(cloud.enqueuePrintRecord(sharedRecord(mockId(2, 81))))).toBe('NOT_FOUND')
    cloud.setOffline(true)
    await cloud.syncNow()
    expect(heard.slice(-2)).toEqual(['syncing', 'offline'])
    expect(valueOf(await cloud.logout())).toEqual({ pendingRecords: 2 })

    cloud.setOffline(false)
    await login('brenvik-print')
    await cloud.syncNow()
    await cloud.enqueuePrintRecord(taskRecord({ id: job.id, scanCheck: PASSED_SCAN }))
    await cloud.syncNow()
    expect(valueOf(await cloud.logout())).toEqual({ pendingRecords: 0 })
    await login('office-demo')
    expect(valueOf(await cloud.listPrintRecords(MOCK_IDS.taskNew)).items).toMatchObject([
      { id: job.id, scanCheck: PASSED_SCAN },
    ])
  })
})
