/*
 * Tests how the client keeps in step with the service: what the feed does to lists and notices,
 * what can be opened from the cache, how long removed or outdated content is kept, and how print
 * records are counted and sent. A typical test signs a printer in, alters cloud.team or disturbs
 * an answer, syncs, and then looks at results, events or sync.json. A change in cloud.team is
 * unknown to the client until it syncs, so the order of these steps matters. Where two things must
 * overlap, an answer is stalled: the test awaits reached, does the second thing, and calls end to
 * let the first go on.
 */
import { randomUUID } from 'node:crypto'
import { existsSync, readFileSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, it } from 'vitest'
import { fail } from '@bridge/cloud/cloudResult'
import type { SourcedPrintRecordInput } from '@contract/index'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { FIXTURE_LOGINS, sessionFor } from '@main/services/cloud/demo/fixtures/teamFixtures'
import { isoTime } from '@main/services/cloud/http/timing'
import type { SyncFile } from '@main/services/cloud/sync/syncFile'
import { PASSED_SCAN } from '@main/services/cloud/testing/sampleRecords'
import {
  printRecord,
  revisionRequest,
  sampleProject,
  signIn,
  syncFully,
  taskRequest,
  valueOf,
} from './cloudSteps'
import { useCloud } from './liveCloud'
import { find } from './standIn/routeHandlers'
import type { StandInCloud } from './standIn/standInCloud'
import { revokeTask } from './standIn/taskRoutes'
import { sessionOf } from './standIn/teams'
import { PATIENT, useClient, useSignedInClient, type TestClient } from './useClient'

const PRINTER = 'brenvik-print'
const DAY_MS = 24 * 60 * 60_000
const { taskNew, taskRevised, distributionNew, distributionRevised, distributionDisabled } =
  MOCK_IDS

/**
 * Reads the disk at each call, so it shows what the client has written down and not merely what it
 * has in memory.
 */
function syncFileOf(client: TestClient): SyncFile {
  return JSON.parse(readFileSync(join(client.printerFolder, 'sync.json'), 'utf8'))
}

/**
 * Empties the recipients but leaves the distribution in the team, so the client sees a removal
 * while the office still has the template.
 */
function takeAway(cloud: StandInCloud, distributionId: string) {
  find(cloud.team.distributions, distributionId).recipients = []
}

/** For the service alone: whatever the client's clock says, it is the office's days that count. */
function setServiceClock(cloud: StandInCloud, aheadMs: number) {
  // Worked out once per call: the pages rewritten below carry this same instant, however much
  // later they are fetched.
  const serverTime = isoTime(Date.now() + aheadMs)
  cloud.disturb('syncChanges', {
    rewrite: (page) => ({ ...page, session: { ...page.session, serverTime } }),
  })
}

function addRevokedTasks({ team }: StandInCloud, count: number) {
  const revoked = find(team.tasks, MOCK_IDS.taskRevoked)
  // The copies need ids of their own, or they would be one task repeated.
  team.tasks.unshift(...Array.from({ length: count }, () => ({ ...revoked, id: randomUUID() })))
}

/** Publishes the next revision of the first task and the first shared template. */
async function revise(cloud: StandInCloud) {
  // A client of its own does the publishing, so the client under test can learn of it only through
  // the feed.
  const office = useClient(cloud)
  await signIn(office, cloud, 'brenvik-admin')
  valueOf(await office.publish(taskRequest(sampleProject(), { existingTaskId: taskNew })))
  valueOf(
    await office.distributions.publishRevision(
      distributionNew,
      revisionRequest(sampleProject(), 1),
    ),
  )
}

