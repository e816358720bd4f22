import { cpSync, existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, it, vi } from 'vitest'
import { fail } from '@bridge/cloud/cloudResult'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { resolveCloudConfig } from '@main/services/cloud/http/cloudConfig'
import { printRecord, signIn, syncFully, valueOf } from './cloudSteps'
import { useCloud } from './liveCloud'
import { find } from './standIn/routeHandlers'
import { revokeTask } from './standIn/taskRoutes'
import { recordsOf } from './standIn/teams'
import { PATIENT, useClient, useSignedInClient } from './useClient'

const PRINTER = 'brenvik-print'

describe('identities', () => {
  it('offers the local one only where a printer is kept', async () => {
    // The administrator is the only account so far, so no printer is kept and the local identity
    // is refused.
    const { cloud, client } = await useSignedInClient('brenvik-admin')
    expect(await client.switchIdentity({ kind: 'local' })).toEqual(
      fail('LOCAL_IDENTITY_UNAVAILABLE'),
    )
    expect(await client.switchIdentity({ kind: 'account', accountKey: '0'.repeat(16) })).toEqual(
      fail('ACCOUNT_NOT_FOUND'),
    )
    // A printer kept in the background is enough: the administrator stays current, and the local
    // identity opens up all the same. The switch is then the one event heard.
    await signIn(client, cloud, 'ningbo-print', { activate: false })
    valueOf(await client.switchIdentity({ kind: 'local' }))
    expect(client.events).toMatchObject([{ reason: 'switched', to: { kind: 'local' } }])
  })

  // The account copies text with a plain line feed, and the first row reads it back with a
  // carriage return before it. It must still count as the account's own.
  it.each([
    { name: 'clears what the account copied', since: '款号\r\nA1', left: '' },
    { name: 'leaves what was copied elsewhere since', since: 'other', left: 'other' },
  ])('$name before it announces a switch, and sends the state last', async ({ since, left }) => {
    const { client } = await useSignedInClient(PRINTER)
    client.clipboard.text = '款号\nA1'
    await client.noteClipboardWrite()
    client.clipboard.text = since
    // Both listeners write into one list, so it shows their order as well: the clipboard's text at
    // the moment of the announcement, and the kind of identity in each state sent.
    const heard: string[] = []
    client.onIdentityChanged(() => heard.push(client.clipboard.text))
    client.onStateChanged(({ identity }) => heard.push(identity.kind))
    valueOf(await client.openTask(MOCK_IDS.taskNew))
    valueOf(await client.switchIdentity({ kind: 'local' }))
    // States of the old account may still come in between and are dropped. The second row then
    // leaves 'other' followed by 'local'.
    await expect
      .poll(() => heard.filter((each) => each !== 'account'), PATIENT)
      .toEqual([left, 'local'])
  })

  it('are switched although the program that owns the clipboard hangs', async () => {
    const readText = vi.fn(async () => 'A1')
    const clear = vi.fn(async () => {})
    const { client } = await useSignedInClient(PRINTER, { clipboard: { readText, clear } })
    await client.noteClipboardWrite()
    const hanging: ((text: string) => void)[] = []
    // From here on a read stays open until the test answers it, like a clipboard whose owner does
    // not respond.
    readText.mockImplementation(() => new Promise((resolve) => void hanging.push(resolve)))
    valueOf(await client.switchIdentity({ kind: 'local' }))
    expect(clear).not.toHaveBeenCalled()
    // The switch went through without an answer. When the read ends at last with the text that was
    // noted, the clearing is made up for.
    hanging[0]?.('A1')
    await expect.poll(() => clear.mock.calls.length).toBe(1)
  })

  it('keeps the news of a background account until it is current', async () => {
    // The stagger of the recovery is set to zero, so that the resume below reaches the background
    // account without a random delay.
    const config = {
      ...resolveCloudConfig({ isPackaged: true, env: {} }),
      recoveryStaggerMs: { min: 0, max: 0 },
    }
    const cloud = await useCloud()
    const client = useClient(cloud, { config: { ...config, apiBaseUrl: cloud.url } })
    const accountKey = await signIn(client, cloud, PRINTER)
    await signIn(client, cloud, 'ningbo-print')
    // Drops the events of the two sign-ins. The empty list further down then proves that news of a
    // background account announces nothing.
    client.events.length = 0
    // One task is revoked, one shared template turns active and another is disabled. The two
    // template changes add up to a single unseen one.
    revokeTask(cloud.team, MOCK_IDS.taskNew)
    find(cloud.team.distributions, MOCK_IDS.distributionDisabled).status = 'active'
    find(cloud.team.distributions, MOCK_IDS.distributionNew).status = 'disabled'
    client.handleResume()
    const unseen = async () => (await client.getState()).accounts[0]?.unseen
    await expect.poll(unseen, PATIENT).toEqual({ tasks: 1, sharedTemplates: 1 })
    expect(client.events).toEqual([])
    valueOf(await client.switchIdentity({ kind: 'account', accountKey }))
    expect(await unseen()).toEqual({ tasks: 0, sharedTemplates: 0 })
  })
})

