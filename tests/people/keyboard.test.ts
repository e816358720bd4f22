import { expect, it, vi } from 'vitest'
import { chooseCloudMenu, role, roleGone, roleShows, roleText } from '../harness/cloudScreens'
import { clickRole } from '../harness/controlBar'
import { DEMO_ENV, signIn } from '../harness/demonstration'
import { pressOn } from '../harness/keyboard'
import { openFileName } from '../harness/mainWindow'
import { useProgram } from '../harness/useProgram'
import { rowShows } from './peopleScreens'

vi.setConfig({ testTimeout: 180_000 })

const BRANDS = ['brenvik', 'norlune'] as const

async function useDemonstration(brand: (typeof BRANDS)[number], loginName: string) {
  const page = await useProgram({ brand, env: DEMO_ENV }).mainPage()
  await openFileName(page)
  await signIn(page, loginName)
  return page
}

it.each(BRANDS)("an administrator's dialogs work by keyboard (%s)", async (brand) => {
  const page = await useDemonstration(brand, 'brenvik-admin')
  const { keyboard } = page
  const listIsOpen = () => page.waitForSelector('[role="listbox"]')
  const focusReturnsTo = (name: string) => page.waitForSelector(`${role(name)}:focus-within`)

  await chooseCloudMenu(page, 'cloudTeam')
  await pressOn(page, 'member-search', 'd')
  await keyboard.type('ESIGN ')
  await pressOn(page, 'member-role')
  await listIsOpen()
  await keyboard.press('Escape')
  await page.waitForSelector('[role="listbox"]', { hidden: true })
  await keyboard.press('Enter')
  await listIsOpen()
  await keyboard.press('Tab')
  await focusReturnsTo('member-detail')
  await pressOn(page, 'member-role')
  await listIsOpen()
  await keyboard.press('ArrowDown')
  await keyboard.press('Enter')
  await roleShows(page, 'account-action-confirm', '将改为打印员，所属打印点为「')
  await keyboard.press('Escape')
  await roleGone(page, 'account-action-confirm')
  await focusReturnsTo('member-role')
  expect(await page.$eval('.x-select > button:focus', (shown) => shown.textContent)).toBe('设计员')

  await pressOn(page, 'member-status')
  await pressOn(page, 'account-action-confirm-confirm')
  await page.waitForSelector(`${role('member-status')}::-p-text(启用)`)
  await focusReturnsTo('member-status')
  await pressOn(page, 'member-devices')
  await roleShows(page, 'member-device-list', '本机')
  await pressOn(page, 'member-select', 'Space')
  await pressOn(page, 'member-batch-preset')
  await keyboard.press('ArrowDown')
  await keyboard.press('Enter')
  await pressOn(page, 'member-batch-preview')
  await pressOn(page, 'member-batch-apply')
  await roleGone(page, 'member-batch')
  await pressOn(page, 'member-detail')
  await pressOn(page, 'permission-row', 'ArrowRight')
  await roleShows(page, 'permission-row', '最终允许 · 个人允许')
  await pressOn(page, 'permission-save')
  await page.waitForSelector('::-p-text(的权限已保存)')
  await pressOn(page, 'permission-back')
  await rowShows(page, 'brenvik-design', '3 项')

  await pressOn(page, 'cloud-team-tab-accounts', 'ArrowRight')
  await pressOn(page, 'cloud-point-row', 'Space')
  await page.waitForSelector(`${role('cloud-point-row')} input:enabled:focus:not(:checked)`)
  await pressOn(page, 'cloud-point-name')
  await roleShows(page, 'cloud-point-error', '请填写打印点名称。')
  await keyboard.type('白桦\n')
  await roleShows(page, 'cloud-print-points', '白桦 0 个')
  await keyboard.press('Escape')
  await roleGone(page, 'cloud-team-dialog')

  await chooseCloudMenu(page, 'cloudPermissions')
  await pressOn(page, 'member-create')
  await focusReturnsTo('member-create-login')
  await keyboard.type('lin')
  await keyboard.press('Tab')
  await keyboard.type('小林\n')
  await pressOn(page, 'cloud-temp-copy')
  await roleShows(page, 'cloud-temp-copy', '已复制')
  await pressOn(page, 'permission-tab-employees', 'ArrowRight')
  await pressOn(page, 'preset-edit')
  await pressOn(page, 'preset-submit')
  await roleText(page, 'preset-impact')
  await pressOn(page, 'preset-submit')
  await roleGone(page, 'preset-editor')
  await pressOn(page, 'preset-delete')
  await focusReturnsTo('preset-delete-cancel')
  await keyboard.press('Escape')
  await roleGone(page, 'preset-delete-bar')
  await pressOn(page, 'preset-delete')
  await pressOn(page, 'preset-delete-confirm')
  await roleGone(page, 'preset-delete')
  await keyboard.press('Escape')
  await roleGone(page, 'cloud-permissions-dialog')
})

it.each(BRANDS)('a designer is offered neither dialog (%s)', async (brand) => {
  const page = await useDemonstration(brand, 'brenvik-design')
  await clickRole(page, 'cloud-account-button')
  expect(await roleText(page, 'cloud-account-menu')).not.toMatch(/团队管理|人员与权限/)
})