describe('the feed', () => {
  it('raises no notice at the first sync, and one for each change after it', async () => {
    const cloud = await useCloud()
    const client = useClient(cloud)
    await signIn(client, cloud, PRINTER)
    // splice(0) empties the list while reading it, so the last expectation sees only what the
    // changes brought.
    expect(client.events.splice(0)).toMatchObject([{ reason: 'added' }])
    // The first sync has already fetched two packages of each kind, which is why later tests can
    // open content without a download.
    expect([
      cloud.requestsTo('getTaskPackage').length,
      cloud.requestsTo('getDistributionPackage').length,
    ]).toEqual([2, 2])
    await revise(cloud)
    takeAway(cloud, distributionRevised)
    await syncFully(client)
    // Three changes give three notices and no more; the removal names the revision that the
    // template had.
    expect(client.events).toEqual([
      { kind: 'revised', taskId: taskNew, revision: 2 },
      { kind: 'revised', distributionId: distributionNew, revision: 2 },
      { kind: 'removed', distributionId: distributionRevised, revision: 2 },
    ])
  })

  it('tells each change once across a reset, and keeps what is cached and seen', async () => {
    const { cloud, client } = await useSignedInClient(PRINTER)
    valueOf(await client.distributions.openShared(distributionRevised))
    // Noted before the reset and compared at the end: a new list must not cost the client its
    // record of what is cached and what the user has seen.
    const { local, sharedSeen } = syncFileOf(client)
    // One entry to a page spreads the run over several requests, so that the reset can fall
    // between two of them.
    cloud.feed.pageSize = 1
    revokeTask(cloud.team, taskNew)
    find(cloud.team.tasks, taskRevised).name = '改了名'
    // Holds the answer to the first page. The reset and the removal then happen after that page
    // was made but before the client asks for the next.
    const firstPage = cloud.disturb('syncChanges', { stall: 'after', times: 1 })
    const run = client.syncNow()
    await firstPage.reached
    cloud.feed.reset()
    takeAway(cloud, distributionNew)
    firstPage.end()
    await run
    // The revoked task comes again after the reset but is told once, and the new name raises no
    // notice.
    expect(client.events.map((event) => 'kind' in event && event.kind)).toEqual([
      'revoked',
      'removed',
    ])
    expect(syncFileOf(client)).toMatchObject({ local, sharedSeen })
  })

  it('keeps the lists it has until a new one is whole', async () => {
    const { cloud, client } = await useSignedInClient(PRINTER)
    const tasks = valueOf(await client.listTasks())
    valueOf(await client.distributions.openShared(distributionNew))
    cloud.feed.pageSize = 1
    cloud.feed.reset()
    cloud.disturb('syncChanges', { refuse: 'SERVICE_UNAVAILABLE' })
    // This rewrite changes nothing. It lets two answers through before the refusal above takes
    // effect, so the run breaks off with a new list begun but not whole.
    cloud.disturb('syncChanges', { rewrite: (page) => page, times: 2 })
    await client.syncNow()
    expect(valueOf(await client.listTasks())).toEqual(tasks)
    expect((await client.getState()).printerPolicy).toMatchObject({ canPrint: true })
    // The record is accepted only if the client still knows the template, so this checks the
    // shared list as well.
    valueOf(await client.enqueuePrintRecord(printRecord({ distributionId: distributionNew })))
  })

  it('starts over once when the rights have changed', async () => {
    const { cloud, client } = await useSignedInClient(PRINTER)
    cloud.changeRights(PRINTER, { 'print.export': true, 'print.open_assigned': false })
    // Empties the log, so that the expectation below sees the requests of this sync alone.
    cloud.requests.length = 0
    await client.syncNow()
    // The first request carries the old cursor and the second has none: one fresh start, without a
    // loop.
    expect(cloud.requests.map(({ query }) => 'cursor' in query)).toEqual([true, false])
    expect(await client.getState()).toMatchObject({
      permissions: { version: 2 },
      printerPolicy: { canExport: true },
    })
    // Both were fetched by the first sync. Without the right to open them, the cached copies are
    // refused too.
    expect([
      await client.openTask(taskNew),
      await client.distributions.openShared(distributionNew),
    ]).toEqual([fail('FORBIDDEN'), fail('FORBIDDEN')])
  })

  it('is left after 50 pages, with the tombstones of its removals', async () => {
    const { cloud, client } = await useSignedInClient(PRINTER)
    cloud.feed.pageSize = 1
    takeAway(cloud, distributionNew)
    addRevokedTasks(cloud, 50)
    await client.syncNow()
    // One removal and 50 tasks make 51 changes, one to a page. The run stops after 50 pages, with
    // the removal and 49 tasks, on top of the 3 tasks that were there.
    expect(valueOf(await client.listTasks())).toHaveLength(3 + 49)
    expect(await client.distributions.openShared(distributionNew)).toEqual(
      fail('SHARED_TEMPLATE_REMOVED'),
    )
    // The next run goes on from where the last one stopped and brings the one task that was left.
    await client.syncNow()
    expect(valueOf(await client.listTasks())).toHaveLength(3 + 50)
  })

  it.each([
    { name: 'asks for resets without end', change: { resetRequired: true } },
    { name: 'names another account', change: { session: sessionFor(FIXTURE_LOGINS.admin) } },
  ])('fails when the service $name', async ({ change }) => {
    const { cloud, client } = await useSignedInClient(PRINTER)
    // Applies to each page, so a client that obeyed every reset, or took over the foreign session,
    // would never come to a failure.
    cloud.disturb('syncChanges', { rewrite: (page) => ({ ...page, ...change }) })
    // The failure leaves the printer's own session in place.
    expect(await syncFully(client)).toMatchObject({
      connection: 'offline',
      lastError: 'INTERNAL_ERROR',
      session: { user: { role: 'printer' } },
    })
  })
})

