import type { Page } from 'puppeteer-core'
import type { CloudMenuAction } from '@/stores/cloud/cloudMenu'
import { clickRole } from './controlBar'
import { DEMO_PASSWORD } from './demonstration'
import { pressCtrl } from './mainWindow'

export const role = (name: string) => `[data-role="${name}"]`

/**
 * From the status bar's button until the login dialog has gone. A printer then stands in the task
 * list. The stand-in's members have the demonstration's password too.
 */
export async function signInOnScreen(page: Page, loginName: string, password = DEMO_PASSWORD) {
  await clickRole(page, 'cloud-login-button')
  await submitLogin(page, loginName, password)
  await roleGone(page, 'cloud-login-dialog')
}

/** In the login dialog that is open or about to be. */
export async function submitLogin(page: Page, loginName: string, password = DEMO_PASSWORD) {
  await typeInRole(page, 'cloud-login-name', loginName)
  await typeInRole(page, 'cloud-login-password', password)
  await page.keyboard.press('Enter')
}

export async function chooseCloudMenu(page: Page, action: CloudMenuAction): Promise<void> {
  const menu = role('cloud-account-menu')
  // The button moves aside for the count of records that wait after a print, and back.
  do await clickRole(page, 'cloud-account-button')
  while (!(await page.$(menu)))
  const entry = `${menu} [data-action="${action}"]`
  await page.locator(`${entry}:not([aria-disabled="true"])`).click()
}

/** In the task list that is open; ends when the task is open and the list has gone. */
export async function openTaskRow(page: Page, name: string): Promise<void> {
  await page.locator(`${role('cloud-task-row')} ::-p-text(${name})`).click()
  await roleGone(page, 'cloud-task-dialog')
}

/** From the control bar's entry. */
export async function openSharedTemplate(page: Page, name: string): Promise<void> {
  await clickRole(page, 'cloud-shared-entry')
  await page.locator(`${role('cloud-shared-row')} ::-p-text(${name})`).click()
  await roleGone(page, 'cloud-shared-dialog')
}

/** Replaces what the field holds. */
export async function typeInRole(page: Page, name: string, text: string): Promise<void> {
  await clickRole(page, name)
  await pressCtrl(page, 'a')
  await page.keyboard.type(text)
}

/** Waits for the element, and answers its text with single blanks. */
export async function roleText(page: Page, name: string): Promise<string> {
  const text = await page.waitForFunction(
    (selector) => document.querySelector<HTMLElement>(selector)?.innerText,
    {},
    role(name),
  )
  return String(await text.jsonValue())
    .replace(/\s+/g, ' ')
    .trim()
}

/** Waits until the element's text, with single blanks, holds this part. */
export async function roleShows(page: Page, name: string, part: string): Promise<void> {
  await page.waitForFunction(
    (selector, wanted) =>
      document
        .querySelector<HTMLElement>(selector)
        ?.innerText.replace(/\s+/g, ' ')
        .includes(wanted),
    {},
    role(name),
    part,
  )
}

export async function roleGone(page: Page, name: string): Promise<void> {
  await page.waitForSelector(role(name), { hidden: true })
}
