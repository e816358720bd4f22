import { randomUUID } from 'node:crypto'
import type { Page } from 'puppeteer-core'
import type { PermissionCode, UserSummary } from '@contract/index'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { find } from '../cloud/standIn/routeHandlers'
import { addPermissions } from '../cloud/standIn/teamRoutes'
import type { Team } from '../cloud/standIn/teams'
import { role } from '../harness/cloudScreens'

const memberRow = (loginName: string) => `[data-login-name="${loginName}"]`
export const presetCard = (id: string) => `[data-preset-id="${id}"]`

/** Waits until the list is loaded and the control free. */
export function clickInRow(page: Page, loginName: string, control: string): Promise<void> {
  return page.locator(`${memberRow(loginName)} ${role(control)}`).click()
}

export function choosePermission(
  page: Page,
  code: PermissionCode,
  choice: 'inherit' | 'allow' | 'deny',
): Promise<void> {
  return page.locator(`[data-code="${code}"] [data-choice="${choice}"] input`).click()
}

export async function rowShows(page: Page, loginName: string, part: string): Promise<void> {
  await page.waitForSelector(`${memberRow(loginName)} ::-p-text(${part})`, { visible: true })
}

export function addMember(team: Team, changes: Partial<UserSummary>): UserSummary {
  const user = { ...find(team.users, MOCK_IDS.printer), id: randomUUID(), ...changes }
  team.users.push(user)
  addPermissions(team, user)
  return user
}

/** To 200 members and 100 print points, all with the longest names. */
export function growTeam(team: Team): void {
  const { printPoints, users } = team
  while (printPoints.length < 100) {
    const name = `${printPoints.length} 云杉制衣厂`.padEnd(40, '华东分厂')
    printPoints.push({ ...find(printPoints, MOCK_IDS.factoryA), id: randomUUID(), name })
  }
  while (users.length < 200) {
    const point = printPoints[users.length % printPoints.length]
    addMember(team, {
      loginName: `brenvik-${users.length}_`.padEnd(28, 'w'),
      displayName: `${users.length} 欧阳`.padEnd(30, '师傅'),
      printPointId: point?.id,
      printPointName: point?.name,
    })
  }
}
