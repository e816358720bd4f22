/*
 * Calls every cloud channel of the demonstration once from inside the page and compares the short
 * outcomes and the events heard with fixed lists. REQUESTS is typed by channel, so a channel
 * without an entry fails the type check. Its order matters, because all calls run in one session
 * and change the same demonstration data: listeners are attached first, the login comes early and
 * the logout last. A second test checks that the preview window closes when the account is
 * revoked. Both run for each of the two brands.
 */
import type { Page } from 'puppeteer-core'
import { describe, expect, it } from 'vitest'
import type { CloudChannel, CloudRequests } from '@bridge/cloud/cloudChannels'
import {
  fixedId,
  fixedPrintConfig,
  MOCK_IDS as IDS,
  versionIdsOf,
} from '@main/services/cloud/demo/fixtures/fixedValues'
import { taskRecord } from '@main/services/cloud/testing/sampleRecords'
import { DEMO_ENV, DEMO_PASSWORD, playDemo, signIn } from '../harness/demonstration'
import { useProgram } from '../harness/useProgram'

/**
 * The values down to "limits" are shared by several requests, such as the creation of a
 * distribution and its next revision, so a change here reaches all of them.
 */
const printConfig = fixedPrintConfig()
const recipients = [{ printPointId: IDS.factoryA }]
const task = {
  name: '新任务',
  qtyMode: 'dataset' as const,
  printConfig,
  plannedPieces: 12,
  assignments: recipients,
}
/**
 * Names versions already stored, where the request 'cloud:publish' carries the texts themselves.
 */
const source = { kind: 'versions' as const, ...versionIdsOf(2) }
/**
 * Used for the preview and for the change that follows it. Both name version 3, so no earlier
 * request may alter the permissions of this user.
 */
const rights = {
  expectedPermissionVersion: 3,
  presetId: IDS.presetViewer,
  overrides: [],
  scope: null,
}
const limits = { allowQtyEdit: false, allowCellEdit: false, allowExport: true }

/** In an order in which each can succeed for the administrator. */
const REQUESTS: { [C in CloudChannel]: Parameters<CloudRequests[C]> } = {
  'cloud:getState': [],
  'cloud:checkAddAccount': ['brenvik-admin'],
  'cloud:login': [{ loginName: 'brenvik-admin', password: DEMO_PASSWORD, remember: true }],
  'cloud:changeInitialPassword': ['another-1'],
  'cloud:changePassword': ['another-1', 'another-2'],
  'cloud:noteClipboardWrite': [],
  'cloud:listTasks': [],
  'cloud:openTask': [IDS.taskRevised, 1],
  'cloud:enqueuePrintRecord': [taskRecord()],
  'cloud:syncNow': [],
  'cloud:listTemplates': [],
  'cloud:listTemplateVersions': [IDS.template],
  'cloud:listDatasets': [],
  'cloud:listDatasetVersions': [IDS.dataset],
  'cloud:downloadTemplateVersion': [IDS.template, 1],
  'cloud:downloadDatasetVersion': [IDS.dataset, 2],
  'cloud:restoreTemplateVersion': [IDS.template, 1, 2],
  'cloud:restoreDatasetVersion': [IDS.dataset, 1, 2, '退回'],
  'cloud:publish': [{ templateFileText: '{}', datasetSnapshotText: '{}', task, link: null }],
  'cloud:publishTaskFromVersions': [{ ...versionIdsOf(2), task }],
  'cloud:revokeTask': [IDS.taskRevised],
  'cloud:getProgress': [IDS.taskRevised],
  'cloud:listPrintRecords': [IDS.taskNew],
  'cloud:signup:sendCode': ['13800000000'],
  'cloud:signup:submit': [
    {
      phone: '13800000000',
      code: '123456',
      companyName: '甲',
      teamCode: 'abc',
      adminName: 'boss',
      adminDisplayName: '乙',
      password: 'x',
    },
  ],
  'cloud:permissions:listDefinitions': [],
  'cloud:permissions:listPresets': [],
  'cloud:permissions:getPreset': [IDS.presetAdmin],
  'cloud:permissions:createPreset': [{ name: '新', codes: [], defaultScope: { mode: 'all' } }],
  'cloud:permissions:copyPreset': [IDS.presetViewer, '副本'],
  'cloud:permissions:previewPresetUpdate': [IDS.presetCustom, { expectedVersion: 2, name: '改' }],
  'cloud:permissions:updatePreset': [IDS.presetCustom, { expectedVersion: 2, name: '改' }],
  'cloud:permissions:deletePreset': [IDS.presetCustom],
  'cloud:permissions:getUserPermissions': [IDS.designer],
  'cloud:permissions:previewUserPermissions': [IDS.designer, rights],
  'cloud:permissions:setUserPermissions': [IDS.designer, rights],
  'cloud:permissions:batchUserPermissions': [
    { userIds: [IDS.printer], change: { kind: 'scope', scope: null }, dryRun: true },
  ],
  'cloud:distributions:list': [{ status: 'active' }],
  'cloud:distributions:get': [IDS.distributionNew],
  'cloud:distributions:create': [{ name: '分发', source, printConfig, recipients }],
  'cloud:distributions:publishRevision': [
    IDS.distributionNew,
    { expectedRevision: 1, source, printConfig },
  ],
  'cloud:distributions:rename': [IDS.distributionNew, '改名'],
  'cloud:distributions:setRecipients': [IDS.distributionNew, recipients],
  'cloud:distributions:setLimits': [IDS.distributionNew, [{ recipientId: fixedId(89), limits }]],
  'cloud:distributions:setStatus': [IDS.distributionNew, 'disabled', '换季'],
  'cloud:distributions:listUsage': [IDS.distributionNew, { revision: 1 }],
  'cloud:distributions:getUsageSummary': [IDS.distributionNew],
  'cloud:distributions:listPrintPoints': [],
  'cloud:distributions:listShared': [],
  'cloud:distributions:openShared': [IDS.distributionRevised],
  'cloud:distributions:readSentSheet': [IDS.distributionRevised, 1, 0],
  'cloud:team:listUsers': [],
  'cloud:team:createUser': [{ localName: 'wang', displayName: '小王', role: 'designer' }],
  'cloud:team:updateUser': [IDS.printer, { printPointId: null }],
  'cloud:team:resetPassword': [IDS.printer],
  'cloud:team:setUserStatus': [IDS.printer, 'disabled'],
  'cloud:team:listDevices': [],
  'cloud:team:unbindDevice': [IDS.printer, fixedId(61)],
  'cloud:team:listPrintPoints': [],
  'cloud:team:createPrintPoint': [{ name: '新厂' }],
  'cloud:team:updatePrintPoint': [IDS.factoryB, { allowExport: true }],
  'cloud:team:deletePrintPoint': [IDS.factoryC],
  'cloud:team:listAudit': [],
  'cloud:switchIdentity': [{ kind: 'local' }],
  'cloud:logout': [],
}

