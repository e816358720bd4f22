import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { chromium } from 'playwright'
import { findBrowser } from '@shell/findBrowser.mjs'

const PER_SCREENSHOT = 16
const SCALE = (8 * 25.4) / 96
const SIZE = { width: 152, height: 1819 }

/** What the browser itself takes to photograph the labels of a print document. */
export async function openBareBrowser(html: string) {
  const folder = mkdtempSync(join(tmpdir(), 'bare-'))
  const file = join(folder, 'labels.html')
  writeFileSync(file, html)
  const args = [`--force-device-scale-factor=${SCALE}`, '--force-color-profile=srgb']
  const browser = await chromium.launch({ executablePath: findBrowser(), args })
  const page = await browser.newPage({ viewport: null })
  const devtools = await page.context().newCDPSession(page)
  const metrics = { ...SIZE, deviceScaleFactor: 0, mobile: false }
  await devtools.send('Emulation.setDeviceMetricsOverride', metrics)
  await page.goto(pathToFileURL(file).href)
  const labels = await page.locator('.page').count()

  return {
    async takeScreenshots() {
      for (let start = 0; start < labels; start += PER_SCREENSHOT) {
        await page.evaluate(
          ([first = 0, end = 0]) => {
            for (const [index, label] of document.querySelectorAll<HTMLElement>('.page').entries())
              label.style.display = index >= first && index < end ? 'block' : 'none'
          },
          [start, start + PER_SCREENSHOT],
        )
        await devtools.send('Page.captureScreenshot', { optimizeForSpeed: true })
      }
    },
    async close() {
      await browser.close()
      rmSync(folder, { recursive: true })
    },
  }
}
