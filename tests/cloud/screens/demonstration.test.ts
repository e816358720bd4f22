/*
 * Plays whole sessions on the screen: signing in, opening tasks and shared templates, typing
 * quantities, saving, printing and changing accounts. `startDemo` runs the program with the
 * demonstration's settings, while `start` leaves the environment to the caller, which lets one
 * test use a live client instead. Results are read where they end up: in the page's project, in
 * the print job or in the file on the disk. Steps wait for a text on the screen before the next
 * one, as most actions there finish later than the click.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it, onTestFinished, vi } from 'vitest'
import { scene } from '@/config/scene'
import { scratchFolder } from '@/testing/scratchFolder'
import { startCups } from '@tests/cups/startCups'
import {
  chooseCloudMenu,
  openSharedTemplate,
  openTaskRow,
  role,
  roleGone,
  roleShows,
  roleText,
  signInOnScreen,
  submitLogin,
} from '@tests/harness/cloudScreens'
import { clickRole, stripMessage } from '@tests/harness/controlBar'
import { DEMO_ENV } from '@tests/harness/demonstration'
import { openFileName, pressCtrl, projectInPage, statusNotice } from '@tests/harness/mainWindow'
import { clickMenuEntry, readMenu, readToolbar } from '@tests/harness/menus'
import { readProject } from '@tests/harness/projectFiles'
import { clickCell, typeInCell } from '@tests/harness/sheet'
import type { StartOptions } from '@tests/harness/startProgram'
import { useProgram } from '@tests/harness/useProgram'
import { useCloud } from '../liveCloud'

vi.setConfig({ testTimeout: 120_000 })

const BRANDS = ['brenvik', 'norlune'] as const
const PRINTER = 'TSC_TE244'

const startDemo = ({ env, ...options }: StartOptions) =>
  start({ ...options, env: { ...DEMO_ENV, ...env } })

async function start(options: StartOptions) {
  const program = useProgram(options)
  const page = await program.mainPage()
  // Called for the wait alone; the name is dropped.
  await openFileName(page)
  return { program, page }
}

async function cellsInPage(page: Page): Promise<string[]> {
  const { sheet } = await projectInPage(page)
  // The first two cells of each row, such as `00125 × 7`.
  return sheet.rows.map(({ cells }) => cells.slice(0, 2).join(' × '))
}

it.each(BRANDS)('a printer of %s fills in a task and prints it, and no more', async (brand) => {
  const cups = await startCups({ printers: [PRINTER] })
  onTestFinished(() => cups.stop())
  const dataFolder = scratchFolder()
  const preferences = { printerName: PRINTER }
  // Written before the start, so the program comes up with the printer already chosen.
  writeFileSync(join(dataFolder, 'config.json'), JSON.stringify({ preferences }))
  const { program, page } = await startDemo({
    brand,
    dataFolder,
    env: { CUPS_SERVER: cups.server },
  })

  // Spaces around the name and capitals in it must not matter.
  await signInOnScreen(page, ' Brenvik-Print ')
  await roleShows(page, 'cloud-task-dialog', '待打印任务 新')
  // A click on the revoked task comes first and must not get in the way of opening the other one.
  await page.locator(`${role('cloud-task-row')} ::-p-text(已撤回任务)`).click()
  await openTaskRow(page, '待打印任务')
  expect(await roleText(page, 'cloud-task-entry')).toBe('待打印任务')
  expect(await page.$(`${role('cloud-task-entry')} ${role('cloud-news-dot')}`)).toBeNull()

  await typeInCell(page, 'B', 2, '1')
  await typeInCell(page, 'B', 3, '0')
  // The code column is locked for a printer: the 9 brings a notice, and the first cell stays 00125
  // in the check below.
  await typeInCell(page, 'A', 2, '9')
  await statusNotice(page, scene.sheet.printerMode.sheetReadOnly)
  expect(await cellsInPage(page)).toEqual(['00125 × 1', '00008 × 0', '1264107-2 × 5'])

  // The shortcut for the design view must do nothing here.
  await pressCtrl(page, '2')
  expect(await page.$(`${role('upper-pane')}[data-mode="design"]`)).toBeNull()
  expect(await readMenu(page, 'file')).toBe('保存 - 退出')
  expect(await readToolbar(page)).toBe(
    `保存 ${brand === 'norlune' ? '(另存为) ' : ''}打印记录 打印预览`,
  )
  // The menu is a second way to copy besides the keys, and is blocked with a notice of its own.
  await clickCell(page, 'A', 2)
  await clickMenuEntry(page, 'copy')
  await statusNotice(page, scene.sheet.printerMode.exportBlocked)

  await clickRole(page, 'start-print')
  // Latin-1 turns each byte into one character, so binary parts of the job can't spoil the search
  // for the commands.
  const job = (await cups.takeJob()).data.toString('latin1')
  // The quantities are 1, 0 and 5. The row with 0 sends no PRINT command, and the strip counts 1 +
  // 0 + 5 = 6.
  expect(job.match(/PRINT .*/g)).toEqual(['PRINT 1,1', 'PRINT 1,5'])
  expect(await stripMessage(page, 'completed')).toContain('已发送 6 张')
  expect(program.dialogs.count).toBe(0)
})

