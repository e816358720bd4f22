import type { Page } from 'puppeteer-core'

const STRIP = '[data-role="direct-print-status"]'

/** Clicks as soon as the control is there and not grey. */
export function clickRole(page: Page, role: string): Promise<void> {
  return page.locator(`[data-role="${role}"]`).click()
}

/** Waits for this state of the status strip, and answers its message. */
export async function stripMessage(page: Page, state: string): Promise<string> {
  const message = await page.waitForSelector(
    `${STRIP}[data-state="${state}"] [data-role="direct-print-message"]`,
  )
  return (await message?.evaluate(({ textContent }) => textContent)) ?? ''
}
