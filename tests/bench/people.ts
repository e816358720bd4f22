/*
 * Measures how quickly two lists of a team are drawn and how quickly the member search reacts, in
 * a running program that is signed in to a StandInCloud. Each round switches to the points, back
 * to the members and then searches among them, so every click leads to a tab that is not showing.
 * The medians of seven rounds are held against limits in milliseconds.
 */
import type { Page } from 'puppeteer-core'
import { signIn } from '../cloud/cloudSteps'
import { apiOf } from '../cloud/pageApi'
import { StandInCloud } from '../cloud/standIn/standInCloud'
import { chooseCloudMenu, role } from '../harness/cloudScreens'
import { clickRole } from '../harness/controlBar'
import { openFileName } from '../harness/mainWindow'
import { startProgram } from '../harness/startProgram'
import { growTeam } from '../people/peopleScreens'
import { atMost, median, type BenchResult } from './benchResult'

const ROUNDS = 7

/** The team's two lists, on the live client. */
export async function benchPeople(): Promise<BenchResult[]> {
  const cloud = await new StandInCloud().start()
  growTeam(cloud.team)
  // With these fields the list needs no further request: the held answer is its last.
  for (const user of cloud.team.users) {
    // The version is left out of the copy, so the user gets only the other fields of the preset.
    const { version: _, ...preset } = cloud.team.userPermissions.get(user.id)!.preset
    Object.assign(user, { preset, overrideCount: 0 })
  }
  const program = startProgram({ env: { VELMORA_CLOUD_URL: cloud.url } })
  try {
    const page = await program.mainPage()
    await openFileName(page)
    await signIn(apiOf(page).cloud, cloud, 'brenvik-admin')
    await chooseCloudMenu(page, 'cloudTeam')
    await page.waitForSelector(role('member-row'))

    const [members, points, keys]: [number[], number[], number[]] = [[], [], []]
    while (keys.length < ROUNDS) {
      points.push(await msToDraw(cloud, page, 'cloud-team-tab-points', 'cloud-point-row'))
      members.push(await msToDraw(cloud, page, 'cloud-team-tab-accounts', 'member-row'))
      // The dearest key is the one that brings all rows back.
      await msToSearch(page, '199', 1)
      keys.push(await msToSearch(page, '', 200))
    }
    return [
      atMost('200 members, from the last answer to the drawn list', median(members), 'ms', 300),
      atMost('100 print points, from the answer to the drawn list', median(points), 'ms', 300),
      atMost('a key in the search among 200 members', median(keys), 'ms', 100),
    ]
  } finally {
    await program.stop()
    await cloud.stop()
  }
}

/** From the moment the service lets the print points go, which both tabs wait for. */
async function msToDraw(cloud: StandInCloud, page: Page, tab: string, row: string) {
  const held = cloud.disturb('listPrintPoints', { stall: 'after' })
  await clickRole(page, tab)
  await held.reached
  // Not awaited yet: the page has to be watching already when the answer is let go.
  const drawnAt = page.evaluate(async (selector) => {
    // A tab that was shown before keeps its rows.
    while (!document.querySelector(selector)?.checkVisibility())
      await new Promise(requestAnimationFrame)
    // Waits for a timer as well, so that the rest of the frame in which the row was found is
    // counted too.
    await new Promise((resolve) => setTimeout(resolve))
    return Date.now()
  }, role(row))
  // Date.now on both sides, for performance.now counts from a different origin in the page and in
  // Node.
  const answeredAt = Date.now()
  held.end()
  return (await drawnAt) - answeredAt
}

function msToSearch(page: Page, query: string, count: number): Promise<number> {
  return page.$eval(
    `input${role('member-search')}`,
    async (field, text, rows, wanted) => {
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
      const startedAt = performance.now()
      // Setting the value from a script fires no event, so the input event is sent by hand.
      Object.assign(field, { value: text }).dispatchEvent(new Event('input'))
      // At least one frame passes before the rows are counted, even if their number was right
      // beforehand.
      do await new Promise(requestAnimationFrame)
      while (document.querySelectorAll(rows).length !== wanted)
      await new Promise((resolve) => setTimeout(resolve))
      return performance.now() - startedAt
    },
    query,
    `:not([hidden]) > ${role('member-row')}`,
    count,
  )
}
