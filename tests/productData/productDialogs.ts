import type { Page } from 'puppeteer-core'
import { clickRole } from '../harness/controlBar'

export function shown(page: Page, text: string) {
  return page.waitForFunction((part) => document.body.innerText.includes(part), {}, text)
}

export async function openProductDialog(page: Page): Promise<void> {
  await clickRole(page, 'toolbar-product-data')
  await page.waitForSelector('[data-role="product-data-dialog"]')
}

export async function closeDialog(page: Page): Promise<void> {
  await page.keyboard.press('Escape')
  await page.waitForSelector('[role="dialog"]', { hidden: true })
}

/** In the open dialog. */
export async function loadStyle(page: Page, styleNo: string): Promise<void> {
  await clickRole(page, 'product-scope-named')
  await clickRole(page, 'product-style-text')
  await page.keyboard.type(styleNo)
  await shown(page, '匹配到 1 个款号，共 4 行。')
  await clickRole(page, 'product-load')
  await shown(page, '已载入 4 行产品资料。')
}
