/*
 * Measures how long a check for pending changes keeps the page from doing anything else, on a
 * distributed template of 20,000 rows by 20 columns. One account creates the distribution and
 * another opens it in the same program, and the benchmark edits nothing afterwards. Eleven checks
 * give a median; after a reload the next check is measured by itself. What counts is not the
 * duration of a check but its longest uninterrupted piece.
 */
import { setTimeout as delay } from 'node:timers/promises'
import { appConfig } from '@/config/appConfig'
import { orderProject } from '@/testing/orderProject'
import { indexToColumnKey } from '@/core/document/columnKeys'
import { distributionRequest, signIn, valueOf } from '../cloud/cloudSteps'
import { apiOf } from '../cloud/pageApi'
import { StandInCloud } from '../cloud/standIn/standInCloud'
import { openFileName, storeOf } from '../harness/mainWindow'
import { startProgram } from '../harness/startProgram'
import type { Page } from 'puppeteer-core'
import { atMost, median, type BenchResult } from './benchResult'

const ROWS = 20_000
const COLUMNS = 20
const ROUNDS = 11
const LIMIT_MS = 50

interface ProjectStore {
  openCloudDistribution: (id: string) => Promise<{ ok: boolean }>
  sharedHasPendingChanges: () => Promise<boolean>
}

/** Whether a shared template holds work. One without any is compared to its last cell. */
export async function benchSharedCheck(): Promise<BenchResult[]> {
  const cloud = await new StandInCloud().start()
  const program = startProgram({ env: { VELMORA_CLOUD_URL: cloud.url } })
  try {
    const page = await program.mainPage()
    await openFileName(page)
    const client = apiOf(page).cloud
    await signIn(client, cloud, 'brenvik-admin')
    const created = await client.distributions.create(distributionRequest(largeProject()))
    valueOf(await client.logout())
    await signIn(client, cloud, 'brenvik-print')
    const project = await storeOf<ProjectStore>(page, 'project')
    const { id } = valueOf(created).distribution
    const opened = await project.evaluate(
      (store, wanted) => store.openCloudDistribution(wanted),
      id,
    )
    if (!opened.ok) throw new Error('The shared template did not open')

    const checks: number[] = []
    for (let round = 0; round < ROUNDS; round++) checks.push(await longestHoldMs(page))
    // The wait for the navigation is set up before the reload, so its event cannot be missed.
    await Promise.all([page.waitForNavigation(), page.evaluate(() => location.reload())])
    await openFileName(page)
    // Every load sends the preview its snapshot, which has a measurement and a limit of its own.
    await delay(5 * appConfig.previewSyncDelayMs)
    const first = await longestHoldMs(page)
    return [
      atMost('a check for work in 20,000 rows by 20 columns', median(checks), 'ms', LIMIT_MS),
      atMost('the first after a start, which fetches the sheet as sent', first, 'ms', LIMIT_MS),
    ]
  } finally {
    await program.stop()
    await cloud.stop()
  }
}

/** The longest time for which the page takes no message while one check runs. */
async function longestHoldMs(page: Page): Promise<number> {
  // Fetched on every call, as a handle from before the reload is no longer valid after it.
  const project = await storeOf<ProjectStore>(page, 'project')
  return project.evaluate(async (store) => {
    // Starts when the page is idle, so that earlier work is not counted.
    await new Promise((resolve) => requestIdleCallback(resolve))
    // A missing answer means that the check still runs; false is an answer too, and the expected
    // one.
    const check: { answer?: boolean } = {}
    let longest = 0
    let last = performance.now()
    // Not awaited, for the loop has to run alongside. The clock was read just before, so the part
    // of the check that runs at once counts as well.
    void store.sharedHasPendingChanges().then((answer) => (check.answer = answer))
    do {
      await new Promise((resolve) => setTimeout(resolve))
      longest = Math.max(longest, performance.now() - last)
      last = performance.now()
    } while (check.answer === undefined)
    // Nothing was changed, so the answer has to be false; a true one would mean that the
    // comparison did not get to the last cell.
    if (check.answer) throw new Error('The check ended early')
    return longest
  })
}

function largeProject() {
  const rows = Array.from({ length: ROWS }, (_, row) =>
    Array.from({ length: COLUMNS }, (__, column) => `${column === 0 ? '款号' : column}${row}`),
  )
  const project = orderProject(rows)
  // Adds columns to those that orderProject made until there are 20, so that no cell of a row is
  // without a column.
  for (let index = project.sheet.columns.length; index < COLUMNS; index++) {
    const key = indexToColumnKey(index)
    project.sheet.columns.push({ key, name: `列${key}`, width: 65, isBlank: false })
  }
  return project
}
