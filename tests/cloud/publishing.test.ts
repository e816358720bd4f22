/*
 * Checks that a publication ends up in the cloud once, however its requests are lost, refused or
 * doubled. Clients publish to a test cloud whose routes can be disturbed, and `sentAs` reads the
 * outcome from the cloud's own records instead of trusting the client's answer. Every order
 * carries a code both as its name or note and inside its table, so a lost order, a doubled one and
 * one with a wrong table all show in the same comparison. A disturbance is set after the
 * preparation and before the click it is meant for.
 */
import { describe, expect, it, vi } from 'vitest'
import { parseDatasetSnapshot } from '@/core/cloudPackages/datasetSnapshot'
import { orderProject } from '@/testing/orderProject'
import { fail, type CloudResult } from '@bridge/cloud/cloudResult'
import type { TaskPublishRequest } from '@bridge/cloud/publishRecords'
import { PROTOCOL_HEADER } from '@contract/index'
import { MOCK_IDS, versionIdsOf } from '@main/services/cloud/demo/fixtures/fixedValues'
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
import type { Fault } from './standIn/faults'
import type { StandInCloud } from './standIn/standInCloud'
import { useClient, useSignedInClient, type TestClient } from './useClient'

vi.setConfig({ testTimeout: 120_000 })

const ADMIN = 'brenvik-admin'

/** A project with one row of that code, in a table of that name. */
function orderOf(code: string, name = code) {
  // The code sits in the second cell, where `sentAs` looks for it.
  const project = orderProject([['羽绒服', code, '3']])
  return { ...project, sheet: { ...project.sheet, name } }
}

/**
 * Every order uses the same table name, so colleagues who publish together meet on one table. Only
 * code and task name differ.
 */
const publishOrder = (client: TestClient, code: string) =>
  client.publish(taskRequest(orderOf(code, '秋季订单'), { name: code }))

/** The first code of each table that is out under this name or note. */
function sentAs({ team }: StandInCloud, wanted: string) {
  // Revoked tasks don't count as out.
  const tasks = team.tasks.filter(({ status }) => status === 'active')
  return [...tasks, ...team.distributions]
    .flatMap(({ name, revisions }) => revisions.map((each) => ({ name, ...each })))
    .filter(({ name, note }) => (note ?? name) === wanted)
    .map(({ datasetVersionId }) => {
      const text = team.contents.get(datasetVersionId) ?? ''
      // One entry for each matching revision, so `[code]` says two things: it went out once, and
      // with its own table. A revision goes by its note if it has one. A task 先A with a later
      // version noted A therefore answers one code for A, not two.
      return parseDatasetSnapshot(text).sheet.rows[0]?.cells[1]
    })
}

it('five who publish at once, ten times, send each order once, with its own table', async () => {
  const cloud = await useCloud()
  const colleagues = Array.from({ length: 5 }, () => useClient(cloud))
  for (const colleague of colleagues) await signIn(colleague, cloud, ADMIN)
  // The cloud starts with tasks of its own, which the count and the slice below leave aside.
  const known = cloud.team.tasks.length
  for (let round = 0; round < 10; round++) {
    const codes = colleagues.map((_, index) => `SKU-${round}-${index}`)
    // All five calls are under way before the first answer is awaited.
    const answers = colleagues.map((colleague, index) => publishOrder(colleague, codes[index]!))
    for (const answer of await Promise.all(answers)) valueOf(answer)
    expect(codes.map((code) => sentAs(cloud, code))).toEqual(codes.map((code) => [code]))
  }
  expect(cloud.team.tasks).toHaveLength(known + 50)
  // All of them are versions of one table, and tell whose they are.
  const notes = cloud.team.datasetVersions.slice(-50).map(({ note }) => note)
  // Sorted on both sides, since the order in which simultaneous requests arrive is open.
  expect(notes.toSorted()).toEqual(
    cloud.team.tasks
      .slice(known)
      .map(({ name }) => name)
      .toSorted(),
  )
})

