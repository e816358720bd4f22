import { randomUUID } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { PROTOCOL_HEADER, PROTOCOL_VERSION } from '@contract/index'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { writeFileAtomically } from '@main/services/files/atomicWrite'
import { SystemHttp } from '@shell/http/systemHttp'
import { distributionRequest, sampleProject, signIn, syncFully, valueOf } from '../cloud/cloudSteps'
import { apiOf } from '../cloud/pageApi'
import { find } from '../cloud/standIn/routeHandlers'
import { StandInCloud } from '../cloud/standIn/standInCloud'
import { openFileName } from '../harness/mainWindow'
import { startProgram } from '../harness/startProgram'
import { atMost, median, type BenchResult } from './benchResult'

const ROWS = 20_000
const SAVE_ROUNDS = 9
const TASKS = 300
const SYNC_ROUNDS = 3

/** The guard's comparison with what the office published, on top of an ordinary save. */
export async function benchSharedSave(): Promise<BenchResult[]> {
  const cloud = await new StandInCloud().start()
  const { program, page, api } = await startLive(cloud)
  try {
    const project = sampleProject()
    project.sheet.rows = Array.from({ length: ROWS }, (_, index) => ({
      ...project.sheet.rows[index % 2]!,
      id: `row_${index}`,
    }))
    await signIn(api.cloud, cloud, 'brenvik-admin')
    const { id } = valueOf(
      await api.cloud.distributions.create(distributionRequest(project)),
    ).distribution
    // Standing at the print point, the administrator receives it and may still save local files.
    find(cloud.team.users, MOCK_IDS.admin).printPointId = MOCK_IDS.factoryA
    await syncFully(api.cloud)

    const rounds = await page.evaluate(
      timeSaves,
      id,
      join(program.dataFolder, 'local.bvkp'),
      SAVE_ROUNDS,
    )
    const [sharedMs, localMs] = [
      median(rounds.map(({ shared }) => shared)),
      median(rounds.map(({ local }) => local)),
    ].map(Math.round)
    const name = `saving a shared working copy of 20,000 rows (${sharedMs} ms) against a local project (${localMs} ms)`
    return [atMost(name, median(rounds.map(({ shared, local }) => shared / local)), '×', 2)]
  } finally {
    await program.stop()
    await cloud.stop()
  }
}

/** Runs in the page. Both halves of a round run next to each other, so that a busy computer slows both. */
async function timeSaves(distributionId: string, localPath: string, count: number) {
  const opened = await api.cloud.distributions.openShared(distributionId)
  if (!opened.ok) throw new Error(opened.code)
  const { workingCopyPath, workingCopyText } = opened.value
  const localText = JSON.stringify({ ...JSON.parse(workingCopyText), cloud: undefined })
  async function saveMs(path: string, text: string) {
    const start = performance.now()
    if (!(await api.file.write(path, text)).ok) throw new Error(`${path} was not saved`)
    return performance.now() - start
  }
  const rounds = []
  while (rounds.length < count)
    rounds.push({
      local: await saveMs(localPath, localText),
      shared: await saveMs(workingCopyPath, workingCopyText),
    })
  return rounds
}

export async function benchFirstSync(): Promise<BenchResult[]> {
  const rounds: { programMs: number; bareMs: number }[] = []
  while (rounds.length < SYNC_ROUNDS) rounds.push(await timeFirstSync())
  const [programMs, bareMs] = [
    median(rounds.map((round) => round.programMs)),
    median(rounds.map((round) => round.bareMs)),
  ].map(Math.round)
  const name = `the first sync of 300 tasks (${programMs} ms) against its bare requests and writes (${bareMs} ms)`
  return [atMost(name, median(rounds.map((round) => round.programMs / round.bareMs)), '×', 3)]
}

async function timeFirstSync() {
  const cloud = await new StandInCloud().start()
  const { team } = cloud
  team.tasks = Array.from({ length: TASKS }, () => ({
    ...find(team.tasks, MOCK_IDS.taskNew),
    id: randomUUID(),
  }))
  team.distributions = []
  const { program, api } = await startLive(cloud)
  try {
    const firstPage = cloud.disturb('syncChanges', { stall: 'before', times: 1 })
    valueOf(
      await api.cloud.login({
        loginName: 'brenvik-print',
        password: cloud.passwords.password ?? '',
        remember: false,
      }),
    )
    await firstPage.reached
    const start = performance.now()
    firstPage.end()
    await api.cloud.syncNow()
    const programMs = performance.now() - start
    if (cloud.requestsTo('fileDownload').length !== 2 * TASKS)
      throw new Error('The sync is not complete')
    return { programMs, bareMs: await timeBareSync(cloud, program.dataFolder) }
  } finally {
    await program.stop()
    await cloud.stop()
  }
}

/** The same requests through the same kind of browser, and the same files: nothing parsed or checked. */
async function timeBareSync(cloud: StandInCloud, dataFolder: string): Promise<number> {
  const requests = cloud.requests.filter(({ route }) => route !== 'login')
  const syncFile = readFileSync(
    join(dataFolder, 'cloud', MOCK_IDS.team, MOCK_IDS.printer, 'sync.json'),
  )
  const http = new SystemHttp(() => join(dataFolder, 'bare-http'))
  await (await http.fetch(cloud.url)).text()
  const start = performance.now()
  let folder = dataFolder
  for (const [index, { route, url, token }] of requests.entries()) {
    const headers = {
      authorization: `Bearer ${token}`,
      [PROTOCOL_HEADER]: String(PROTOCOL_VERSION),
    }
    const answer = await http.fetch(url.href, token ? { headers } : {})
    if (!answer.ok) throw new Error(`${route} was refused`)
    const bytes = Buffer.from(await answer.arrayBuffer())
    if (route === 'getTaskPackage')
      await mkdir((folder = join(dataFolder, 'bare', String(index))), { recursive: true })
    if (route !== 'syncChanges') await writeFileAtomically(join(folder, String(index)), bytes)
    if (route !== 'fileDownload') await writeFileAtomically(join(dataFolder, 'bare.json'), syncFile)
  }
  const bareMs = performance.now() - start
  await http.end()
  return bareMs
}

async function startLive(cloud: StandInCloud) {
  const program = startProgram({ env: { VELMORA_CLOUD_URL: cloud.url } })
  const page = await program.mainPage()
  await openFileName(page)
  return { program, page, api: apiOf(page) }
}
