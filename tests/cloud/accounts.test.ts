import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, it } from 'vitest'
import type { CloudLoginRequest } from '@bridge/cloud/accountRecords'
import { fail, ok } from '@bridge/cloud/cloudResult'
import { MOCK_IDS, mockId } from '@main/services/cloud/demo/fixtures/fixedValues'
import { printRecord, signIn, syncFully, valueOf } from './cloudSteps'
import { useCloud } from './liveCloud'
import type { StandInCloud } from './standIn/standInCloud'
import { revokeTask } from './standIn/taskRoutes'
import { filesBelow, PATIENT, useClient, useSignedInClient, type TestClient } from './useClient'

const PRINTER = 'brenvik-print'
const DAY_MS = 24 * 60 * 60_000
/**
 * Together with PRINTER these make six logins, one more than a client keeps.
 */
const FIVE_TEAMS = [
  'hangzhou-print',
  'ningbo-print',
  'mock-three-print',
  'mock-four-print',
  'mock-five-print',
]

/**
 * Hands back the raw result, so that a test can also expect a refusal. The fields of `more` come
 * last and replace the defaults, such as the right password.
 */
function logIn(
  client: TestClient,
  cloud: StandInCloud,
  loginName: string,
  more: Partial<CloudLoginRequest> = {},
) {
  return client.login({
    loginName,
    password: cloud.passwords.password ?? '',
    remember: true,
    ...more,
  })
}

async function loginNames(client: TestClient) {
  return (await client.getState()).accounts.map(({ loginName }) => loginName)
}

/**
 * A login that was replaced, refused by the client or signed out must be missing here, or its
 * tokens would still work at the service.
 */
const liveLogins = (cloud: StandInCloud) =>
  cloud.logins.all
    .filter(({ endedWith }) => !endedWith)
    .map(({ account }) => account.user.loginName)