it('a shared template opens and saves', async () => {
  const { page } = await startDemo({ brand: 'brenvik' })
  await signInOnScreen(page, 'brenvik-print')
  // The task dialog comes up after the login and would cover what follows.
  await clickRole(page, 'cloud-task-close')
  await openSharedTemplate(page, '新收到的共享模板')
  expect(await roleText(page, 'cloud-shared-entry')).toBe('新收到的共享模板')
  await saveQuantity(page, '7')

  // Asks for another template in between, so the 7 has to come back from the saved copy.
  await openSharedTemplate(page, '已停用的共享模板')
  await openSharedTemplate(page, '新收到的共享模板')
  expect((await cellsInPage(page))[0]).toBe('00125 × 7')
  await clickRole(page, 'cloud-shared-entry')
  await roleShows(page, 'cloud-shared-dialog', '新收到的共享模板 正在使用')
})

/**
 * The environment decides between the demonstration and a live cloud. The options are returned so
 * that a caller can start the program again on the same data folder and desktop.
 */
async function receiveOntoDesktop(env: Record<string, string>) {
  const [dataFolder, config, desktop] = [scratchFolder(), scratchFolder(), scratchFolder()]
  // Points the desktop at a scratch folder, where the file can be found and does no harm.
  writeFileSync(join(config, 'user-dirs.dirs'), `XDG_DESKTOP_DIR="${desktop}"\n`)
  const options = {
    brand: 'norlune',
    dataFolder,
    env: { ...env, XDG_CONFIG_HOME: config },
  } as const
  const { program, page } = await start(options)
  await signInOnScreen(page, 'brenvik-print')
  await clickRole(page, 'cloud-task-close')
  await openSharedTemplate(page, '新收到的共享模板')
  await saveQuantity(page, '7')

  const path = join(desktop, '共享 - 新收到的共享模板.nrlp')
  // Read from the disk, as the page would show the 7 even if the save had missed the desktop file.
  expect(readProject(path).sheet.rows[0]?.cells[1]).toBe('7')
  return { program, page, path, options }
}

it('in the second brand it becomes a file on the desktop, which opens it again', async () => {
  const { program, page, path } = await receiveOntoDesktop(DEMO_ENV)
  // A task takes the template's place first, so the sheet seen afterwards must come from the file.
  await clickRole(page, 'cloud-task-entry')
  await openTaskRow(page, '待打印任务')
  program.tell({ kind: 'openFile', path })
  await roleShows(page, 'cloud-shared-entry', '新收到的共享模板')
  expect((await cellsInPage(page))[0]).toBe('00125 × 7')
})

// The demonstration forgets its logins with the program, and the file is for its account only.
it('that file starts the program of a printer on the live client', async () => {
  const cloud = await useCloud()
  const { program, path, options } = await receiveOntoDesktop({ VELMORA_CLOUD_URL: cloud.url })
  // The second start uses the same data folder, so the first program has to be gone.
  await program.stop()
  // Nobody signs in this time: the login kept in the data folder must be enough to open the file.
  const { page } = await start({ ...options, files: [path] })
  await roleShows(page, 'cloud-shared-entry', '新收到的共享模板')
  expect((await cellsInPage(page))[0]).toBe('00125 × 7')
})