describe('the files of the accounts', () => {
  it('rebuild a lost index, without a session that lies in the wrong folder', async () => {
    const { cloud, client, accountKey } = await useSignedInClient(PRINTER)
    const root = join(client.dataFolder, 'cloud')
    rmSync(join(root, 'accounts.bin'))
    // The copy is a readable session under a folder name that is not its account key. The rebuilt
    // list must hold the account once, under its true key.
    cpSync(join(root, 'accounts', accountKey), join(root, 'accounts', '0'.repeat(16)), {
      recursive: true,
    })
    const again = useClient(cloud, { dataFolder: client.dataFolder })
    expect(await again.getState()).toMatchObject({
      identity: { kind: 'local' },
      accounts: [{ accountKey }],
    })
    expect(again.logged).toEqual(['专业版账号索引缺失或损坏，已按本机会话重建'])
  })

  // KEY and USER are filled in below, since the account key is known only after the sign-in.
  it.each([
    { name: 'login', damaged: 'accounts/KEY/session.bin', pending: 1 },
    { name: 'queue', damaged: 'USER/queue.json', pending: 0 },
  ])('that hold a $name nobody can read cost that account alone', async ({ damaged, pending }) => {
    const { cloud, client, accountKey } = await useSignedInClient(PRINTER)
    await signIn(client, cloud, 'ningbo-print', { activate: false })
    // Disposed before the record is queued, so that the first client does not send it and it is
    // still pending for the next one.
    client.dispose()
    valueOf(await client.enqueuePrintRecord(printRecord({ taskId: MOCK_IDS.taskNew })))
    const path = damaged
      .replace('KEY', accountKey)
      .replace('USER', `${MOCK_IDS.team}/${MOCK_IDS.printer}`)
    const file = join(client.dataFolder, 'cloud', path)
    // A folder in the file's place makes reading fail with an error other than a missing file.
    rmSync(file)
    mkdirSync(file)

    const again = useClient(cloud, { dataFolder: client.dataFolder })
    cloud.goOffline()
    expect(await again.getState()).toMatchObject({
      identity: { accountKey },
      accounts: [{ accountKey, pendingRecords: pending }, { loginName: 'ningbo-print' }],
    })
    // The unreadable login leaves the record countable and logs two lines; the unreadable queue
    // hides the record and logs one.
    expect(again.logged).toHaveLength(pending + 1)
  })

  it('that hold a login nobody can read still take what is printed, for the next login', async () => {
    const { cloud, client, accountKey } = await useSignedInClient(PRINTER)
    client.dispose()
    writeFileSync(join(client.dataFolder, 'cloud', 'accounts', accountKey, 'session.bin'), '')
    const again = useClient(cloud, { dataFolder: client.dataFolder })
    const { taskNew, distributionNew } = MOCK_IDS
    for (const content of [{ taskId: taskNew }, { distributionId: distributionNew }])
      valueOf(await again.enqueuePrintRecord(printRecord(content)))
    expect((await again.getState()).pendingRecords).toBe(2)
    await signIn(again, cloud, PRINTER)
    // Each record arrives once. Its permission version is null, as no login could be read when it
    // was queued.
    expect([recordsOf(cloud.team, taskNew), recordsOf(cloud.team, distributionNew)]).toMatchObject([
      [{ record: { permissionVersion: null } }],
      [{ record: { permissionVersion: null } }],
    ])
  })

  it('take over the one login of an older version with its last file', async () => {
    const { cloud, client, accountKey } = await useSignedInClient(PRINTER)
    const root = join(client.dataFolder, 'cloud')
    // Builds the older layout, one session file directly under the cloud folder. It has to be
    // copied out before the account folders are removed.
    cpSync(join(root, 'accounts', accountKey, 'session.bin'), join(root, 'session.bin'))
    for (const name of ['accounts', 'accounts.bin']) rmSync(join(root, name), { recursive: true })
    const path = join(client.printerFolder, 'tasks', 'working.bvkp')
    const legacyLastOpenedFile = { get: () => path, clear: vi.fn() }
    const again = useClient(cloud, { dataFolder: client.dataFolder, legacyLastOpenedFile })
    expect(await syncFully(again)).toMatchObject({ connection: 'online', identity: { accountKey } })
    expect(await again.scopedLastOpenedFile()).toEqual({ value: path })
    // The old setting is cleared and the old session file gone, so a later start finds nothing to
    // take over again.
    expect([
      legacyLastOpenedFile.clear.mock.calls.length,
      existsSync(join(root, 'session.bin')),
    ]).toEqual([1, false])
  })

  it('stay in memory where the system cannot encrypt', async () => {
    // With no encryption the login lives in the running client alone: it can still renew an
    // expired access token, but a second client on the same folder finds no account, only the
    // login name.
    const secretCodec = { isAvailable: () => false, encrypt: vi.fn(), decrypt: vi.fn() }
    const { cloud, client } = await useSignedInClient(PRINTER, { secretCodec })
    cloud.logins.expireAccessTokens()
    expect((await syncFully(client)).connection).toBe('online')
    const again = useClient(cloud, { dataFolder: client.dataFolder, secretCodec })
    expect(await again.getState()).toMatchObject({ accounts: [], rememberedLoginName: PRINTER })
  })
})
