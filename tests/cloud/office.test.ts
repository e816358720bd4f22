import { randomUUID } from 'node:crypto'
import { describe, expect, it } from 'vitest'
import { indexToColumnKey } from '@/core/document/columnKeys'
import type { SheetData } from '@/core/document/records'
import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type { ContentSource, TaskPublishRequest } from '@bridge/cloud/publishRecords'
import { PERMISSION_CODES, type RouteId } from '@contract/index'
import { MOCK_IDS, MOCK_NAMES, versionIdsOf } from '@main/services/cloud/demo/fixtures/fixedValues'
import {
  distributionRequest,
  revisionRequest,
  sampleProject,
  signIn,
  syncFully,
  taskRequest,
  valueOf,
} from './cloudSteps'
import { useCloud } from './liveCloud'
import type { StandInCloud } from './standIn/standInCloud'
import type { Team } from './standIn/teams'
import { PATIENT, useClient, useSignedInClient } from './useClient'

const ADMIN = 'brenvik-admin'

/** The office's requests, without those of its sync. */
function takeRoutes({ requests }: StandInCloud) {
  // `splice(0)` empties the service's own list while reading it, so two calls bracket a step.
  // Routes that begin with `sync` or `file` or end in `Package` are dropped: `syncChanges` goes,
  // `createTask` stays.
  return requests
    .splice(0)
    .map(({ route }) => route)
    .filter((route) => !/^sync|Package$|^file/.test(route))
}

