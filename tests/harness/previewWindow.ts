import type { Page } from 'puppeteer-core'
import { vi } from 'vitest'
import { statusMessageTexts } from '@/config/statusMessageTexts'
import { clickRole } from './controlBar'
import { pressCtrl } from './mainWindow'
import type { RunningProgram } from './startProgram'

/** Presses Ctrl+P in the main window, and answers the preview once it has drawn a page. */
export async function openPreview(program: RunningProgram, main: Page): Promise<Page> {
  await pressCtrl(main, 'p')
  const preview = await program.previewPage()
  await preview.waitForSelector('[data-rendered="yes"]')
  return preview
}

/** Where the last job was stopped, a start asks. */
export async function printFromFirst(page: Page): Promise<void> {
  const button = await page.$('[data-role="print-confirm"]')
  await button?.click().catch(() => {})
}

/** Presses the start button, once more where the data had just changed, until a batch leaves. */
export async function startAtOnce(preview: Page, batchCount: () => number): Promise<void> {
  const before = batchCount()
  const press = () => clickRole(preview, 'preview-start-print')
  const overtaken = `[data-role="preview-print-block"] ::-p-text(${statusMessageTexts.overtaken})`
  await press()
  await vi.waitUntil(
    async () => {
      if (await preview.$(overtaken)) await press()
      await printFromFirst(preview)
      return batchCount() > before
    },
    { timeout: 60_000 },
  )
}

/** The button is there, but does nothing for as long as the last batch is on its way. */
export async function closeJob(preview: Page): Promise<void> {
  await clickRole(preview, 'preview-print-close')
  await vi.waitUntil(
    async () => {
      const button = await preview.$('[data-role="preview-print-close"]')
      await button?.click().catch(() => {})
      return !button
    },
    { timeout: 20_000 },
  )
}

/** Waits until the element reads so; a field is read by its value. */
export async function shownText(page: Page, role: string, text: string): Promise<void> {
  await page.waitForFunction(
    (selector, expected) => {
      const element = document.querySelector(selector)
      const shown = element instanceof HTMLInputElement ? element.value : element?.textContent
      return shown?.trim() === expected
    },
    { polling: 20 },
    `[data-role="${role}"]`,
    text,
  )
}

/** Who turns from one window to the other goes on there once it has the keyboard. */
export async function turnTo(page: Page): Promise<void> {
  await page.bringToFront()
  await page.waitForFunction('document.hasFocus()', { polling: 20 })
}

/** Settles when the window has gone. */
export function windowClosed(page: Page): Promise<void> {
  return new Promise((resolve) => page.once('close', () => resolve()))
}

/** As the close button of its title bar does. */
export async function pressCloseButton(page: Page): Promise<void> {
  const session = await page.createCDPSession()
  // Unanswered when the window goes.
  session.send('Page.close').catch(() => {})
}