/** Runs in the page, through the method that bears the channel's name. */
async function outcomeOf(channel: string, args: unknown[]): Promise<string> {
  // The channel name is walked from the page's global "api": 'cloud:team:listUsers' becomes
  // api.cloud.team.listUsers. The function is sent to the page as text, so it can use its
  // arguments and the page's globals but nothing from this module.
  const method = channel.split(':').reduce((group, name) => Reflect.get(group, name), api as object)
  // Called without its group as "this", so the methods must work when detached from the object
  // they hang on.
  const answer = await Reflect.apply(method as () => unknown, undefined, args)
  if (answer === undefined) return 'nothing'
  // The state has a mode and no "ok", so the mode is looked at first: getState gives 'mock', a
  // success 'ok' and a refusal its code.
  return answer.mode ?? (answer.ok ? 'ok' : answer.code)
}

function listen(page: Page) {
  // A handle leaves the array in the page, where the listeners go on filling it; a returned value
  // would be a copy from before the first event.
  return page.evaluateHandle(() => {
    // All four events share one list, so their order among each other is checked too. The prefixes
    // keep apart kinds that sound alike, such as 'task created' and 'shared revised'.
    const heard: string[] = []
    api.cloud.onStateChanged(({ connection }) => heard.push(connection))
    api.cloud.onTaskEvent(({ kind }) => heard.push(`task ${kind}`))
    api.cloud.onIdentityChanged(({ reason }) => heard.push(`identity ${reason}`))
    api.cloud.distributions.onSharedEvent(({ kind }) => heard.push(`shared ${kind}`))
    return heard
  })
}

describe.each(['brenvik', 'norlune'] as const)('the demonstration in %s', (brand) => {
  it('answers each channel and sends the four events', async () => {
    const page = await useProgram({ brand, env: DEMO_ENV }).mainPage()
    const heard = await listen(page)
    const outcomes: Record<string, string> = {}
    // Object.entries keeps the order in which the requests are written, and each is awaited before
    // the next. The preset, for one, is previewed and updated before it is deleted.
    for (const [channel, args] of Object.entries(REQUESTS)) {
      outcomes[channel] = await page.evaluate(outcomeOf, channel, args)
    }

    // Every channel is first expected to answer 'ok', then the exceptions replace their entries. A
    // new channel is thus expected to succeed unless it is named here.
    expect(outcomes).toEqual({
      ...Object.fromEntries(Object.keys(REQUESTS).map((channel) => [channel, 'ok'])),
      'cloud:getState': 'mock',
      'cloud:noteClipboardWrite': 'nothing',
      'cloud:syncNow': 'nothing',
      'cloud:signup:sendCode': 'CLIENT_TOO_OLD',
      'cloud:signup:submit': 'CLIENT_TOO_OLD',
      'cloud:switchIdentity': 'LOCAL_IDENTITY_UNAVAILABLE',
    })
    // Events may arrive after the answer to the last request, so the list is read again until it
    // matches. It has to match as a whole: an event too many or in another place fails as well.
    await expect
      .poll(() => heard.jsonValue())
      .toEqual([
        'online',
        'identity added',
        'online',
        'syncing',
        'online',
        'task created',
        'task created',
        'task revoked',
        'shared revised',
        'shared disabled',
        'online',
        'online',
        'logged_out',
        'identity logout',
      ])
  })

  it('closes the preview window when the identity changes', async () => {
    const program = useProgram({ brand, env: DEMO_ENV })
    const page = await program.mainPage()
    await signIn(page, 'brenvik-print')
    await page.evaluate(() => api.window.openPreview())
    const preview = await program.previewPage()
    // Asked from the preview itself, which shows that this window has the cloud too and sees the
    // login made in the main one.
    expect(await preview.evaluate(async () => (await api.cloud.getState()).connection)).toBe(
      'online',
    )

    // The listener is attached before the account is revoked; afterwards the window might have
    // closed already, and the wait would never end.
    const closed = new Promise((resolve) => preview.once('close', resolve))
    await playDemo(program, 'simulateCurrentAccountRevoked')
    await closed
    expect(await page.evaluate(() => api.cloud.getState())).toMatchObject({
      identity: { kind: 'none' },
    })
  })
})
