import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it, vi } from 'vitest'
import { orderProject } from '@/testing/orderProject'
import { scratchFolder } from '@/testing/scratchFolder'
import { chooseCloudMenu, role, roleGone, roleText } from '../harness/cloudScreens'
import { DEMO_ENV, signIn } from '../harness/demonstration'
import { pressOn } from '../harness/keyboard'
import { shownFile } from '../harness/mainWindow'
import { useProgram } from '../harness/useProgram'

vi.setConfig({ testTimeout: 180_000 })

/** As soon as the form is there: nobody could change it later. */
async function typeName(page: Page, field: string): Promise<void> {
  const input = await page.waitForSelector(role(field))
  await page.keyboard.type('秋装')
  expect(await input?.evaluate((element) => 'value' in element && element.value)).toBe('秋装')
}

async function createAndChange(page: Page): Promise<void> {
  await pressOn(page, 'cloud-distributions-create')
  await typeName(page, 'cloud-distribution-name')
  await pressOn(page, 'cloud-recipient-point', 'Space')
  await pressOn(page, 'cloud-distribution-next')
  await pressOn(page, 'cloud-distribution-submit')
  await pressOn(page, 'cloud-distribution-revise-open')
  await pressOn(page, 'cloud-distribution-next')
  await pressOn(page, 'cloud-distribution-submit')
  for (const panel of ['recipients', 'limits', 'rename', 'disable', 'enable']) {
    await pressOn(page, `cloud-distribution-${panel}-open`)
    await pressOn(page, 'cloud-distribution-panel-confirm')
    await roleText(page, 'cloud-distribution-notice')
  }
}

it.each([
  ['brenvik', 'bvkp', 'brenvik-admin'],
  ['norlune', 'nrlp', 'brenvik-admin'],
  ['brenvik', 'bvkp', 'brenvik-design'],
  ['norlune', 'nrlp', 'brenvik-design'],
] as const)("the office's dialogs work by keyboard (%s, %s, %s)", async (brand, ending, login) => {
  const path = join(scratchFolder(), `order.${ending}`)
  writeFileSync(path, JSON.stringify(orderProject([['羽绒服', 'SKU-1001', '3']])))
  const page = await useProgram({ brand, files: [path], env: DEMO_ENV }).mainPage()
  await shownFile(page, `order.${ending}`)
  await signIn(page, login)

  await chooseCloudMenu(page, 'cloudPublish')
  await typeName(page, 'cloud-publish-name')
  await pressOn(page, 'cloud-publish-source-project', 'ArrowRight')
  await pressOn(page, 'cloud-version-dataset-version')
  await page.waitForSelector('[role="listbox"]')
  await page.keyboard.press('Escape')
  await page.waitForSelector('[role="listbox"]', { hidden: true })
  await pressOn(page, 'cloud-publish-point', 'Space')
  await pressOn(page, 'cloud-publish-submit')
  expect(await roleText(page, 'cloud-publish-success')).toBe('已发布给 1 个打印点')
  await pressOn(page, 'cloud-publish-cancel')

  await chooseCloudMenu(page, 'cloudProgress')
  expect(await roleText(page, 'cloud-progress-overview')).toContain('已打张数')
  await page.keyboard.press('Escape')
  await roleGone(page, 'cloud-progress-dialog')

  await chooseCloudMenu(page, 'cloudDistributions')
  if (login === 'brenvik-admin') await createAndChange(page)
  else {
    await pressOn(page, 'cloud-distribution-row')
    await roleText(page, 'cloud-distribution-title')
    expect(await page.$(role('cloud-distribution-actions'))).toBeNull()
  }
  await pressOn(page, 'cloud-distribution-tab-overview', 'ArrowRight')
  expect(await roleText(page, 'cloud-distribution-history-row')).toMatch(/^第 \d 版 当前/)
  await page.keyboard.press('ArrowRight')
  expect(await roleText(page, 'cloud-distribution-usage-summary')).toBe('累计 0 张')
  await pressOn(page, 'cloud-distribution-back')
  await pressOn(page, 'cloud-distribution-row')
  await roleText(page, 'cloud-distribution-title')
  await page.keyboard.press('Escape')
  await roleGone(page, 'cloud-distributions-dialog')
})