describe('publishing', () => {
  it('makes what the library lacks, and later only new versions and a revision', async () => {
    const { cloud, client } = await useSignedInClient(ADMIN)
    const project = sampleProject()
    // Throws away what signing in requested, so that the next call lists the routes of the
    // publication alone.
    takeRoutes(cloud)
    const { task, link } = valueOf(await client.publish(taskRequest(project)))
    expect(takeRoutes(cloud)).toEqual([
      'listTemplates',
      'createTemplate',
      'createTemplateVersion',
      'listDatasets',
      'createDataset',
      'createDatasetVersion',
      'createTask',
      'listTasks',
    ])
    expect(link).toEqual({
      kind: 'publisher',
      teamId: MOCK_IDS.team,
      templateLinks: { [project.activeTemplateId]: task.templateId },
      datasetId: task.datasetId,
      taskId: task.id,
    })

    // With both names changed and the first link passed along, the second round makes a version of
    // the template and of the dataset, but neither a new template nor a new dataset. Template
    // version and task revision both go from 1 to 2.
    project.templates[0]!.name = project.meta.name = '改了名'
    const request = { ...taskRequest(project, { existingTaskId: task.id }), link }
    expect(valueOf(await client.publish(request))).toMatchObject({
      task: { revision: 2, templateVersionNo: 2 },
      link,
    })
    expect(takeRoutes(cloud)).toEqual([
      'listTemplates',
      'createTemplateVersion',
      'listDatasets',
      'createDatasetVersion',
      'getTask',
      'createTaskRevision',
    ])
    // Reads version 2 of both back and compares it with the text that was sent, so a version that
    // was numbered but stored wrongly would show.
    expect(await client.downloadTemplateVersion(task.templateId, 2)).toEqual(
      ok(request.templateFileText),
    )
    expect(await client.downloadDatasetVersion(task.datasetId, 2)).toEqual(
      ok(request.datasetSnapshotText),
    )
  })

  describe.each([
    {
      name: 'a task',
      route: 'createTask',
      list: 'listTasks',
      // `published` looks into the service's own records and not at the client's answer, so the
      // count stays true when that answer was lost.
      published: ({ tasks }: Team) => tasks,
    },
    {
      name: 'a shared template',
      route: 'createDistribution',
      list: 'listDistributions',
      published: ({ distributions }: Team) => distributions,
    },
    {
      name: 'its next version',
      route: 'createDistributionRevision',
      list: 'getDistribution',
      // The distribution made last is the one this test has just shared, so the revisions of that
      // one are counted.
      published: ({ distributions }: Team) => distributions.at(-1)!.revisions,
    },
  ] as const)('$name', ({ route, list, published }) => {
    // A cut 'after' lets the service do the work and loses its answer; 'before' stops the request
    // on its way. Hence 1 made and 0 made. A lost answer alone still ends in 'ok'; only with the
    // list route cut as well can the client not find out, and it has to say MAYBE_PUBLISHED.
    it.each([
      { name: 'the answer is lost', cuts: { [route]: 'after' }, outcome: 'ok', made: 1 },
      {
        name: 'it never arrives',
        cuts: { [route]: 'before' },
        outcome: 'NETWORK_OFFLINE',
        made: 0,
      },
      {
        name: 'the line breaks for good',
        cuts: { [route]: 'after', [list]: 'before' },
        outcome: 'MAYBE_PUBLISHED',
        made: 1,
      },
    ] as const)('is not said to have failed when $name', async ({ cuts, outcome, made }) => {
      const { cloud, client } = await useSignedInClient(ADMIN)
      const { distributions } = client
      const project = sampleProject()
      const { task } = taskRequest(project)
      const publishTask = () => client.publishTaskFromVersions({ ...versionIdsOf(1), task })
      const shared = valueOf(await distributions.create(distributionRequest(project)))
      // These are functions, so only the one picked by `route` runs, and not before the
      // disturbances are in place.
      const publish = {
        createTask: publishTask,
        createDistribution: () => distributions.create(distributionRequest(project, '新的')),
        createDistributionRevision: () =>
          distributions.publishRevision(shared.distribution.id, revisionRequest(project, 1)),
      }[route]
      // The same was published before.
      valueOf(await publishTask())
      await syncFully(client)
      // Counted after the earlier publications, so the difference belongs to the disturbed one
      // alone. For a task that never arrives, the equal task made earlier must not be taken for
      // it: the outcome has to be NETWORK_OFFLINE with 0 made.
      const before = published(cloud.team).length
      // Set only now, because the setup above uses some of the same routes and would be cut as
      // well.
      for (const [cutRoute, cut] of Object.entries(cuts))
        cloud.disturb(cutRoute as RouteId, { cut })
      const answer = await publish()
      expect(answer.ok ? 'ok' : answer.code).toBe(outcome)
      expect(published(cloud.team).length - before).toBe(made)
    })
  })

  it('replaces the assignments only when they differ, and overwrites no newer revision', async () => {
    const { cloud, client } = await useSignedInClient(ADMIN)
    const assignments = [
      { printPointId: MOCK_IDS.factoryB },
      { printPointId: MOCK_IDS.factoryA, userIds: [MOCK_IDS.printer] },
    ]
    const publish = (more: Partial<TaskPublishRequest>) =>
      client.publishTaskFromVersions({
        ...versionIdsOf(1),
        task: taskRequest(sampleProject(), { existingTaskId: MOCK_IDS.taskNew, ...more }).task,
      })
    takeRoutes(cloud)
    // The versions are in the library already, so the link names no template or dataset, and the
    // routes below begin with `getTask`.
    expect(valueOf(await publish({ assignments, expectedRevision: 1 })).link).toMatchObject({
      templateLinks: {},
      datasetId: null,
    })
    // The same assignments in reverse order count as equal: `replaceTaskAssignments` appears once
    // below, from the first publication, and not again after this one.
    valueOf(await publish({ assignments: assignments.toReversed(), expectedRevision: 2 }))
    expect(takeRoutes(cloud)).toEqual([
      'getTask',
      'createTaskRevision',
      'replaceTaskAssignments',
      'getTask',
      'createTaskRevision',
    ])
    // The two publications took the task from revision 1 to 2 and from 2 to 3, so an expected
    // revision of 2 is out of date and is refused.
    expect(await publish({ expectedRevision: 2 })).toEqual(fail('VERSION_CONFLICT'))
  })

  it('shows in the list at once, also while a sync is under way', async () => {
    const { cloud, client } = await useSignedInClient(ADMIN)
    // Keeps each entry with this id, and the comparisons below expect a list of one, so a task
    // listed twice would fail as well as one missing.
    const listed = async (id: string) =>
      valueOf(await client.listTasks()).filter((task) => task.id === id)
    // Held after the service has dealt with it, this pull answers from a time before both
    // publications. When it is let through at last, it must neither remove the task from the list
    // nor set it back from revision 2.
    const pull = cloud.disturb('syncChanges', { stall: 'after', times: 1 })
    const syncing = client.syncNow()
    await pull.reached
    const { id } = valueOf(await client.publish(taskRequest(sampleProject()))).task
    expect(await listed(id)).toMatchObject([{ name: '秋季吊牌', revision: 1 }])
    valueOf(await client.publish(taskRequest(sampleProject(), { existingTaskId: id })))
    pull.end()
    await syncing
    expect(await listed(id)).toMatchObject([{ revision: 2 }])
    valueOf(await client.revokeTask(id))
    await client.syncNow()
    expect(await listed(id)).toMatchObject([{ status: 'revoked' }])
  })

  it('leaves what a faster sync knows of it in the list', async () => {
    const { cloud, client } = await useSignedInClient(ADMIN)
    const answer = cloud.disturb('createTask', { stall: 'after', times: 1 })
    const publishing = client.publish(taskRequest(sampleProject()))
    await answer.reached
    const task = cloud.team.tasks.at(-1)!
    // The service's task moves on while the answer to `createTask` is still held. A date far ahead
    // makes the synced copy newer than whatever the clock stamps on the publication, so the late
    // answer may not wipe out the 3 printed pieces.
    Object.assign(task, { printedPieces: 3, updatedAt: '2099-01-01T00:00:00.000Z' })
    await client.syncNow()
    answer.end()
    const { id } = valueOf(await publishing).task
    const listed = valueOf(await client.listTasks()).filter((each) => each.id === id)
    expect(listed).toMatchObject([{ printedPieces: 3 }])
  })

  it("ignores another team's link, and its task", async () => {
    const { client } = await useSignedInClient(ADMIN)
    // The random team id matches no team, while the dataset and the task do exist in this one. Had
    // the link been followed, the task would have kept its id and gained a revision; instead
    // revision 1 and two fresh ids are expected.
    const link = {
      kind: 'publisher' as const,
      teamId: randomUUID(),
      templateLinks: {},
      datasetId: MOCK_IDS.dataset,
      taskId: MOCK_IDS.taskNew,
    }
    const { task } = valueOf(
      await client.publish({
        ...taskRequest(sampleProject(), { existingTaskId: link.taskId }),
        link,
      }),
    )
    expect([task.revision, task.id === link.taskId, task.datasetId === link.datasetId]).toEqual([
      1,
      false,
      false,
    ])
  })

  it('stays with the account that began it', async () => {
    const { cloud, client } = await useSignedInClient(ADMIN)
    const stall = cloud.disturb('listDatasets', { stall: 'before' })
    const publishing = client.publish(taskRequest(sampleProject()))
    await stall.reached
    // The same client changes its account while the publication waits at `listDatasets`, so the
    // dataset and the task are still to be made at that moment.
    await signIn(client, cloud, 'office-demo')
    stall.end()
    const { task } = valueOf(await publishing)
    // The dataset made after the change must still be found in the team where the publication
    // began.
    expect(cloud.team.datasets.at(-1)?.id).toBe(task.datasetId)
  })

  it.each([
    { name: 'a cell', grow: ({ rows }: SheetData) => void (rows[0]!.cells[0] = '洗'.repeat(1001)) },
    {
      name: 'the whole table',
      // Adds 15,000 rows with 200 characters in each cell, which is 3 million characters per
      // column, or about 9 MB in UTF-8. No added cell comes near the 1001 characters of the case
      // above, so here it is the total that is refused.
      grow: ({ rows, columns }: SheetData) =>
        rows.push(
          ...Array.from({ length: 15_000 }, (_, index) => ({
            id: `more_${index}`,
            checked: true,
            cells: columns.map(() => '洗'.repeat(200)),
          })),
        ),
    },
  ])('sends nothing when $name is too large for the print points', async ({ grow }) => {
    const { cloud, client } = await useSignedInClient(ADMIN)
    const project = sampleProject()
    grow(project.sheet)
    takeRoutes(cloud)
    // The entries are evaluated in order, so the routes are taken after both attempts and the
    // empty list speaks for the task and the distribution alike.
    expect([
      await client.publish(taskRequest(project)),
      await client.distributions.create(distributionRequest(project)),
      takeRoutes(cloud),
    ]).toEqual([fail('CONTENT_TOO_LARGE'), fail('CONTENT_TOO_LARGE'), []])
  })

  it('sends no damaged table either, and says in the log what is wrong', async () => {
    const { cloud, client } = await useSignedInClient(ADMIN)
    const project = sampleProject()
    // The same row twice gives two rows one id. Unlike content that is too large, this ends in
    // INTERNAL_ERROR with one line in the log, and again before a request is sent.
    project.sheet.rows.push(project.sheet.rows[0]!)
    takeRoutes(cloud)
    const answer = await client.publish(taskRequest(project))
    expect([answer, client.logged, takeRoutes(cloud)]).toEqual([
      fail('INTERNAL_ERROR'),
      ['云端操作出错'],
      [],
    ])
  })

  it('takes 20,000 rows of 30 columns', async () => {
    const { client } = await useSignedInClient(ADMIN)
    const project = sampleProject()
    const [column] = project.sheet.columns
    // The columns copy the first one and differ only in their keys. With 20,000 rows that makes
    // 600,000 cells of 8 characters, 4.8 million in all, which still has to pass.
    project.sheet.columns = Array.from({ length: 30 }, (_, index) => ({
      ...column!,
      key: indexToColumnKey(index),
    }))
    project.sheet.rows = Array.from({ length: 20_000 }, (_, index) => ({
      id: `row_${index}`,
      checked: true,
      cells: project.sheet.columns.map(() => 'SKU-1001'),
    }))
    expect(await client.publish(taskRequest(project))).toMatchObject({ ok: true })
  })

  it('distributes several templates, but not two onto one of the library', async () => {
    const { cloud, client } = await useSignedInClient(ADMIN)
    const withExtra = (name: string) => {
      const extra = sampleProject()
      // `Object.assign` returns the template it changed, so its new id becomes the active one in
      // the same step. As the id differs from that of the main template, only the name can make
      // the two collide.
      extra.activeTemplateId = Object.assign(extra.templates[0]!, { id: 'extra', name }).id
      const request = distributionRequest(sampleProject())
      const extraTemplates = [{ templateFileText: taskRequest(extra).templateFileText }]
      return client.distributions.create({
        ...request,
        source: { ...request.source, extraTemplates } as ContentSource,
      })
    }
    // The spaces around the name show that names are compared without them: this one counts as the
    // main template's and is refused.
    expect(await withExtra(` ${sampleProject().templates[0]?.name} `)).toEqual(
      fail('VALIDATION_FAILED'),
    )
    const { id } = valueOf(await withExtra('洗水唛')).distribution
    const printer = useClient(cloud)
    await signIn(printer, cloud, 'brenvik-print')
    // The printer's working copy holds the main template and the extra one, hence 2.
    expect(
      JSON.parse(valueOf(await printer.distributions.openShared(id)).workingCopyText).templates,
    ).toHaveLength(2)
  })
})

