import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import type { Project } from '@/core/document/records'
import { scratchFolder } from '@/testing/scratchFolder'
import { useSignedInProgram } from '../cloud/liveCloud'
import type { StandInCloud } from '../cloud/standIn/standInCloud'
import { chooseCloudMenu, role, roleGone } from '../harness/cloudScreens'
import { clickRole } from '../harness/controlBar'
import { shownFile } from '../harness/mainWindow'

/** The office's program, signed in, with this project open as a file. */
export async function useOffice(
  cloud: StandInCloud,
  project: Project,
  loginName = 'brenvik-admin',
) {
  const path = join(scratchFolder(), 'order.bvkp')
  writeFileSync(path, JSON.stringify(project))
  const office = await useSignedInProgram(cloud, loginName, { files: [path] })
  await shownFile(office.page, 'order.bvkp')
  return { ...office, path }
}

export function tickPoint(page: Page, pointId: string): Promise<void> {
  return page.locator(`input[data-point-id="${pointId}"]`).click()
}

export async function chooseOption(page: Page, select: string, text: string): Promise<void> {
  await clickRole(page, select)
  await pickOption(page, text)
}

/** In the list that is open. */
export async function pickOption(page: Page, text: string): Promise<void> {
  await page.locator(`[role="option"]::-p-text(${text})`).click()
  await page.waitForSelector('[role="listbox"]', { hidden: true })
}

/** What a closed list shows. */
export function chosenOption(page: Page, select: string): Promise<string> {
  return page
    .locator(`${role(select)} > button`)
    .map((shown) => shown.textContent)
    .wait()
}

export async function openDistribution(page: Page, name: string): Promise<void> {
  await chooseCloudMenu(page, 'cloudDistributions')
  await page.locator(`${role('cloud-distribution-row')} ::-p-text(${name})`).click()
  await page.waitForSelector(role('cloud-distribution-title'))
}

/** Opens a panel of the distribution shown, fills it in and waits until it is saved. */
export async function changeDistribution(
  page: Page,
  panel: 'recipients' | 'limits' | 'rename' | 'disable' | 'enable',
  fillIn?: () => Promise<unknown>,
): Promise<void> {
  await clickRole(page, `cloud-distribution-${panel}-open`)
  await fillIn?.()
  await clickRole(page, 'cloud-distribution-panel-confirm')
  await roleGone(page, 'cloud-distribution-panel')
}

/** The texts of all elements of this role, as they are now. */
export function roleTexts(page: Page, name: string): Promise<string[]> {
  return page.$$eval(role(name), (shown) =>
    shown.map((each) => (each as HTMLElement).innerText.replace(/\s+/g, ' ').trim()),
  )
}
