import { randomUUID } from 'node:crypto'
import type { Page } from 'puppeteer-core'
import { DEMO_PASSWORD } from '../harness/demonstration'
import { signIn } from '../cloud/cloudSteps'
import { apiOf } from '../cloud/pageApi'
import { StandInCloud } from '../cloud/standIn/standInCloud'
import { chooseCloudMenu, role, roleGone } from '../harness/cloudScreens'
import { openFileName } from '../harness/mainWindow'
import { startProgram } from '../harness/startProgram'
import { atMost, median, type BenchResult } from './benchResult'

const COUNT = 500
const NAME_LENGTH = 80
const ROUNDS = 7
const LISTS = { task: 'tasks', shared: 'shared templates' }
type List = keyof typeof LISTS

/** A print operator's two lists, on the live client. */
export async function benchCloudLists(): Promise<BenchResult[]> {
  const cloud = await new StandInCloud().start()
  cloud.team.tasks = manyOf(cloud.team.tasks)
  cloud.team.distributions = manyOf(cloud.team.distributions)
  // The lists do not wait for the packages, and a thousand downloads would only be noise.
  cloud.disturb('getTaskPackage', { stall: 'before' })
  const program = startProgram({ env: { VELMORA_CLOUD_URL: cloud.url } })
  try {
    const page = await program.mainPage()
    await openFileName(page)
    const login = { loginName: 'brenvik-print', password: DEMO_PASSWORD, remember: false }
    await apiOf(page).cloud.login(login)
    await page.waitForFunction(
      async (count) => {
        const shared = await api.cloud.distributions.listShared()
        return shared.ok && shared.value.length === count
      },
      { polling: 500 },
      COUNT,
    )
    return [...(await measure(page, 'task')), ...(await measure(page, 'shared'))]
  } finally {
    await program.stop()
    await cloud.stop()
  }
}

/** The office's list, which is gathered page by page. */
export async function benchDistributions(): Promise<BenchResult[]> {
  const cloud = await new StandInCloud().start()
  const program = startProgram({ env: { VELMORA_CLOUD_URL: cloud.url } })
  let lastAnswerAt = NaN
  cloud.disturb('listDistributions', {
    rewrite(answer) {
      lastAnswerAt = Date.now()
      return answer
    },
  })
  try {
    const page = await program.mainPage()
    await openFileName(page)
    await signIn(apiOf(page).cloud, cloud, 'brenvik-admin')
    cloud.team.distributions = manyOf(cloud.team.distributions)
    const [drawings, keys]: [number[], number[]] = [[], []]
    const [search, row] = ['cloud-distributions-search', 'cloud-distribution-row']
    while (keys.length < ROUNDS) {
      const drawnAt = page.evaluate(async (selector) => {
        while (!document.querySelector(selector)) await new Promise(requestAnimationFrame)
        await new Promise((resolve) => setTimeout(resolve))
        return Date.now()
      }, role(row))
      await chooseCloudMenu(page, 'cloudDistributions')
      drawings.push((await drawnAt) - lastAnswerAt)
      await msUntilRows(page, search, row, '499', 1)
      keys.push(await msUntilRows(page, search, row, '', COUNT))
      await page.keyboard.press('Escape')
      await roleGone(page, 'cloud-distributions-dialog')
    }
    const name = `${COUNT} distributions`
    return [
      atMost(`${name}, from the last page's answer to the drawn list`, median(drawings), 'ms', 300),
      atMost(`a key in the search among ${name}`, median(keys), 'ms', 100),
    ]
  } finally {
    await program.stop()
    await cloud.stop()
  }
}

function manyOf<Item extends { id: string; name: string }>([sample]: Item[]): Item[] {
  if (!sample) return []
  return Array.from({ length: COUNT }, (_, index) => ({
    ...sample,
    id: randomUUID(),
    name: `${index} 秋冬羽绒服吊牌`.padEnd(NAME_LENGTH, '加急补单'),
  }))
}

async function measure(page: Page, list: List): Promise<BenchResult[]> {
  const openings: number[] = []
  const keys: number[] = []
  const [entry, search, row] = [`cloud-${list}-entry`, `cloud-${list}-search`, `cloud-${list}-row`]
  for (let round = 0; round < ROUNDS; round++) {
    openings.push(await msUntilRows(page, entry, row, null, COUNT))
    // The dearest key is the one that brings all rows back.
    await msUntilRows(page, search, row, '499', 1)
    keys.push(await msUntilRows(page, search, row, '', COUNT))
    await page.keyboard.press('Escape')
    await roleGone(page, `cloud-${list}-dialog`)
  }
  const name = `${COUNT} ${LISTS[list]}`
  const first = Math.round(openings[0] ?? NaN)
  return [
    atMost(`opening the list of ${name} (the first time ${first} ms)`, median(openings), 'ms', 300),
    atMost(`a key in the search among ${name}`, median(keys), 'ms', 100),
  ]
}

/** From a click on the entry, or from an edit of the search, until a list of so many rows is painted. */
function msUntilRows(
  page: Page,
  controlRole: string,
  rowRole: string,
  query: string | null,
  count: number,
): Promise<number> {
  return page.$eval(
    role(controlRole),
    async (control, text, row, wanted) => {
      await new Promise(requestAnimationFrame)
      const startedAt = performance.now()
      if (control instanceof HTMLInputElement) {
        control.value = text ?? ''
        control.dispatchEvent(new Event('input'))
      } else control.dispatchEvent(new MouseEvent('click'))
      // Only the rows in view are drawn: the list's height tells how many it has.
      const rowCount = () => {
        const shown = document.querySelectorAll(row)
        const { clientHeight = 0, parentElement } = shown[0] ?? {}
        const scrolled = Math.floor((parentElement?.scrollHeight ?? 0) / (clientHeight + 1))
        return shown.length > 1 ? scrolled : shown.length
      }
      do await new Promise(requestAnimationFrame)
      while (rowCount() !== wanted)
      await new Promise((resolve) => setTimeout(resolve))
      return performance.now() - startedAt
    },
    query,
    role(rowRole),
    count,
  )
}
