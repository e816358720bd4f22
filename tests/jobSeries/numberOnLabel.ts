import type { Page } from 'puppeteer-core'
import { clickRole } from '../harness/controlBar'
import { clickLabel, openPanelTab } from '../harness/designer'

/** Where the designer puts the first variable. */
const NUMBER_ON_LABEL = [10, 8] as const

/** A running number and nothing else. */
export async function drawNumber(page: Page): Promise<void> {
  await clickRole(page, 'variable-launcher')
  await page.locator('[data-variable="serial"]').click()
}

/** In the designer, with the switch that lets it count on. */
export async function openNumber(page: Page): Promise<void> {
  await clickLabel(page, NUMBER_ON_LABEL)
  await openPanelTab(page, '数据源')
  await page.waitForSelector('[data-role="serial-continues"]')
}