describe('rights', () => {
  it('that the session lacks spare the request', async () => {
    const { cloud, client } = await useSignedInClient('brenvik-design')
    takeRoutes(cloud)
    // The empty route list proves that the client refused by itself, from the rights of its
    // session.
    expect([await client.team.listUsers(), takeRoutes(cloud)]).toEqual([fail('FORBIDDEN'), []])
  })

  it('that the service has withdrawn arrive right after its refusal', async () => {
    const { cloud, client } = await useSignedInClient('brenvik-design')
    // Changed on the service alone, so the client still sends the request and learns of the change
    // through the refusal. Its own rights follow a little later, which is why they are polled.
    cloud.changeRights('brenvik-design', { 'library.view': false })
    expect(await client.listTemplates()).toEqual(fail('FORBIDDEN'))
    await expect
      .poll(async () => (await client.getState()).permissions?.codes, PATIENT)
      .not.toContain('library.view')
  })
})

it('every operation of the office is understood by the service, and its answer by the client', async () => {
  const { cloud, client } = await useSignedInClient(ADMIN)
  const { team, permissions, distributions } = client
  const { printer, template, dataset, presetCustom, distributionNew: shared } = MOCK_IDS
  await signIn(useClient(cloud), cloud, 'brenvik-print')
  const point = valueOf(await team.createPrintPoint({ name: '新厂' }))
  // The steps below change, read and at last delete this copy, which leaves the preset it was made
  // from alone.
  const preset = valueOf(await permissions.copyPreset(presetCustom, '副本'))
  const [device] = valueOf(await team.listDevices(printer))
  const [recipient] = valueOf(await distributions.get(shared)).recipients
  const limits = { allowQtyEdit: false, allowCellEdit: false, allowExport: true }
  // Previewed first and then set, both times with expected version 1. The second call is accepted
  // and leads to version 2, so the preview must not have raised the version.
  const change = {
    expectedPermissionVersion: 1,
    presetId: MOCK_IDS.presetWarehouse,
    overrides: [],
    scope: null,
  }
  // Each step pairs a call with the part of its value that must match; `undefined` asks only for
  // success. The order matters, as later steps build on earlier ones: the printer is disabled,
  // found among the disabled and made active again, and restoring dataset version 1 over 2 makes
  // version 3, so the list then has 3. Methods given without an arrow function are called without
  // their object and must work that way.
  const steps: [() => Promise<CloudResult<unknown>>, unknown][] = [
    [() => team.updateUser(printer, { displayName: '赵' }), { displayName: '赵' }],
    [() => team.setUserStatus(printer, 'disabled'), { status: 'disabled' }],
    [() => team.listUsers('disabled'), [{ id: printer }]],
    [() => team.setUserStatus(printer, 'active'), { status: 'active' }],
    [() => team.resetPassword(printer), { tempPassword: cloud.passwords.tempPassword }],
    [() => team.listDevices(), [{ isCurrent: true }]],
    [() => team.unbindDevice(printer, device!.id), undefined],
    [() => team.updatePrintPoint(point.id, { allowExport: true }), { allowExport: true }],
    [() => team.deletePrintPoint(point.id), undefined],
    [team.listPrintPoints, { length: 4 }],
    [team.listAudit, { items: [] }],
    [permissions.listDefinitions, { length: PERMISSION_CODES.length }],
    [
      () =>
        permissions.createPreset({
          name: '新',
          codes: ['tasks.view'],
          defaultScope: { mode: 'all' },
        }),
      { kind: 'custom' },
    ],
    [
      () =>
        permissions.previewPresetUpdate(preset.id, { expectedVersion: 1, codes: ['tasks.view'] }),
      { removed: ['tasks.view_records'] },
    ],
    [
      () => permissions.updatePreset(preset.id, { expectedVersion: 1, name: '乙' }),
      { preset: { version: 2 } },
    ],
    [() => permissions.getPreset(preset.id), { name: '乙', members: [] }],
    [() => permissions.deletePreset(preset.id), undefined],
    [permissions.listPresets, { length: 8 }],
    [
      () => permissions.previewUserPermissions(printer, change),
      { diff: { added: ['print.edit_cells'] } },
    ],
    [() => permissions.setUserPermissions(printer, change), { detail: { permissionVersion: 2 } }],
    [() => permissions.getUserPermissions(printer), { preset: { id: change.presetId } }],
    [
      () =>
        permissions.batchUserPermissions({
          userIds: [printer],
          change: { kind: 'scope', scope: null },
          dryRun: true,
        }),
      { applied: false },
    ],
    [() => distributions.rename(shared, '新名'), { name: '新名' }],
    [() => distributions.list({ q: '新名' }), { items: [{ id: shared }] }],
    [
      () => distributions.setLimits(shared, [{ recipientId: recipient!.id, limits }]),
      { recipients: [{ limits }] },
    ],
    [
      () => distributions.setRecipients(shared, [{ printPointId: MOCK_IDS.factoryB }]),
      { recipientPointNames: [MOCK_NAMES.factoryB] },
    ],
    [() => distributions.setStatus(shared, 'disabled', '换季'), { status: 'disabled' }],
    [() => distributions.setStatus(shared, 'active', '不算'), { status: 'active' }],
    [() => distributions.listUsage(shared, { limit: 5 }), { items: [] }],
    [distributions.listPrintPoints, { 1: { printers: [{ id: printer }] } }],
    [
      () => client.restoreTemplateVersion(template, 1, 2, '退回'),
      { versionNo: expect.any(Number) },
    ],
    [() => client.restoreDatasetVersion(dataset, 1, 2), { versionNo: 3, basedOnVersionNo: 1 }],
    [() => client.listTemplateVersions(template), { 0: { versionNo: 1 } }],
    [() => client.listDatasetVersions(dataset), { length: 3 }],
    [() => client.listPrintRecords(MOCK_IDS.taskNew), { items: [], nextCursor: null }],
  ]
  // One after the other, never in parallel, because of what the steps leave behind for each other.
  // The step's source text serves as the message, so a failure names the call.
  for (const [step, value] of steps)
    expect(await step(), String(step)).toMatchObject({
      ok: true,
      ...(value !== undefined && { value }),
    })
})

it('a sign-up needs no account, and passes on whole numbers of a refusal', async () => {
  const cloud = await useCloud()
  const { signup } = useClient(cloud)
  // Of the two details only the whole number 60 may reach the caller; 1.5 is dropped, and the
  // exact comparison below would fail if it came along.
  cloud.disturb('sendSignupSmsCode', {
    refuse: 'SMS_TOO_FREQUENT',
    details: { retryAfterSeconds: 60, attemptsLeft: 1.5 },
  })
  expect(await signup.sendCode('13800000000')).toEqual({
    ...fail('SMS_TOO_FREQUENT'),
    retryAfterSeconds: 60,
  })
  // The answer is put together from the request's body, so 'abc-boss' comes back only if the team
  // code and the admin's name arrived in their own fields.
  cloud.handlers.signup = ({ body }) => ({
    loginName: `${body.teamCode}-${body.adminName}`,
    teamName: body.companyName,
  })
  const request = {
    phone: '13800000000',
    code: '123456',
    companyName: '新公司',
    teamCode: 'abc',
    adminName: 'boss',
    adminDisplayName: '老板',
    password: 'Secret123',
  }
  expect(await signup.submit(request)).toEqual(ok({ loginName: 'abc-boss', teamName: '新公司' }))
})
