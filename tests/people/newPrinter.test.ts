import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, vi } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { cloudPermissionErrorText } from '@/utils/errorMessages'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { sampleProject, syncFully, taskRequest, valueOf } from '../cloud/cloudSteps'
import { useCloud, useLiveProgram, useSignedInProgram } from '../cloud/liveCloud'
import {
  chooseCloudMenu,
  openTaskRow,
  role,
  roleGone,
  roleShows,
  roleText,
  typeInRole,
} from '../harness/cloudScreens'
import { clickRole, stripMessage } from '../harness/controlBar'
import { chooseOption } from '../office/officeScreens'
import { pressCtrl } from '../harness/mainWindow'
import { PRINTER } from '../printing/openShop'
import { useSpooler } from '../printing/useSpooler'
import { addMember, choosePermission, clickInRow, rowShows } from './peopleScreens'

vi.setConfig({ testTimeout: 180_000 })

const NEW_PASSWORD = 'Fresh2026pass'

it('a new printer signs in with the copied password, loses the right to print, and is unbound', async () => {
  const cloud = await useCloud()
  const dataFolder = scratchFolder()
  const preferences = { printerName: PRINTER }
  writeFileSync(join(dataFolder, 'config.json'), JSON.stringify({ preferences }))
  const { env, gate, printedBytes } = await useSpooler(dataFolder, [PRINTER])
  const [office, factory] = await Promise.all([
    useSignedInProgram(cloud, 'brenvik-admin'),
    useLiveProgram(cloud, { dataFolder, env }),
  ])
  const { page } = office

  await chooseCloudMenu(page, 'cloudTeam')
  await clickRole(page, 'member-create')
  await typeInRole(page, 'member-create-login', 'chen')
  await chooseOption(page, 'member-create-location', '外部工厂')
  await clickRole(page, 'cloud-team-tab-points')
  await typeInRole(page, 'cloud-point-name', ' 白桦制衣厂 ')
  await clickRole(page, 'cloud-point-create')
  await roleShows(page, 'cloud-print-points', '白桦制衣厂 0 个启用打印账号')
  // The second press of a double click, when the first has done its work.
  await page.mouse.down({ clickCount: 2 })
  await page.mouse.up({ clickCount: 2 })
  expect(await page.$(role('cloud-point-error'))).toBeNull()

  // The member who was begun before his print point is still there, and can have it.
  await clickRole(page, 'cloud-team-tab-accounts')
  await chooseOption(page, 'member-create-point', '白桦制衣厂')
  const begun = await page.$eval(
    `input${role('member-create-login')}`,
    (field) => (field as HTMLInputElement).value,
  )
  expect(begun).toBe('chen')
  await clickRole(page, 'member-create-cancel')
  await clickRole(page, 'cloud-team-close')

  // This dialog makes its tabs anew after the change: the password has to outlive that.
  await chooseCloudMenu(page, 'cloudPermissions')
  await rowShows(page, 'brenvik-print', '外部工厂打印员')
  await clickRole(page, 'member-create')
  await typeInRole(page, 'member-create-login', 'chen')
  await typeInRole(page, 'member-create-name', ' 陈师傅 ')
  await chooseOption(page, 'member-create-location', '外部工厂')
  await chooseOption(page, 'member-create-point', '白桦制衣厂')
  await clickRole(page, 'member-create-submit')
  await rowShows(page, 'brenvik-chen', '白桦制衣厂')
  const printPointId = cloud.team.printPoints.at(-1)?.id ?? ''
  expect(cloud.requestsTo('createUser').map(({ body }) => body)).toEqual([
    {
      localName: 'chen',
      displayName: '陈师傅',
      role: 'printer',
      printPointId,
      presetId: MOCK_IDS.presetFactory,
      scope: { mode: 'assigned_only' },
    },
  ])
  await roleShows(page, 'cloud-temp-password', '账号 brenvik-chen 创建成功')
  await clickRole(page, 'cloud-temp-copy')
  await roleShows(page, 'cloud-temp-copy', '已复制')
  await clickRole(page, 'cloud-temp-dismiss')
  await roleGone(page, 'cloud-temp-password')
  const task = taskRequest(sampleProject(), { assignments: [{ printPointId }] })
  valueOf(await office.api.cloud.publish(task))

  // Only the display's clipboard joins the two programs.
  await clickRole(factory.page, 'cloud-login-button')
  await typeInRole(factory.page, 'cloud-login-name', 'brenvik-chen')
  await clickRole(factory.page, 'cloud-login-password')
  await pressCtrl(factory.page, 'v')
  await factory.page.keyboard.press('Enter')
  await typeInRole(factory.page, 'cloud-password-new', NEW_PASSWORD)
  await typeInRole(factory.page, 'cloud-password-confirm', NEW_PASSWORD)
  await clickRole(factory.page, 'cloud-password-submit')
  await openTaskRow(factory.page, '秋季吊牌')
  await clickRole(factory.page, 'start-print')
  await printedBytes()
  await stripMessage(factory.page, 'completed')

  await clickInRow(page, 'brenvik-chen', 'member-detail')
  await choosePermission(page, 'print.print', 'deny')
  await roleShows(page, 'permission-summary', '2 / 36 项 保存后新增 0 项、移除 1 项')
  await clickRole(page, 'permission-save')
  await roleGone(page, 'permission-detail')
  await rowShows(page, 'brenvik-chen', '1 项')
  await syncFully(factory.api.cloud)
  await factory.page.waitForSelector(
    `${role('start-print')}[title^="你的账号没有打印权限"]:disabled`,
  )
  expect(gate.batchCount()).toBe(1)

  await clickInRow(page, 'brenvik-chen', 'member-devices')
  await clickRole(page, 'member-unbind')
  await clickRole(page, 'account-action-confirm-confirm')
  await rowShows(page, 'brenvik-chen', '设备 0')
  await clickRole(factory.page, 'cloud-sync-now')
  await roleShows(factory.page, 'cloud-identity-notice', '解绑')
  expect(await roleText(factory.page, 'cloud-login-button')).toContain('登录')

  const logs = join(office.program.dataFolder, 'logs')
  const traces = [
    ...readdirSync(logs).map((name) => readFileSync(join(logs, name), 'utf8')),
    await page.evaluate(() => JSON.stringify([localStorage, sessionStorage])),
  ]
  expect(traces.join()).not.toContain(cloud.passwords.tempPassword)
})