describe('opening', () => {
  it('falls back to the newest cached revision, unless one is asked for', async () => {
    const { cloud, client } = await useSignedInClient(PRINTER)
    await revise(cloud)
    // No count out of the feed may decide how long the search takes.
    find(cloud.team.tasks, taskNew).revision = Number.MAX_SAFE_INTEGER
    // The feed still gets through while packages and files do not, so the client knows of revision
    // 2 but has only revision 1.
    cloud.disturb('getTaskPackage', { cut: 'before' })
    cloud.disturb('fileDownload', { cut: 'before' })
    await syncFully(client)
    expect(valueOf(await client.openTask(taskNew)).manifest.revision).toBe(1)
    // An explicit revision is not replaced by an older one: the caller gets a failure, not other
    // content than was asked for.
    expect(await client.openTask(taskNew, 2)).toEqual(fail('CACHE_MISSING'))
    expect(valueOf(await client.distributions.openShared(distributionNew)).access).toMatchObject({
      isLatest: false,
      latestRevision: 2,
    })
    // The policy must describe revision 1, which is open, and not revision 2, which is merely
    // known.
    expect(await client.getState()).toMatchObject({
      sharedTemplatesUnseen: 1,
      printerPolicy: { content: { distributionId: distributionNew, revision: 1 } },
    })
  })

  it('says why it cannot', async () => {
    const { client } = await useSignedInClient(PRINTER)
    const { openTask, distributions } = client
    // Revisions 7 and 2 lie beyond what exists here, which gives the same answer as an unknown id.
    const results = await Promise.all([
      openTask(MOCK_IDS.taskRevoked, 1),
      openTask(randomUUID()),
      openTask(taskNew, 7),
      distributions.openShared(distributionDisabled),
      distributions.openShared(distributionNew, 2),
      distributions.openShared(randomUUID()),
    ])
    // A failure yields its code and a success yields true, so an unexpected success shows up at
    // its own place in the list.
    expect(results.map((result) => result.ok || result.code)).toEqual([
      'TASK_REVOKED',
      'NOT_FOUND',
      'NOT_FOUND',
      'DISTRIBUTION_DISABLED',
      'NOT_FOUND',
      'NOT_FOUND',
    ])
  })

  it('downloads once for two who ask, and again after wrong bytes', async () => {
    const { cloud, client } = await useSignedInClient(PRINTER)
    cloud.requests.length = 0
    // Two downloads bring bytes that do not fit the digest; after that the right ones come.
    cloud.disturb('fileDownload', { rewrite: () => 'wrong', times: 2 })
    const results = await Promise.all([
      client.openTask(taskRevised, 1),
      client.openTask(taskRevised, 1),
    ])
    // Two spoilt attempts and a good one make three package requests. If each caller had
    // downloaded for itself, there would be more.
    expect([results.map((result) => result.ok), cloud.requestsTo('getTaskPackage').length]).toEqual(
      [[true, true], 3],
    )
  })

  it('keeps what was saved in a shared working copy, but not a copy of something else', async () => {
    const { client } = await useSignedInClient(PRINTER)
    const open = async () => valueOf(await client.distributions.openShared(distributionNew))
    const { workingCopyPath, workingCopyText } = await open()
    // Changes a quantity in the text, as a user would who types 30 in place of 3.
    const saved = workingCopyText.replace('"3"', '"30"')
    writeFileSync(workingCopyPath, saved)
    expect((await open()).workingCopyText).toBe(saved)
    // The text now claims revision 2 while revision 1 is being opened. It is no copy of that
    // content, so the original text comes back, without the quantity.
    writeFileSync(workingCopyPath, saved.replace('"revision":1', '"revision":2'))
    expect((await open()).workingCopyText).toBe(workingCopyText)
  })

  it("gives a shared working copy the office's design back, and leaves its quantities", async () => {
    const { client } = await useSignedInClient(PRINTER)
    const open = async () => valueOf(await client.distributions.openShared(distributionNew))
    const { workingCopyPath, workingCopyText } = await open()
    const saved = workingCopyText.replace('"3"', '"30"')
    const altered = JSON.parse(saved)
    // The name belongs to the design, unlike the quantity changed above, so this edit must be
    // undone and the other kept.
    altered.templates[0].name = '另一个'
    // Parsed before comparing, because equal content may be written differently. Should asSent
    // give nothing, parsing the empty text throws and the test fails.
    expect(JSON.parse((await client.asSent(altered)) ?? '')).toEqual(JSON.parse(saved))
    writeFileSync(workingCopyPath, JSON.stringify(altered))
    expect(JSON.parse((await open()).workingCopyText)).toEqual(JSON.parse(saved))
    // The file has to be repaired as well as the answer, since the file is what the user goes on
    // working in.
    expect(JSON.parse(readFileSync(workingCopyPath, 'utf8'))).toEqual(JSON.parse(saved))
  })
})

