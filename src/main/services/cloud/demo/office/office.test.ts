/*
 * Tests the office operations through the public cloud API, as a page would call them. A table
 * checks which result code each kind of member gets; the longer tests then follow an administrator
 * through members, rights, presets, tasks and distributions. Each case opens a demo of its own and
 * logs in by name. Besides answers, some tests look at the heard events, and some parse answers
 * with the contract's schemas, which throw on a wrong shape.
 */
import { describe, expect, it } from 'vitest'
import type { CloudApi } from '@bridge/cloud/cloudApi'
import type { CloudResult } from '@bridge/cloud/cloudResult'
import {
  distributionDetailSchema,
  distributionSummarySchema,
  taskDetailSchema,
  type SetUserPermissionsRequest,
} from '@contract/index'
import { codeOf, openDemo, valueOf } from '@main/services/cloud/testing/openDemo'
import { fixedPrintConfig, MOCK_IDS as IDS, versionIdsOf } from '../fixtures/fixedValues'

const printConfig = fixedPrintConfig()
/**
 * Shared by creating and revising. It names versions rather than a project, so the published link
 * would be null.
 */
const content = { source: { kind: 'versions' as const, ...versionIdsOf(2) }, printConfig }
/**
 * A request that expects permission version 1 and asks for the admin preset without overrides.
 * Each test states just what differs.
 */
const rights = (changes: Partial<SetUserPermissionsRequest>): SetUserPermissionsRequest => ({
  expectedPermissionVersion: 1,
  presetId: IDS.presetAdmin,
  overrides: [],
  scope: null,
  ...changes,
})

/**
 * Options go through to openDemo, so a test can change a setting before the login happens.
 */
async function asAdministrator(options: Parameters<typeof openDemo>[0] = {}) {
  const demo = openDemo(options)
  await demo.login('brenvik-admin')
  return demo
}

// Each row gives the member, null for nobody, then the expected code and the call. The rows also
// pin the order of checks: with nobody logged in, a known template id answers NOT_LOGGED_IN but a
// wrong one NOT_FOUND. The two LAST_ADMIN rows show that narrowing the scope and denying a single
// right are both refused for the only administrator.
it.each<[string | null, string, (cloud: CloudApi) => Promise<CloudResult<unknown>>]>([
  [null, 'NOT_LOGGED_IN', (cloud) => cloud.listTemplateVersions(IDS.template)],
  [null, 'NOT_FOUND', (cloud) => cloud.listTemplateVersions(IDS.dataset)],
  ['print', 'FORBIDDEN', (cloud) => cloud.permissions.listDefinitions()],
  ['print', 'ok', (cloud) => cloud.team.listDevices()],
  ['print', 'FORBIDDEN', (cloud) => cloud.team.listDevices(IDS.printer)],
  ['design', 'ok', (cloud) => cloud.permissions.listDefinitions()],
  ['design', 'FORBIDDEN', (cloud) => cloud.permissions.listPresets()],
  ['admin', 'INTERNAL_PRINT_POINT_LOCKED', (cloud) => cloud.team.deletePrintPoint(IDS.warehouse)],
  ['admin', 'PRESET_BUILTIN_READONLY', (cloud) => cloud.permissions.deletePreset(IDS.presetViewer)],
  [
    'admin',
    'VERSION_CONFLICT',
    (cloud) => cloud.permissions.updatePreset(IDS.presetCustom, { expectedVersion: 1, name: '改' }),
  ],
  [
    'admin',
    'VERSION_CONFLICT',
    (cloud) => cloud.permissions.setUserPermissions(IDS.designer, rights({})),
  ],
  [
    'admin',
    'LAST_ADMIN',
    (cloud) =>
      cloud.permissions.setUserPermissions(IDS.admin, rights({ scope: { mode: 'assigned_only' } })),
  ],
  [
    'admin',
    'LAST_ADMIN',
    (cloud) =>
      cloud.permissions.setUserPermissions(
        IDS.admin,
        rights({ overrides: [{ code: 'team.audit', effect: 'deny' }] }),
      ),
  ],
  [
    'admin',
    'DISTRIBUTION_DISABLED',
    (cloud) =>
      cloud.distributions.publishRevision(IDS.distributionDisabled, {
        expectedRevision: 1,
        ...content,
      }),
  ],
  [
    'admin',
    'VERSION_CONFLICT',
    (cloud) =>
      cloud.distributions.publishRevision(IDS.distributionRevised, {
        expectedRevision: 1,
        ...content,
      }),
  ],
])('answers %s with %s (%#)', async (member, code, ask) => {
  // Opened anew for each row, so no row depends on what an earlier one changed.
  const { cloud, login } = openDemo()
  if (member) await login(`brenvik-${member}`)
  expect(await codeOf(ask(cloud))).toBe(code)
})