it('a name that only an archived item has keeps nobody from publishing', async () => {
  const { cloud, client } = await useSignedInClient(ADMIN)
  const { datasets } = cloud.team
  const [first] = datasets
  // The cloud holds a table of the wanted name, but the list that the client gets leaves it out.
  // The client can learn of the clash only when it tries to use the name.
  datasets.push({ ...first!, id: MOCK_IDS.taskNew, name: '秋季订单' })
  const isListed = ({ id }: { id: string }) => id !== MOCK_IDS.taskNew
  cloud.disturb('listDatasets', {
    rewrite: ({ items }: { items: typeof datasets }) => ({ items: items.filter(isListed) }),
  })
  // The second order must find the table that the first one made. A 3 in its name would mean that
  // each publication makes another table.
  for (const code of ['甲', '乙'])
    expect(valueOf(await publishOrder(client, code)).task.datasetName).toBe('秋季订单 2')
})

/** What can become of any one request. */
const FAULTS: Fault[] = [
  { cut: 'before' },
  { cut: 'after' },
  { refuse: 'SERVICE_UNAVAILABLE' },
  { refuse: 'RATE_LIMITED' },
  { twice: 'first' },
  { twice: 'second' },
]

// Four ways to publish share the tests below. What has to exist beforehand is sent by `prepare`
// itself, so a fault set afterwards hits the requests of the click alone.
describe.each<{
  name: string
  /** Answers what each click in the dialog then does, which packs the project anew. */
  prepare: (client: TestClient, code: string) => Promise<() => Promise<CloudResult<unknown>>>
}>([
  {
    name: 'a task',
    async prepare(client, code) {
      const project = orderOf(code)
      return () => client.publish(taskRequest(project, { name: code }))
    },
  },
  {
    name: 'a new version of a task',
    async prepare(client, note) {
      // Each case gets a task of its own, named apart from the note so that `sentAs` finds just
      // the new version.
      const { task } = valueOf(await publishOrder(client, `先${note}`))
      const project = orderOf(note)
      return () => client.publish(taskRequest(project, { existingTaskId: task.id, note }))
    },
  },
  {
    name: 'a shared template',
    async prepare({ distributions }, code) {
      const project = orderOf(code)
      return () => distributions.create(distributionRequest(project, code))
    },
  },
  {
    name: 'a version of a shared template',
    async prepare({ distributions }, note) {
      const id = MOCK_IDS.distributionNew
      // Read once, before the click. A second click therefore still builds on the older revision,
      // even if the first one got through.
      const { revision } = valueOf(await distributions.get(id))
      const project = orderOf(note)
      return () =>
        distributions.publishRevision(id, { ...revisionRequest(project, revision), note })
    },
  },
])('$name', ({ prepare }) => {
  // Publishes once undisturbed to learn which requests a click sends. The list is emptied after
  // `prepare`, so its requests stay out of it.
  async function useOffice() {
    const { cloud, client } = await useSignedInClient(ADMIN)
    const publishFirst = await prepare(client, '第一次')
    cloud.requests.length = 0
    valueOf(await publishFirst())
    const routes = cloud.requests.map(({ route }) => route)
    return { cloud, client, routes }
  }

  it('goes out once, whatever befalls a request, and is said to be out only when it is', async () => {
    const { cloud, client, routes } = await useOffice()
    for (const route of new Set(routes)) {
      for (const fault of FAULTS) {
        // A code for each pairing, such as `createTask cut,before`, keeps the cases apart in one
        // cloud and names the one that fails.
        const code = `${route} ${Object.entries(fault)}`
        const publish = await prepare(client, code)
        const disturbance = cloud.disturb(route, { ...fault, times: 1 })
        const answer = await publish()
        disturbance.end()
        const isOut = answer.ok || answer.code === 'MAYBE_PUBLISHED'
        // The answer must match the records: success or MAYBE_PUBLISHED with one order out, any
        // other error with none.
        expect(sentAs(cloud, code), code).toEqual(isOut ? [code] : [])
        // The user clicks again with the fault gone. Whatever this answers, one order must be out
        // afterwards.
        if (!answer.ok) await publish()
        expect(sentAs(cloud, code), code).toEqual([code])
      }
    }
  })

  it('goes out once also when it is published again without a look', async () => {
    const { cloud, client, routes } = await useOffice()
    const publish = await prepare(client, '第二次')
    // The last one counts, as a click may create other things on the way to the order.
    const order = routes.findLast((route) => route.startsWith('create'))!
    const { reached } = cloud.disturb(order, { cut: 'after', times: 1 })
    // The order is carried out but its answer is lost, and the connection goes down at once, so
    // the client can't look whether it arrived.
    const outage = reached.then(() => cloud.goOffline())
    for (let attempt = 0; attempt < 2; attempt++)
      expect(await publish()).toEqual(fail('MAYBE_PUBLISHED'))
    ;(await outage).end()
    // Back online, the third click must find the order from the first and send no second one.
    await publish()
    expect(sentAs(cloud, '第二次')).toEqual(['第二次'])
  })
})

