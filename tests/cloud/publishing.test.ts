import { describe, expect, it, vi } from 'vitest'
import { parseDatasetSnapshot } from '@/core/cloudPackages/datasetSnapshot'
import { packTaskProject } from '@/core/cloudPackages/packProject'
import { orderProject } from '@/testing/orderProject'
import { fail, type CloudResult } from '@bridge/cloud/cloudResult'
import type { TaskPublishRequest } from '@bridge/cloud/publishRecords'
import { MOCK_IDS, versionIdsOf } from '@main/services/cloud/demo/fixtures/fixedValues'
import { distributionRequest, sampleProject, signIn, taskRequest, valueOf } from './cloudSteps'
import { useCloud } from './liveCloud'
import type { Fault } from './standIn/faults'
import type { StandInCloud } from './standIn/standInCloud'
import { useClient, useSignedInClient, type TestClient } from './useClient'

vi.setConfig({ testTimeout: 120_000 })

const ADMIN = 'brenvik-admin'

/** One row with that code, from a project of that name. */
function contentOf(code: string, name: string) {
  const project = orderProject([['羽绒服', code, '3']])
  const { templateFileText, datasetSnapshotText } = packTaskProject(project, {
    appVersion: '1.0.0',
    name,
  })
  return { templateFileText, datasetSnapshotText }
}

const publishOrder = (client: TestClient, code: string, name = '秋季订单') =>
  client.publish({
    ...taskRequest(orderProject([]), { name: code }),
    ...contentOf(code, name),
  })

/** The first code of each table that went out under this name. */
function sentAs(cloud: StandInCloud, wanted: string) {
  const { tasks, distributions, contents } = cloud.team
  const shared = distributions.flatMap(({ name, revisions }) =>
    revisions.map((revision) => ({ ...revision, name: revision.note ?? name })),
  )
  return [...tasks, ...shared]
    .filter(({ name }) => name === wanted)
    .map(({ datasetVersionId }) => {
      const text = contents.get(datasetVersionId) ?? ''
      return parseDatasetSnapshot(text).sheet.rows[0]?.cells[1]
    })
}

it('five who publish at once, ten times, send each order once, with its own table', async () => {
  const cloud = await useCloud()
  const colleagues = Array.from({ length: 5 }, () => useClient(cloud))
  for (const colleague of colleagues) await signIn(colleague, cloud, ADMIN)
  const known = cloud.team.tasks.length
  for (let round = 0; round < 10; round++) {
    const codes = colleagues.map((_, index) => `SKU-${round}-${index}`)
    const answers = colleagues.map((colleague, index) => publishOrder(colleague, codes[index]!))
    for (const answer of await Promise.all(answers)) valueOf(answer)
    expect(codes.map((code) => sentAs(cloud, code))).toEqual(codes.map((code) => [code]))
  }
  expect(cloud.team.tasks).toHaveLength(known + 50)
  // All of them are versions of one table, and tell whose they are.
  const notes = cloud.team.datasetVersions.slice(-50).map(({ note }) => note)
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
  datasets.push({ ...first!, id: MOCK_IDS.taskNew, name: '秋季订单' })
  const isListed = ({ id }: { id: string }) => id !== MOCK_IDS.taskNew
  cloud.disturb('listDatasets', {
    rewrite: ({ items }: { items: typeof datasets }) => ({ items: items.filter(isListed) }),
  })
  for (const code of ['甲', '乙'])
    expect(valueOf(await publishOrder(client, code)).task.datasetName).toBe('秋季订单 2')
})

/** What can become of any one request. */
const FAULTS: Fault[] = [
  { cut: 'before' },
  { cut: 'after' },
  { refuse: 'SERVICE_UNAVAILABLE' },
  { refuse: 'RATE_LIMITED' },
]

describe.each<{
  name: string
  publish: (client: TestClient, code: string) => Promise<CloudResult<unknown>>
}>([
  { name: 'a task', publish: (client, code) => publishOrder(client, code, code) },
  {
    name: 'a shared template',
    publish: (client, code) =>
      client.distributions.create({
        ...distributionRequest(orderProject([]), code),
        source: { kind: 'project', link: null, ...contentOf(code, code) },
      }),
  },
  {
    name: 'a version of a shared template',
    async publish({ distributions }, note) {
      const id = MOCK_IDS.distributionNew
      const { printConfig } = distributionRequest(orderProject([]))
      return distributions.publishRevision(id, {
        expectedRevision: valueOf(await distributions.get(id)).revision,
        source: { kind: 'project', link: null, ...contentOf(note, note) },
        printConfig,
        note,
      })
    },
  },
])('$name', ({ publish }) => {
  it('goes out once, whichever request fails, and is said to be out only when it is', async () => {
    const { cloud, client } = await useSignedInClient(ADMIN)
    cloud.requests.length = 0
    valueOf(await publish(client, '第一次'))
    const routes = new Set(cloud.requests.map(({ route }) => route))
    for (const route of routes) {
      for (const fault of FAULTS) {
        const code = `${route} ${Object.entries(fault)}`
        const disturbance = cloud.disturb(route, { ...fault, times: 1 })
        const answer = await publish(client, code).catch(() => fail('NETWORK_OFFLINE'))
        disturbance.end()
        expect(sentAs(cloud, code), code).toEqual(answer.ok ? [code] : [])
        if (!answer.ok) valueOf(await publish(client, code))
        expect(sentAs(cloud, code), code).toEqual([code])
      }
    }
  })
})

const { task } = taskRequest(sampleProject(), { name: '补单' })

const toFactoryA = { printPointId: MOCK_IDS.factoryA }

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
  expect(await publish(client)).toEqual(fail('SERVICE_UNAVAILABLE'))
  cloud.disturb('createTask', { cut: 'after', times: 1 })
  expect(valueOf(await publish(client)).task.id).toBe(cloud.team.tasks.at(-1)?.id)
})