describe('a shared template that was taken away', () => {
  it('stays while it is open, cannot be printed, and takes records for 30 days', async () => {
    const { cloud, client } = await useSignedInClient(PRINTER)
    const { workingCopyPath } = valueOf(await client.distributions.openShared(distributionNew))
    takeAway(cloud, distributionNew)
    // Taking the template away blocks printing at the next sync, even while it is open.
    expect((await syncFully(client)).printerPolicy).toMatchObject({
      canPrint: false,
      block: 'removed',
    })
    expect(existsSync(workingCopyPath)).toBe(true)
    // Tells the client that nothing is open any more; until then the sync has to leave the working
    // copy alone.
    await client.noteOpened(null)
    // On day 29 the file is gone but records are still taken: content and the permission to report
    // have separate ends.
    setServiceClock(cloud, 29 * DAY_MS)
    await syncFully(client)
    expect(existsSync(workingCopyPath)).toBe(false)
    valueOf(await client.enqueuePrintRecord(printRecord({ distributionId: distributionNew })))
    // Counted from the present moment, which is later than the removal, so the full 30 days have
    // passed and the limit is reached.
    setServiceClock(cloud, 30 * DAY_MS)
    await syncFully(client)
    expect(
      await client.enqueuePrintRecord(printRecord({ distributionId: distributionNew })),
    ).toEqual(fail('NOT_FOUND'))
    // The client's own note of the template must go too, or such notes would pile up in sync.json.
    expect(syncFileOf(client).sharedLocal).not.toHaveProperty(distributionNew)
  })
})

it.each([-400, 0, 400])(
  "a revision is cleaned up a week after the user has moved on from it, with the computer's clock off by %i days",
  async (days) => {
    // Shifts the client's clock alone. Were the week measured by it, an offset of 400 days either
    // way would clean up too early or not at all.
    const now = () => Date.now() + days * DAY_MS
    const { cloud, client } = await useSignedInClient(PRINTER, { now })
    await revise(cloud)
    await syncFully(client)
    // Opening revision 2 is the moving on that starts the week for revision 1; the sync after it
    // takes place at the service's present time.
    valueOf(await client.distributions.openShared(distributionNew))
    await syncFully(client)
    async function cachedAfter(daysPassed: number) {
      setServiceClock(cloud, daysPassed * DAY_MS)
      await syncFully(client)
      return find(valueOf(await client.distributions.listShared()), distributionNew).cachedRevisions
    }
    // The elements are awaited from left to right, so day 6 is tried before day 8. Both revisions
    // are there on day 6, and only the newer on day 8.
    expect([await cachedAfter(6), await cachedAfter(8)]).toEqual([[1, 2], [2]])
  },
)

