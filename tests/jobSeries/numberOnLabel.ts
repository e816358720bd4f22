import type { Page } from 'puppeteer-core'
import { clickRole } from '../harness/controlBar'
import { clickLabel, enterDesigner, openPanelTab } from '../harness/designer'
import { pressCtrl } from '../harness/mainWindow'

/** Where the designer puts the first variable. */
const NUMBER_ON_LABEL = [10, 8] as const

/** A running number and nothing else. */
export async function drawNumber(page: Page): Promise<void> {
  await clickRole(page, 'variable-launcher')
  await page.locator('[data-variable="serial"]').click()
}

/** Through the sentence beside the start button, where that is shown. */
export async function setNumbers(page: Page, change: (page: Page) => Promise<void>): Promise<void> {
  if (await page.$('[data-role="continue-numbers"]')) {
    await clickRole(page, 'continue-numbers')
  } else {
    await enterDesigner(page)
    await clickLabel(page, NUMBER_ON_LABEL)
    await openPanelTab(page, '数据源')
  }
  await page.waitForSelector('[data-role="serial-continues"]')
  await change(page)
  await pressCtrl(page, '1')
}