it("of two administrators who change one member's permissions, the second overwrites nothing", async () => {
  const cloud = await useCloud()
  addMember(cloud.team, { loginName: 'brenvik-boss', role: 'admin', printPointId: null })
  const [{ page: first }, { page: second }] = await Promise.all([
    useSignedInProgram(cloud, 'brenvik-admin'),
    useSignedInProgram(cloud, 'brenvik-boss'),
  ])
  for (const page of [first, second]) {
    await chooseCloudMenu(page, 'cloudTeam')
    await clickInRow(page, 'brenvik-print', 'member-detail')
  }
  await choosePermission(second, 'print.export', 'allow')
  await roleShows(second, 'permission-summary', '新增 1 项')
  await choosePermission(first, 'print.edit_qty', 'deny')
  await roleShows(first, 'permission-summary', '移除 1 项')
  await clickRole(first, 'permission-save')
  await first.waitForSelector('::-p-text(的权限已保存)')

  await clickRole(second, 'permission-save')
  await roleShows(second, 'permission-error', cloudPermissionErrorText('VERSION_CONFLICT'))
  expect(await second.$('[data-code="print.export"] [data-choice="allow"] :checked')).not.toBeNull()
  expect(cloud.team.userPermissions.get(MOCK_IDS.printer)?.overrides).toMatchObject([
    { code: 'print.edit_qty', effect: 'deny' },
  ])
})