it('a task that is out already goes out again only on purpose', async () => {
  const { cloud, client } = await useSignedInClient(ADMIN)
  const project = orderOf('秋款')
  const publish = () => client.publish(taskRequest(project, { name: '秋款' }))
  cloud.disturb('createTask', { twice: 'first', times: 1 })
  // The order arrives twice and the surplus one can't be revoked, so both attempts have to report
  // it.
  const outage = cloud.disturb('revokeTask', { cut: 'before' })
  for (let attempt = 0; attempt < 2; attempt++)
    expect(await publish()).toEqual(fail('PUBLISHED_TWICE'))
  outage.end()
  // With revoking possible again the surplus task goes, and the click only warns. The next click
  // counts as meant and sends a second order.
  expect(await publish()).toEqual(fail('ALREADY_PUBLISHED'))
  expect(sentAs(cloud, '秋款')).toEqual(['秋款'])
  valueOf(await publish())
  expect(sentAs(cloud, '秋款')).toEqual(['秋款', '秋款'])
})

it('a second task that comes long after the answer is revoked with the next sync', async () => {
  const { cloud, client } = await useSignedInClient(ADMIN)
  for (const code of ['春款', '夏款']) valueOf(await publishOrder(client, code))
  // Sends the recorded request for 春款 once more, as a delayed duplicate would arrive. The recorded
  // header names are in lower case, hence the lookup.
  const { url, headers, body } = cloud.requestsTo('createTask')[0]!
  const { authorization = '', [PROTOCOL_HEADER.toLowerCase()]: protocol } = headers
  await fetch(url, {
    method: 'POST',
    headers: { authorization, [PROTOCOL_HEADER]: String(protocol) },
    body: JSON.stringify(body),
  })
  expect(sentAs(cloud, '春款')).toEqual(['春款', '春款'])
  await syncFully(client)
  // Polled, because the revocation may still be running when the sync has answered.
  await expect.poll(() => sentAs(cloud, '春款')).toEqual(['春款'])
  expect(sentAs(cloud, '夏款')).toEqual(['夏款'])
})

const { task } = taskRequest(sampleProject(), { name: '补单' })

const toFactoryA = { printPointId: MOCK_IDS.factoryA }

// Without a login name the older tasks come from the same client. The rest come from another
// computer, and those under the same account differ in the one field that gives the case its name.
it.each<{ name: string; earlier?: Partial<TaskPublishRequest>; loginName?: string }>([
  { name: 'the same from here' },
  { name: "a colleague's", loginName: 'brenvik-design' },
  ...[
    { assignments: [{ printPointId: MOCK_IDS.factoryB }] },
    { assignments: [{ ...toFactoryA, userIds: [MOCK_IDS.printer] }] },
    { qtyMode: 'blank' as const },
    { printConfig: { ...task.printConfig, qtyColumnKey: null } },
    { note: '补打' },
  ].map((earlier) => ({ name: Object.keys(earlier).join(), earlier, loginName: ADMIN })),
])('an older task of the same versions ($name) is no lost answer', async (older) => {
  const { cloud, client } = await useSignedInClient(ADMIN)
  const otherComputer = useClient(cloud)
  if (older.loginName) await signIn(otherComputer, cloud, older.loginName)
  const publish = (by: TestClient, change?: Partial<TaskPublishRequest>) =>
    by.publishTaskFromVersions({ ...versionIdsOf(1), task: { ...task, ...change } })
  // More than the service puts on a page.
  for (let count = 0; count < 51; count++)
    valueOf(await publish(older.loginName ? otherComputer : client, older.earlier))

  cloud.disturb('createTask', { refuse: 'SERVICE_UNAVAILABLE', times: 1 })
  // Nothing was created, so the error must come through. Taking one of the 51 similar tasks for
  // the lost answer would report a success that didn't happen.
  expect(await publish(client)).toEqual(fail('SERVICE_UNAVAILABLE'))
  cloud.disturb('createTask', { cut: 'after', times: 1 })
  // This time the task was created and its answer lost. The client must find the newest task, not
  // one of the older ones.
  expect(valueOf(await publish(client)).task.id).toBe(cloud.team.tasks.at(-1)?.id)
})