describe('the administrator', () => {
  const newMember = {
    localName: 'li',
    displayName: '小李',
    role: 'printer' as const,
    printPointId: IDS.factoryB,
  }

  it('adds and moves a member, and never holds the backend’s own record', async () => {
    const { team } = (await asAdministrator()).cloud
    const { user } = valueOf(await team.createUser(newMember))
    expect(user).toMatchObject({ loginName: 'brenvik-li', printPointName: '临江服装厂' })
    // Spoils the answer on purpose. Had the backend handed out its own record, the update below
    // would answer with this name instead of the original.
    user.displayName = 'changed outside'
    // A null print point is a real change and clears the name; an omitted one would be left alone.
    expect(valueOf(await team.updateUser(user.id, { printPointId: null }))).toMatchObject({
      displayName: '小李',
      printPointName: null,
    })
  })

  // The key is given with the value undefined, so that it overrides a password that openDemo may
  // set by itself.
  it('gets no member without the setting of the first password', async () => {
    const { team } = (await asAdministrator({ tempPassword: undefined })).cloud
    expect([
      await codeOf(team.createUser(newMember)),
      await codeOf(team.resetPassword(IDS.printer)),
    ]).toEqual(['INTERNAL_ERROR', 'INTERNAL_ERROR'])
    // Still three members: the refused creation has left no half-made user behind.
    expect(valueOf(await team.listUsers())).toHaveLength(3)
  })

  it('previews rights exactly as they will be, without storing them', async () => {
    const { permissions } = (await asAdministrator()).cloud
    const request = rights({
      presetId: IDS.presetWarehouse,
      overrides: [
        { code: 'print.export', effect: 'allow' },
        { code: 'print.edit_qty', effect: 'deny' },
      ],
    })
    // The right to edit cells is not among the overrides, so it comes with the preset. Export is
    // added by the allow, and editing quantities is removed by the deny.
    const diff = {
      added: ['print.edit_cells', 'print.export'],
      removed: ['print.edit_qty'],
      scopeChanged: false,
    }
    // The preview has to come first. Both calls expect version 1 and answer 2; a preview that
    // stored its result would already have raised the version, and the second call would then be a
    // conflict.
    for (const ask of [permissions.previewUserPermissions, permissions.setUserPermissions]) {
      expect(valueOf(await ask(IDS.printer, request))).toMatchObject({
        diff,
        detail: { permissionVersion: 2 },
      })
    }
    // After the real change the preset lists exactly one member, the printer, as the array match
    // also compares the length.
    expect(valueOf(await permissions.getPreset(IDS.presetWarehouse)).members).toMatchObject([
      { userId: IDS.printer },
    ])
  })

  it('copies a preset and changes the copy alone', async () => {
    const { permissions } = (await asAdministrator()).cloud
    const original = valueOf(await permissions.getPreset(IDS.presetCustom))
    const { id } = valueOf(await permissions.copyPreset(IDS.presetCustom, '副本'))
    // The impact shows what the copy held before: viewing tasks stays, the audit right is new, and
    // viewing records falls away. The default scope is not in the request and must be carried over
    // from the original.
    expect(
      valueOf(
        await permissions.updatePreset(id, {
          expectedVersion: 1,
          codes: ['tasks.view', 'team.audit'],
        }),
      ),
    ).toMatchObject({
      preset: { name: '副本', version: 2, defaultScope: original.defaultScope },
      impact: { added: ['team.audit'], removed: ['tasks.view_records'], scopeChanged: false },
    })
    // Compares the whole preset with the one read before the copy, so a list of codes shared
    // between the two would show up here.
    expect(valueOf(await permissions.getPreset(IDS.presetCustom))).toEqual(original)
  })

  it('publishes tasks that the team’s printer lists', async () => {
    // The administrator and the printer belong to one team. Without this option the second login
    // would answer ACCOUNT_SAME_TEAM and the printer could not look at the task.
    const { cloud, login, heard } = await asAdministrator({ sameTeamMultiAccount: true })
    const task = {
      name: '加急',
      qtyMode: 'blank' as const,
      printConfig,
      plannedPieces: null,
      assignments: [],
    }
    // With an existing id the task is revised, here from 2 to 3. The call below has none and
    // creates a new task at revision 1.
    await cloud.publishTaskFromVersions({
      ...versionIdsOf(1),
      task: { ...task, existingTaskId: IDS.taskRevised },
    })
    const published = valueOf(await cloud.publishTaskFromVersions({ ...versionIdsOf(1), task }))
    expect(taskDetailSchema.parse(published.task)).toMatchObject({
      id: published.link.taskId,
      plannedPieces: null,
    })
    // Only the last two entries count, since the login has been heard before them.
    expect(heard.slice(-2)).toEqual(['task revised 3', 'task created 1'])
    await login('brenvik-print')
    // Opened as the printer, without a revision. The name and the blank quantity mode must have
    // come through from the administrator's request.
    expect(valueOf(await cloud.openTask(published.task.id)).manifest).toMatchObject({
      name: '加急',
      qtyMode: 'blank',
    })
  })

  it('creates, revises and disables a distribution', async () => {
    const {
      cloud: { distributions },
      heard,
    } = await asAdministrator()
    const { id } = valueOf(
      await distributions.create({ name: '冬季', recipients: [], ...content }),
    ).distribution
    // Creating has already made revision 1, so that is the number to expect here.
    await distributions.publishRevision(id, { expectedRevision: 1, note: '改价', ...content })
    // Disabling adds no revision: current stays at 2. The first entry has a null note because
    // create was given none.
    expect(
      distributionDetailSchema.parse(valueOf(await distributions.setStatus(id, 'disabled'))),
    ).toMatchObject({
      current: { revision: 2 },
      revisions: [
        { revision: 1, note: null },
        { revision: 2, note: '改价' },
      ],
    })
    // Both filters apply together, and the name '冬季' contains '冬'. The exact comparison below
    // proves that other disabled distributions are left out.
    const { items } = valueOf(await distributions.list({ status: 'disabled', q: '冬' }))
    expect(items.map((item) => distributionSummarySchema.parse(item).id)).toEqual([id])
    expect(heard.slice(-2)).toEqual(['shared revised 2', 'shared disabled 2'])
  })
})
