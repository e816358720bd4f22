import type { Page } from 'puppeteer-core'
import { clickRole } from './controlBar'
import { clickMenuEntry } from './menus'

/** In the settings dialog; `more` changes other settings before they are saved. */
export async function choosePrinter(page: Page, name: string, more?: () => Promise<void>) {
  await clickMenuEntry(page, 'printerSettings')
  await page.locator(`[data-role="settings-printer"]::-p-text(${name})`).click()
  await more?.()
  await clickRole(page, 'settings-save')
  await page.waitForSelector('[data-role="settings-dialog"]', { hidden: true })
}