describe('signing in', () => {
  it('keeps the account, its name and its last file across a restart, and no token in the clear', async () => {
    const cloud = await useCloud()
    const client = useClient(cloud, { openFilePath: () => '/labels/open.bvkp' })
    // Spaces and capitals are there on purpose: the name has to come back as PRINTER.
    valueOf(await logIn(client, cloud, ' Brenvik-PRINT '))
    const before = await syncFully(client)
    // The file that is open at the first login becomes the account's last file until another one
    // is set.
    expect(await client.scopedLastOpenedFile()).toEqual({ value: '/labels/open.bvkp' })
    expect(await client.setScopedLastOpenedFile('/labels/a.bvkp')).toBe(true)
    client.dispose()

    // Nobody logs in here: what the second client knows of the account comes from the folder.
    const again = useClient(cloud, { dataFolder: client.dataFolder })
    expect(await syncFully(again)).toMatchObject({
      connection: 'online',
      identity: before.identity,
      rememberedLoginName: PRINTER,
      sharedTemplatesUnseen: 2,
      printerPolicy: { isPrinterMode: true, canEditQty: true, canExport: false },
    })
    expect(await again.scopedLastOpenedFile()).toEqual({ value: '/labels/a.bvkp' })
    valueOf(await again.switchIdentity({ kind: 'local' }))
    expect(await again.scopedLastOpenedFile()).toBeNull()
    // Read as latin1, each byte becomes one character, so binary files can be searched for plain
    // text as well.
    const texts = filesBelow(client.dataFolder).map((path) => readFileSync(path, 'latin1'))
    expect(texts.filter((text) => text.includes('token-'))).toEqual([])
  })

  it('changes nothing on a wrong password', async () => {
    const cloud = await useCloud()
    const client = useClient(cloud)
    expect(await logIn(client, cloud, PRINTER, { password: 'wrong' })).toEqual(
      fail('INVALID_CREDENTIALS'),
    )
    expect(await client.getState()).toMatchObject({
      connection: 'logged_out',
      rememberedLoginName: null,
    })
    // Not even the folder for accounts may be left behind.
    expect(existsSync(join(client.dataFolder, 'cloud'))).toBe(false)
  })

  it('sets a first password with the choices of its login, in the time that the service gives', async () => {
    const { cloud, client: office } = await useSignedInClient('brenvik-admin')
    const { user, tempPassword } = valueOf(
      await office.team.createUser({
        localName: 'li',
        displayName: '李',
        role: 'printer',
        printPointId: MOCK_IDS.factoryB,
      }),
    )
    // This clock runs a day ahead of the service. A client that judged the time left for the
    // change by its own clock alone would give up too early.
    const client = useClient(cloud, { now: () => Date.now() + DAY_MS })
    expect(await client.changeInitialPassword('Secret123')).toEqual(fail('NOT_LOGGED_IN'))
    const outcome = await logIn(client, cloud, user.loginName, {
      password: tempPassword,
      activate: false,
    })
    expect(valueOf(outcome).kind).toBe('password_change_required')
    // A password that is too weak must not use up the pending change, since the next call goes on
    // with it.
    expect(await client.changeInitialPassword('short')).toEqual(fail('WEAK_PASSWORD'))
    valueOf(await client.changeInitialPassword('Secret123'))
    // The login asked not to be activated, and that choice has to outlast the password change: the
    // account is listed, but no identity is active.
    expect(await client.getState()).toMatchObject({
      identity: { kind: 'none' },
      accounts: [{ loginName: 'brenvik-li' }],
    })
  })

  it('goes on with the tokens of a changed password', async () => {
    const { cloud, client } = await useSignedInClient(PRINTER)
    valueOf(await client.changePassword(cloud.passwords.password ?? '', 'Secret123'))
    // Forces a refresh, which only works if the client kept the tokens that came with the new
    // password.
    cloud.logins.expireAccessTokens()
    expect((await syncFully(client)).connection).toBe('online')
  })

  it('replaces an account of the same team only when told to, after its last records', async () => {
    const { cloud, client, accountKey } = await useSignedInClient('hangzhou-print')
    await signIn(client, cloud, 'ningbo-print', { activate: false })
    // Uploads fail for now, so that one record is still waiting when the account is to be
    // replaced.
    const uploads = cloud.disturb('reportPrintRecords', { status: 503 })
    const record = printRecord({ taskId: mockId(2, 51) })
    valueOf(await client.enqueuePrintRecord(record))
    await syncFully(client)
    uploads.end()

    expect(valueOf(await client.checkAddAccount('Hangzhou-replace'))).toMatchObject({
      kind: 'replace',
      accountKey,
      pendingRecords: 1,
    })
    // Without the key of the account to replace, the login is refused although the check above has
    // just offered the replacement.
    expect(await logIn(client, cloud, 'hangzhou-replace')).toEqual(fail('ACCOUNT_SAME_TEAM'))
    const next = await signIn(client, cloud, 'hangzhou-replace', {
      replaceAccountKey: accountKey,
      activate: false,
    })
    // The user may have work to save under the account that is to go.
    expect(await client.getState()).toMatchObject({ identity: { accountKey } })
    // Leaving the old account lets it go. That happens in the background, hence the polling.
    valueOf(await client.switchIdentity({ kind: 'account', accountKey: next }))
    await expect
      .poll(() => loginNames(client), PATIENT)
      .toEqual(['hangzhou-replace', 'ningbo-print'])
    // The waiting record reached the service under its own account before that account was
    // removed.
    expect(cloud.logins.account('hangzhou-print').team.records.has(record.id)).toBe(true)
    expect(liveLogins(cloud)).toEqual(['ningbo-print', 'hangzhou-replace'])
  })

  it.each([
    { sameTeamMultiAccount: false, kept: 1 },
    { sameTeamMultiAccount: true, kept: 2 },
  ])(
    'keeps $kept of two simultaneous logins of one team, and no unused tokens',
    async ({ sameTeamMultiAccount, kept }) => {
      const cloud = await useCloud()
      const client = useClient(cloud, { sameTeamMultiAccount })
      const results = await Promise.all(
        [PRINTER, 'brenvik-admin'].map((name) => logIn(client, cloud, name)),
      )
      expect(results.filter((result) => !result.ok)).toEqual(
        kept === 1 ? [fail('ACCOUNT_SAME_TEAM')] : [],
      )
      // Both counts must agree: a login refused here has already got tokens from the service, and
      // those have to be revoked.
      expect([(await loginNames(client)).length, liveLogins(cloud).length]).toEqual([kept, kept])
    },
  )

  it('keeps five of six simultaneous logins', async () => {
    const cloud = await useCloud()
    const client = useClient(cloud)
    const results = await Promise.all(
      [...FIVE_TEAMS, PRINTER].map((name) => logIn(client, cloud, name)),
    )
    expect(results.filter((result) => !result.ok)).toEqual([fail('ACCOUNT_LIMIT')])
    // Which of the six loses is not fixed, so the test reads a name that was kept.
    const [first = ''] = await loginNames(client)
    expect(await logIn(client, cloud, 'office-demo')).toEqual(fail('ACCOUNT_LIMIT'))
    // Still six requests: the login just refused was turned down without asking the service.
    expect(cloud.requestsTo('login')).toHaveLength(6)
    // An account that is already kept may log in again at the limit, as it takes no further place.
    await signIn(client, cloud, first)
  })

  it('counts a login once while it is both reserved and in the index', async () => {
    const cloud = await useCloud()
    // The clipboard calls this whenever it is read. It does nothing until a login is put in below,
    // which then runs in the middle of a switch.
    let whileSwitching = async () => {}
    const clipboard = { readText: () => whileSwitching().then(() => ''), clear: async () => {} }
    const client = useClient(cloud, { clipboard })
    for (const name of FIVE_TEAMS.slice(0, 3)) await signIn(client, cloud, name)
    await client.noteClipboardWrite()
    // The fourth login waits for the clipboard: its entry is there, its reservation not yet gone.
    whileSwitching = async () => void (await logIn(client, cloud, PRINTER, { activate: false }))
    await signIn(client, cloud, 'mock-four-print')
    // Three accounts, the fourth and the one that logs in meanwhile make five. Were the fourth
    // counted twice, the inner login would find 3 + 2 = 5 places taken and be refused.
    expect(await loginNames(client)).toHaveLength(5)
  })
})