async function saveQuantity(page: Page, quantity: string): Promise<void> {
  await typeInCell(page, 'B', 2, quantity)
  // Without this wait the state could still read ready from before the typing, and the last line
  // would pass with nothing saved.
  await roleShows(page, 'save-state', scene.modified)
  await pressCtrl(page, 's')
  await roleShows(page, 'save-state', scene.ready)
}

it.each(BRANDS)('%s adds an account, switches identities and logs out', async (brand) => {
  const { program, page } = await startDemo({ brand })
  await signInOnScreen(page, 'hangzhou-print')
  await openTaskRow(page, '待打印任务')
  // Left unsaved on purpose, so that each attempt to change identity has to ask.
  await typeInCell(page, 'B', 2, '9')

  await chooseCloudMenu(page, 'cloudAddAccount')
  await submitLogin(page, 'ningbo-print')
  ;(await program.dialogs.next()).click('取消')
  // Cancelling stops the change of identity but not the login: the new account is kept, and the
  // old one stays in use.
  await roleShows(page, 'cloud-login-error', scene.cloud.accountLogin.addedButNotSwitched)
  await page.keyboard.press('Escape')
  expect(await roleText(page, 'cloud-identity-switcher')).toBe('杭州示例服饰 · 打印员')

  await clickRole(page, 'cloud-identity-switcher')
  await page.locator('[data-login-name="ningbo-print"]').click()
  ;(await program.dialogs.next()).click('保存')
  await roleShows(page, 'cloud-account-button', '宁波示例商贸 · 打印员')
  await roleGone(page, 'cloud-identity-popup')
  // The task belonged to the first account and must not stay on the screen of the second.
  expect(await cellsInPage(page)).toEqual([])
  await clickRole(page, 'cloud-task-entry')
  await roleShows(page, 'cloud-task-dialog', '宁波示例商贸 · 待打印任务 新')
  await page.keyboard.press('Escape')

  await chooseCloudMenu(page, 'cloudLogout')
  await roleShows(page, 'cloud-logout-confirm', '只退出 宁波示例商贸 的账号 ningbo-print')
  await clickRole(page, 'cloud-logout-confirm-confirm')
  await roleShows(page, 'local-identity-hint', scene.cloud.identity.localHint)
  await roleGone(page, 'cloud-logout-confirm')
  // As a local user one may create and open files again, which the toolbar shows.
  expect(await readToolbar(page)).toContain('新建 打开')

  await chooseCloudMenu(page, 'cloudSwitchAccount')
  // The account that logged out is missing from the list, the other is still there, and the tick
  // stands before the local files.
  expect(await roleText(page, 'cloud-identity-dialog')).toBe(
    '切换身份 杭州示例服饰 · 打印员 hangzhou-print ✓ 本机文件 + 添加账号… 关闭',
  )
  await page.locator('[data-login-name="hangzhou-print"]').click()
  await roleGone(page, 'cloud-identity-dialog')
  await clickRole(page, 'cloud-task-entry')
  await openTaskRow(page, '待打印任务')
  // The 9 was saved by the answer to the second dialog and survived the change of accounts.
  expect((await cellsInPage(page))[0]).toBe('00125 × 9')
})

it('asks before a second account of one team replaces the first', async () => {
  const { page } = await startDemo({ brand: 'brenvik' })
  await signInOnScreen(page, 'hangzhou-print')
  await clickRole(page, 'cloud-task-close')
  await chooseCloudMenu(page, 'cloudAddAccount')
  await submitLogin(page, 'hangzhou-replace')
  await roleShows(page, 'cloud-replace-confirm', '将替换本机上的 hangzhou-print。')

  // The form returns as it was, with the focus in it.
  await page.keyboard.press('Escape')
  await page.waitForSelector(`${role('cloud-login-password')}:focus`)
  // Enter sends the form without retyping, which works only if the password is still in it.
  await page.keyboard.press('Enter')
  await clickRole(page, 'cloud-replace-confirm-confirm')
  await clickRole(page, 'cloud-task-close')
  await clickRole(page, 'cloud-identity-switcher')
  // One entry for the team: the new account stands in the place of the old.
  expect(await roleText(page, 'cloud-identity-popup')).toBe(
    '✓ 杭州示例服饰 · 打印员 hangzhou-replace 本机文件 + 添加账号…',
  )
})
