/*
 * Goes through the tour of a first start, then starts the program again on the same data folder
 * and expects the tour only when the about dialog asks for it. What links the two runs is
 * config.json.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { openFileName } from '../harness/mainWindow'
import { clickMenuEntry } from '../harness/menus'
import { useProgram } from '../harness/useProgram'

const TOUR = '[data-role="onboarding-dialog"]'
const NEXT = '[data-role="onboarding-next"]'

it('shows the tour on the first start, and later only on request', async () => {
  const dataFolder = scratchFolder()
  const settingsFile = join(dataFolder, 'config.json')
  // The string "true" is not the boolean, so the tour must still come. Finishing it has to write a
  // real true.
  writeFileSync(settingsFile, JSON.stringify({ hasLaunched: 'true' }))
  const first = useProgram({ dataFolder, isFirstStart: true })
  let page = await first.mainPage()
  await page.waitForSelector(`${TOUR} [data-role="onboarding-previous"]:disabled`)
  for (const title of ['模板怎么做', '表格怎么用', '打印机怎么设置']) {
    await page.locator(NEXT).click()
    await page.waitForSelector(`${TOUR} h2::-p-text(${title})`)
  }
  await page.locator(`${NEXT}::-p-text(开始使用)`).click()
  await page.waitForSelector(TOUR, { hidden: true })
  await expect.poll(() => JSON.parse(readFileSync(settingsFile, 'utf8')).hasLaunched).toBe(true)
  // The first program must be gone before a second one uses its folder.
  await first.stop()

  page = await useProgram({ dataFolder, isFirstStart: true }).mainPage()
  await openFileName(page)
  await clickMenuEntry(page, 'about')
  await page.waitForSelector('[data-role="about-version"]::-p-text(版本 1.)')
  // Looked for only once the about dialog is up, so the tour has had time to appear.
  expect(await page.$(TOUR)).toBeNull()
  await page.locator('[data-role="about-guide"]').click()
  await page.waitForSelector(`${TOUR} ::-p-text(第 1 页 / 共 4 页)`)
  expect(await page.$('[data-role="about-dialog"]')).toBeNull()
  await page.keyboard.press('Escape')
  await page.waitForSelector(TOUR, { hidden: true })
})