describe('tokens', () => {
  it('are refreshed once for ten calls, and before they expire', async () => {
    // The clock reads this at each call, so the test can move time on while the client runs.
    let lateMs = 0
    const { cloud, client } = await useSignedInClient('brenvik-admin', {
      now: () => Date.now() + lateMs,
    })
    cloud.logins.expireAccessTokens()
    const results = await Promise.all(Array.from({ length: 10 }, () => client.listTemplates()))
    expect([results.every((result) => result.ok), cloud.requestsTo('refresh').length]).toEqual([
      true,
      1,
    ])
    // The token has 29 seconds left, so it is still valid, yet the client has to renew it before
    // the call.
    lateMs = cloud.logins.accessLifeMs - 29_000
    valueOf(await client.listDatasets())
    // The refresh comes directly before the only listDatasets, so no call was refused first.
    expect(cloud.requests.slice(-2).map(({ route }) => route)).toEqual(['refresh', 'listDatasets'])
  })

  it.each([-DAY_MS, DAY_MS])(
    'are renewed once, with a clock that is off by %i ms',
    async (offMs) => {
      const { cloud, client } = await useSignedInClient(PRINTER, { now: () => Date.now() + offMs })
      cloud.logins.expireAccessTokens()
      await syncFully(client)
      // The second sync would show a client that takes its fresh token for expired because of its
      // own clock: the count would rise to 2.
      await syncFully(client)
      expect([(await client.getState()).connection, cloud.requestsTo('refresh').length]).toEqual([
        'online',
        1,
      ])
    },
  )

  it('that the disk refused are written by the next sync', async () => {
    const { cloud, client, accountKey } = await useSignedInClient(PRINTER)
    const file = join(client.dataFolder, 'cloud', 'accounts', accountKey, 'session.bin')
    rmSync(file)
    // A folder that is not empty now stands where the file belongs, so the renewed tokens cannot
    // be written.
    mkdirSync(join(file, 'in the way'), { recursive: true })
    cloud.logins.expireAccessTokens()
    await client.syncNow()
    rmSync(file, { recursive: true })
    await syncFully(client)
    client.dispose()
    // A restarted client has only the tokens on the disk, so being online shows that the sync
    // after the obstacle was gone wrote the new ones.
    const again = useClient(cloud, { dataFolder: client.dataFolder })
    expect((await syncFully(again)).connection).toBe('online')
  })

  it.each(['TOKEN_EXPIRED', 'TEAM_SUSPENDED'] as const)(
    'lost with %s leave the cache usable until the next login',
    async (code) => {
      const { cloud, client, accountKey } = await useSignedInClient(PRINTER)
      // An expired token is refused twice, because the client answers the first refusal with a
      // refresh and tries again. A suspended team is final at once.
      cloud.disturb('syncChanges', { refuse: code, times: code === 'TOKEN_EXPIRED' ? 2 : 1 })
      expect(await syncFully(client)).toMatchObject({ connection: 'needs_login', lastError: code })

      const again = useClient(cloud, { dataFolder: client.dataFolder })
      // Empties the list in place, so that the check further down sees only the requests of the
      // second client.
      cloud.requests.length = 0
      expect(await syncFully(again)).toMatchObject({
        connection: 'needs_login',
        lastError: 'NOT_LOGGED_IN',
      })
      expect(valueOf(await again.switchIdentity({ kind: 'account', accountKey })).attention).toBe(
        'relogin',
      )
      valueOf(await again.openTask(MOCK_IDS.taskNew))
      // This version was not cached, and without a login it cannot be fetched.
      expect(await again.openTask(MOCK_IDS.taskRevised, 1)).toEqual(fail('CACHE_MISSING'))
      valueOf(await again.enqueuePrintRecord(printRecord({ taskId: MOCK_IDS.taskNew })))
      expect(cloud.requests).toEqual([])
      await signIn(again, cloud, PRINTER)
      // The record queued without a login is sent after the new one, and the account was not
      // removed or switched on the way.
      expect([cloud.team.records.size, again.events]).toEqual([1, []])
    },
  )

  it('of an earlier login do not end the next one', async () => {
    const { cloud, client } = await useSignedInClient('brenvik-admin')
    // Holds the call back until its login has been revoked and a new one has taken its place.
    const stall = cloud.disturb('listTemplates', { stall: 'before', times: 1 })
    const late = client.listTemplates()
    await stall.reached
    cloud.revokeLogin('brenvik-admin')
    await signIn(client, cloud, 'brenvik-admin')
    stall.end()
    // The refusal meant for the old token must neither fail the late call nor sign out the new
    // login.
    expect([(await late).ok, (await client.getState()).connection]).toEqual([true, 'online'])
  })

  it('taken back by an administrator remove the account but not its records', async () => {
    const { cloud, client } = await useSignedInClient(PRINTER)
    cloud.revokeLogin(PRINTER, 'DEVICE_UNBOUND')
    valueOf(await client.enqueuePrintRecord(printRecord({ taskId: MOCK_IDS.taskNew })))
    await expect
      .poll(() => client.events, PATIENT)
      .toMatchObject([{ reason: 'revoked', to: { kind: 'none' } }])
    expect(await client.getState()).toMatchObject({ accounts: [], lastError: 'DEVICE_UNBOUND' })
    expect(readdirSync(join(client.dataFolder, 'cloud', 'accounts'))).toEqual([])
    // Of a job that was still printing.
    const account = { teamId: MOCK_IDS.team, userId: MOCK_IDS.printer }
    // The account is gone, so the record is filed under the ids of its team and user instead of
    // the active identity.
    valueOf(await client.enqueueRecordOf(account, printRecord({ taskId: MOCK_IDS.taskNew })))
    client.dispose()

    const again = useClient(cloud, { dataFolder: client.dataFolder })
    // Whoever is disabled cannot log in to send them: they must not be asked for all the time.
    expect((await again.getState()).pendingRecordsTotal).toBe(0)
    await signIn(again, cloud, PRINTER)
    // One record was queued before the account was removed and one after; the next login sends
    // both.
    expect(cloud.team.records.size).toBe(2)
  })
})

