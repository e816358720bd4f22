import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it } from 'vitest'
import { scene } from '@/config/scene'
import { scratchFolder } from '@/testing/scratchFolder'
import {
  openTaskRow,
  role,
  roleGone,
  roleShows,
  signInOnScreen,
  submitLogin,
  typeInRole,
} from '@tests/harness/cloudScreens'
import { clickRole } from '@tests/harness/controlBar'
import { elementsInPage, enterDesigner } from '@tests/harness/designer'
import { firstCell, openFileName, pressCtrl, shownFile } from '@tests/harness/mainWindow'
import { readProject } from '@tests/harness/projectFiles'
import { typeInCell } from '@tests/harness/sheet'
import { sampleProject } from '../cloudSteps'
import { useCloud, useLiveProgram } from '../liveCloud'
import type { StandInCloud } from '../standIn/standInCloud'

const FILE_NAME = '吊牌.bvkp'

function writeOwnProject(more: object = {}): string {
  const path = join(scratchFolder(), FILE_NAME)
  writeFileSync(path, JSON.stringify({ ...sampleProject(), ...more }))
  return path
}

async function openOwnProject(cloud: StandInCloud, more?: object) {
  const path = writeOwnProject(more)
  const live = await useLiveProgram(cloud, { files: [path] })
  await shownFile(live.page, FILE_NAME)
  return { ...live, path }
}

async function leaveUnsavedWork(page: Page): Promise<void> {
  await typeInCell(page, 'A', 2, 'unsaved')
  await shownFile(page, `${FILE_NAME} *`)
}

it('whoever never signs in loads no dialog of the cloud and sends it nothing', async () => {
  const cloud = await useCloud()
  const { page } = await openOwnProject(cloud)
  await leaveUnsavedWork(page)
  await pressCtrl(page, 's')
  await shownFile(page, FILE_NAME)
  const scripts = () => page.$$eval('script[src]', (all) => all.map(({ src }) => src).join())
  expect(await scripts()).not.toMatch(/Dialog|Identity|Logout/)
  expect(cloud.requests).toEqual([])

  await clickRole(page, 'cloud-login-button')
  await page.waitForSelector(role('cloud-login-dialog'))
  expect(await scripts()).toContain('LoginDialog')
})

it('unsaved work is settled before printer mode begins, also after a first password', async () => {
  const cloud = await useCloud()
  cloud.logins.account('brenvik-print').mustChangePassword = true
  const { program, page, api, path } = await openOwnProject(cloud)
  await leaveUnsavedWork(page)
  await signInOnScreen(page, 'brenvik-print')
  await typeInRole(page, 'cloud-password-new', 'Fresh2026pass')
  await typeInRole(page, 'cloud-password-confirm', 'Fresh2026pass')
  await page.keyboard.press('Enter')
  ;(await program.dialogs.next()).click('取消')
  await roleShows(page, 'cloud-password-error', scene.cloud.accountLogin.addedButNotSwitched)
  expect((await api.cloud.getState()).printerPolicy.isPrinterMode).toBe(false)
  await page.keyboard.press('Escape')

  await clickRole(page, 'cloud-identity-switcher')
  await clickRole(page, 'cloud-identity-account')
  ;(await program.dialogs.next()).click('保存')
  await page.waitForSelector(role('printer-mode-hint'))
  expect(readProject(path).sheet.rows[0]?.cells[0]).toBe('unsaved')
})

it('a printer who saves on signing in goes on to the tasks', async () => {
  const { program, page, path } = await openOwnProject(await useCloud())
  await leaveUnsavedWork(page)
  await clickRole(page, 'cloud-login-button')
  await submitLogin(page, 'brenvik-print')
  ;(await program.dialogs.next()).click('保存')
  await openTaskRow(page, '待打印任务')
  expect(readProject(path).sheet.rows[0]?.cells[0]).toBe('unsaved')
})

it('a designer keeps unsaved work through a login and a revocation, and copies by key', async () => {
  const cloud = await useCloud()
  const link = { teamId: cloud.team.info.id, templateLinks: {}, datasetId: null, taskId: null }
  const { program, page, api } = await openOwnProject(cloud, {
    cloud: { kind: 'publisher', ...link },
  })
  await leaveUnsavedWork(page)
  await signInOnScreen(page, 'brenvik-design')
  await roleShows(page, 'cloud-account-button', '设计员')
  expect(await openFileName(page)).toBe(`${FILE_NAME} *`)

  await enterDesigner(page)
  const { length: count } = await elementsInPage(page)
  await page.click(role('canvas-paper'), { offset: { x: 1, y: 1 } })
  for (const key of ['a', 'c', 'v'] as const) await pressCtrl(page, key)
  await expect.poll(async () => (await elementsInPage(page)).length).toBe(2 * count)
  await pressCtrl(page, 'x')
  await expect.poll(async () => (await elementsInPage(page)).length).toBe(count)

  cloud.revokeLogin('brenvik-design', 'ACCOUNT_DISABLED')
  await api.cloud.syncNow()
  ;(await program.dialogs.next()).click('取消')
  await roleShows(page, 'cloud-identity-notice', scene.cloud.identity.revokedKept)
  expect(await firstCell(page)).toBe('unsaved')
})

it('an unbound computer drops its task, says so once, and loses no file opened meanwhile', async () => {
  const cloud = await useCloud()
  const { program, page } = await useLiveProgram(cloud)
  await signInOnScreen(page, 'brenvik-print')
  await openTaskRow(page, '待打印任务')
  await typeInCell(page, 'B', 2, '9')

  // The new page is held before its first script, so that the file arrives in mid-reload.
  const session = await page.createCDPSession()
  await session.send('Debugger.enable')
  await session.send('Page.enable')
  const hold = await session.send('Page.addScriptToEvaluateOnNewDocument', { source: 'debugger' })
  const isHeld = new Promise((resolve) => session.once('Debugger.paused', resolve))
  cloud.revokeLogin('brenvik-print', 'DEVICE_UNBOUND')
  await clickRole(page, 'cloud-sync-now')
  await isHeld
  program.tell({ kind: 'openFile', path: writeOwnProject() })
  await session.send('Debugger.disable')
  await session.send('Page.removeScriptToEvaluateOnNewDocument', hold)

  await roleShows(page, 'cloud-identity-notice', scene.cloud.identity.revoked)
  await shownFile(page, FILE_NAME)
  await clickRole(page, 'cloud-identity-notice-confirm')
  await roleGone(page, 'cloud-identity-notice')
  await page.waitForSelector(role('cloud-login-button'))
  expect(
    await page.evaluate(() => sessionStorage.getItem('velmora.cloud.revokedNotice')),
  ).toBeNull()
  expect(program.dialogs.count).toBe(0)
})