it('a cache that is too large keeps what the next sync would fetch again', async () => {
  const { cloud, client } = await useSignedInClient(PRINTER)
  const { workingCopyPath } = valueOf(await client.distributions.openShared(distributionNew))
  writeFileSync(workingCopyPath, 'with quantities')
  // With nothing open, the working copy is not kept merely for being in use.
  await client.noteOpened(null)
  const largeFile = join(client.printerFolder, 'large')
  writeFileSync(largeFile, '')
  // Extends the empty file to 2 ** 30 bytes, which is 1 GiB, without writing that much data.
  truncateSync(largeFile, 2 ** 30)
  cloud.requests.length = 0
  // Two runs, because a package dropped by the first would be fetched again by the second. No
  // request in either shows that nothing needed was dropped.
  await client.syncNow()
  await client.syncNow()
  expect(readFileSync(workingCopyPath, 'utf8')).toBe('with quantities')
  expect(cloud.requestsTo('getDistributionPackage')).toEqual([])
})

describe('print records', () => {
  it("go out at once, with the program's version and the account's rights", async () => {
    const { cloud, client } = await useSignedInClient(PRINTER)
    // Takes the source off so that a task can be put in its place; the rest, with its id, serves
    // for the comparison below.
    const { source: _, ...common } = printRecord({
      distributionId: distributionNew,
    }) as SourcedPrintRecordInput
    // The version 7 given here must not reach the office: the stored record shows 1, the version
    // of the account's rights.
    valueOf(
      await client.enqueuePrintRecord({
        ...common,
        permissionVersion: 7,
        source: { kind: 'task', taskId: taskNew, taskRevision: 1 },
      }),
    )
    // Polls because enqueuing does not wait for the delivery. No sync is called, so the record has
    // to go out by itself, with the source laid out flat as the service keeps it.
    await expect
      .poll(() => cloud.team.records.get(common.id)?.record, PATIENT)
      .toEqual({
        ...common,
        taskId: taskNew,
        taskRevision: 1,
        clientAppVersion: '1.2.3',
        permissionVersion: 1,
      })
    expect(await client.enqueuePrintRecord(printRecord({ taskId: randomUUID() }))).toEqual(
      fail('NOT_FOUND'),
    )
  })

  it.each<{ name: string; disturb?: (cloud: StandInCloud) => { end: () => void } }>([
    { name: 'on a good line' },
    { name: 'offline', disturb: (cloud) => cloud.goOffline() },
    {
      name: 'when the answer to it is lost',
      // The service stores the record but the client never hears of it and sends it again, which
      // must not count twice.
      disturb: (cloud) => cloud.disturb('reportPrintRecords', { cut: 'after' }),
    },
    {
      name: 'before a feed that begins anew, page by page',
      // Here end starts the trouble instead of stopping it: from then on the feed begins anew with
      // one entry to a page. void drops the value of the comma expression.
      disturb: ({ feed }) => ({ end: () => void (feed.reset(), (feed.pageSize = 1)) }),
    },
  ])('count in the list at once, and once, $name', async ({ disturb }) => {
    const { cloud, client } = await useSignedInClient(PRINTER)
    // Takes a whole client as its argument and picks listTasks from it, so that the same check can
    // be run on a second client.
    const printed = async ({ listTasks } = client) => {
      const { printedPieces, displayStatus } = find(valueOf(await listTasks()), taskNew)
      return `${printedPieces} ${displayStatus}`
    }
    const print = async (pieces: number, more = {}) => {
      const record = { ...printRecord({ taskId: taskNew }, pieces), ...more }
      valueOf(await client.enqueuePrintRecord(record))
      return record
    }
    const disturbance = disturb?.(cloud)
    const record = await print(5)
    const figures = [await printed()]
    // A reprint must leave the 5 pieces as they are.
    await print(2, { isReprint: true, reprintOf: record.id })
    await client.syncNow()
    // Sends the first record again under its own id, now with a scan result. It replaces the
    // earlier one, so the count stays 5 and does not become 10.
    await print(5, { id: record.id, scanCheck: PASSED_SCAN })
    const { dataFolder } = client
    // The second client starts on the same data folder, so its figure shows that the count
    // outlives the program and is not only in memory.
    figures.push(await printed(), await printed(useClient(cloud, { dataFolder })))
    disturbance?.end()

    // What is printed during a pull is not in the page that this brings.
    find(cloud.team.tasks, taskNew).name = '改了名'
    const pull = cloud.disturb('syncChanges', { stall: 'after', times: 1 })
    const syncing = client.syncNow()
    await pull.reached
    // The held page still says 5 pieces. The client has to add these 7 by itself, or the figure
    // would drop back when the page is taken in.
    await print(7)
    pull.end()
    await syncing
    figures.push(await printed())
    // Once a later page includes the 7, they must no longer be added on top; two more runs would
    // show a count of 19 or a fall to 5.
    for (let count = 0; count < 2; count++) {
      await client.syncNow()
      figures.push(await printed())
    }
    // Reprint, repeated record and second client leave the first figure as it is; after the pull,
    // 5 + 7 make 12 and the task is completed.
    const [begun, done] = ['5 in_progress', '12 completed']
    expect(figures).toEqual([begun, begun, begun, done, done, done])
    // The office must arrive at the same 12 as the client's list.
    expect(find(cloud.team.tasks, taskNew).printedPieces).toBe(12)
  })

  it('of a task that was taken away while it printed still reach the office', async () => {
    const { cloud, client } = await useSignedInClient(PRINTER)
    const ids = { removedTaskIds: [taskNew] }
    // Only the feed says that the task is gone; the service still has it and can take the record.
    cloud.disturb('syncChanges', { rewrite: (page) => ({ ...page, ...ids }) })
    await syncFully(client)
    expect(valueOf(await client.listTasks()).map(({ id }) => id)).not.toContain(taskNew)
    const record = printRecord({ taskId: taskNew })
    // Accepted although the list no longer has the task: the prints were made, and the office
    // needs to know of them.
    valueOf(await client.enqueuePrintRecord(record))
    await expect.poll(() => cloud.team.records.has(record.id), PATIENT).toBe(true)
  })

  it('wait for no download, whether they were printed before it or during it', async () => {
    const { cloud, client } = await useSignedInClient(PRINTER)
    await revise(cloud)
    const print = async () => {
      const record = printRecord({ taskId: taskNew })
      valueOf(await client.enqueuePrintRecord(record))
      // Gives back a check instead of a result, so that poll can ask again until the record is
      // there.
      return () => cloud.team.records.has(record.id)
    }
    // Keeps the first record waiting on the client, with the new revision still to be fetched when
    // the line returns.
    const outage = cloud.goOffline()
    await client.syncNow()
    const hasFirstArrived = await print()
    outage.end()
    const stall = cloud.disturb('fileDownload', { stall: 'before' })
    const syncing = client.syncNow()
    await stall.reached
    // Asked once, without polling: when the run gets to its first download, the waiting record
    // must already have been delivered.
    expect(hasFirstArrived()).toBe(true)
    // The download is still held at this point, so the second record can only have passed it by.
    await expect.poll(await print(), PATIENT).toBe(true)
    stall.end()
    await syncing
  })

  it('that waited go out in batches of 100 in one run', async () => {
    const { cloud, client } = await useSignedInClient(PRINTER)
    const outage = cloud.goOffline()
    await syncFully(client)
    // 105 records are more than one batch holds, and make one of 100 and one of 5.
    for (let count = 0; count < 105; count++)
      valueOf(await client.enqueuePrintRecord(printRecord({ taskId: taskNew })))
    outage.end()
    await client.syncNow()
    // Compares the lengths alone; a third request or another division would fail.
    expect(cloud.requestsTo('reportPrintRecords')).toMatchObject(
      [100, 5].map((length) => ({ body: { records: { length } } })),
    )
    expect((await client.getState()).pendingRecords).toBe(0)
  })
})

it('a narrowing of the rights that has reached the disk holds against an older session', async () => {
  const { cloud, client } = await useSignedInClient(PRINTER)
  // Taken before the rights change, so it still carries the right to edit quantities.
  const older = sessionOf(cloud.team, find(cloud.team.users, MOCK_IDS.printer))
  cloud.changeRights(PRINTER, { 'print.edit_qty': false })
  // This sync brings the narrowing to the disk, which the older session is then set against.
  await syncFully(client)
  cloud.disturb('syncChanges', { rewrite: (page) => ({ ...page, session: older }) })
  // The version falls back to 1 with the older session, yet editing stays forbidden: the version
  // shown does not decide this, the stored narrowing does.
  expect(await syncFully(client)).toMatchObject({
    permissions: { version: 1 },
    printerPolicy: { canEditQty: false },
  })
})