describe('signing out', () => {
  it.each(['known here', 'told by the service'])(
    'revokes the newest token when the expiry is %s',
    async (expiry) => {
      let lateMs = 0
      const { cloud, client } = await useSignedInClient(PRINTER, { now: () => Date.now() + lateMs })
      // Either the client sees by its own clock that the token is over, or it learns so from the
      // service's refusal. Both ways lead to one refresh, and the logout must then end the
      // refreshed login.
      if (expiry === 'known here') lateMs = cloud.logins.accessLifeMs
      else cloud.logins.expireAccessTokens()
      valueOf(await client.logout())
      expect([cloud.requestsTo('refresh').length, liveLogins(cloud)]).toEqual([1, []])
    },
  )

  it('works offline, counts what is left, and chooses no other account', async () => {
    const { cloud, client } = await useSignedInClient('ningbo-print')
    await signIn(client, cloud, PRINTER)
    cloud.goOffline()
    valueOf(await client.enqueuePrintRecord(printRecord({ taskId: MOCK_IDS.taskNew })))
    // Logging out succeeds without the service and tells how many records remain unsent.
    expect(await client.logout()).toEqual(ok({ pendingRecords: 1 }))
    // The other account is still there, but the user has to choose it: the identity falls back to
    // local.
    expect(await client.getState()).toMatchObject({
      identity: { kind: 'local' },
      connection: 'logged_out',
      lastError: null,
    })
    expect(await client.listTasks()).toEqual(fail('NOT_LOGGED_IN'))
  })

  it('lets no late upload write its old queue over that of the next login', async () => {
    const { cloud, client } = await useSignedInClient(PRINTER)
    const [early, late] = [1, 2].map((pieces) => printRecord({ taskId: MOCK_IDS.taskNew }, pieces))
    // The answer to the upload is held back until the next login has a queue of its own.
    const stall = cloud.disturb('reportPrintRecords', { stall: 'after', times: 1 })
    valueOf(await client.enqueuePrintRecord(early!))
    await stall.reached
    const oldRun = client.syncNow()
    valueOf(await client.logout())
    // With syncs failing, the second record stays in the queue, where a late write by the old
    // upload would show.
    cloud.disturb('syncChanges', { status: 503 })
    await signIn(client, cloud, PRINTER)
    valueOf(await client.enqueuePrintRecord(late!))
    stall.end()
    await oldRun
    // Reads the file anew at each poll, since the queue is written in the background.
    const queued = () =>
      JSON.parse(readFileSync(join(client.printerFolder, 'queue.json'), 'utf8')).records
    await expect.poll(queued, PATIENT).toMatchObject([{ id: late!.id }])
  })

  it('lets no late page write its old list over that of the next login', async () => {
    const { cloud, client } = await useSignedInClient(PRINTER)
    // The held answer dates from before the task is revoked, so it still lists the task as open.
    const stall = cloud.disturb('syncChanges', { stall: 'after', times: 1 })
    const oldRun = client.syncNow()
    await stall.reached
    valueOf(await client.logout())
    revokeTask(cloud.team, MOCK_IDS.taskNew)
    await signIn(client, cloud, PRINTER)
    stall.end()
    await oldRun
    client.dispose()
    // Offline, the restarted client can only answer from its folder. TASK_REVOKED shows that the
    // newer list is still there and was not overwritten by the late page.
    cloud.goOffline()
    const again = useClient(cloud, { dataFolder: client.dataFolder })
    expect(await again.openTask(MOCK_IDS.taskNew)).toEqual(fail('TASK_REVOKED'))
  })
})
