import type { KeyInput, Page } from 'puppeteer-core'

const MAX_TAB_STOPS = 80

/** Tabs on to the control of this role, and presses the key there. */
export async function pressOn(page: Page, name: string, key: KeyInput = 'Enter'): Promise<void> {
  const control = `[data-role="${name}"]`
  await page.waitForSelector(`${control}:not(:disabled, [hidden] *)`)
  for (let stop = 0; stop < MAX_TAB_STOPS; stop++) {
    if (await page.$(`${control}:focus-within`)) return page.keyboard.press(key)
    await page.keyboard.press('Tab')
  }
  throw new Error(`Tab does not reach ${name}`)
}
