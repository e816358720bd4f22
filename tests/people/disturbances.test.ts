import type { Page } from 'puppeteer-core'
import { expect, it, vi } from 'vitest'
import { scene } from '@/config/scene'
import { cloudErrorText, cloudPermissionErrorText } from '@/utils/errorMessages'
import type { RouteId } from '@contract/index'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { signIn } from '../cloud/cloudSteps'
import { useCloud, useSignedInProgram } from '../cloud/liveCloud'
import { find } from '../cloud/standIn/routeHandlers'
import type { StandInCloud } from '../cloud/standIn/standInCloud'
import { useClient } from '../cloud/useClient'
import {
  chooseCloudMenu,
  role,
  roleGone,
  roleShows,
  roleText,
  typeInRole,
} from '../harness/cloudScreens'
import { clickRole } from '../harness/controlBar'
import { chooseOption, pickOption } from '../office/officeScreens'
import { choosePermission, clickInRow, presetCard, rowShows } from './peopleScreens'

vi.setConfig({ testTimeout: 180_000 })

const { employees } = scene.cloud.permissions

/** On top of the time for which the test holds each answer back. */
const LATE_MS = Number(process.env.LATE_MS ?? 0)

interface Write {
  route: RouteId
  button: string
  /** Brings the button up, before each attempt. */
  prepare?: () => Promise<unknown>
  /** Holds after each failure, and while the answer is awaited. */
  checkUnsaved?: () => Promise<unknown>
}

/** A 500, a cut connection, and then a double click whose answer comes late. */
function faultsFor(
  cloud: StandInCloud,
  page: Page,
  errorRole: string,
  errorText: (code: string) => string = cloudPermissionErrorText,
) {
  return async ({ route, button, prepare, checkUnsaved }: Write) => {
    for (const [fault, code] of [
      [{ refuse: 'INTERNAL_ERROR' }, 'INTERNAL_ERROR'],
      [{ cut: 'before' }, 'NETWORK_OFFLINE'],
    ] as const) {
      const disturbance = cloud.disturb(route, fault)
      await prepare?.()
      await page.locator(button).click()
      await roleShows(page, errorRole, errorText(code))
      await checkUnsaved?.()
      disturbance.end()
    }
    const late = cloud.disturb(route, { stall: 'after', delayMs: LATE_MS })
    const sentBefore = cloud.requestsTo(route).length
    await prepare?.()
    await page.locator(button).click({ count: 2 })
    await late.reached
    await checkUnsaved?.()
    await page.waitForSelector('[role="dialog"] :disabled')
    late.end()
    await roleGone(page, errorRole)
    return async (done: Promise<unknown>) => {
      await done
      expect(cloud.requestsTo(route)).toHaveLength(sentBefore + 1)
    }
  }
}

const toastOf = (page: Page, text: string) => page.waitForSelector(`::-p-text(${text})`)

it("the actions of a member's row", async () => {
  const cloud = await useCloud()
  await signIn(useClient(cloud), cloud, 'brenvik-print')
  const { page } = await useSignedInProgram(cloud, 'brenvik-admin')
  const meet = faultsFor(cloud, page, 'member-error')
  const member = find(cloud.team.users, MOCK_IDS.printer)
  const button = role('account-action-confirm-confirm')
  const press = (control: string) => () => clickInRow(page, 'brenvik-print', control)
  const shows = (text: string) => () => rowShows(page, 'brenvik-print', text)
  const pick = (control: string, text: string) => async () => {
    await clickInRow(page, 'brenvik-print', control)
    await pickOption(page, text)
  }
  const warehouse = cloud.team.printPoints.find(({ isInternal }) => isInternal)?.name ?? ''
  await chooseCloudMenu(page, 'cloudTeam')

  await press('member-devices')()
  let once = await meet({
    route: 'unbindDevice',
    button,
    prepare: () => clickRole(page, 'member-unbind'),
    checkUnsaved: () => roleText(page, 'member-unbind'),
  })
  await once(roleShows(page, 'member-device-list', '没有已绑定设备'))

  once = await meet({
    route: 'updateUser',
    button,
    prepare: pick('member-point', warehouse),
    checkUnsaved: shows(member.printPointName ?? ''),
  })
  await once(shows(warehouse)())

  once = await meet({
    route: 'updateUser',
    button,
    prepare: pick('member-role', '设计员'),
    checkUnsaved: shows(warehouse),
  })
  await once(shows('设计员')())
  expect(member).toMatchObject({ role: 'designer', printPointId: null })

  once = await meet({ route: 'resetUserPassword', button, prepare: press('member-reset') })
  await once(roleShows(page, 'cloud-temp-password', '账号 brenvik-print 的密码已重置'))

  for (const [route, done] of [
    ['disableUser', '已停用「'],
    ['enableUser', '已启用「'],
  ] as const) {
    once = await meet({ route, button, prepare: press('member-status') })
    await once(toastOf(page, done))
  }
})

it('a new member, a batch, the permissions of one member, and print points', async () => {
  const cloud = await useCloud()
  const { page } = await useSignedInProgram(cloud, 'brenvik-admin')
  let meet = faultsFor(cloud, page, 'member-error')
  await chooseCloudMenu(page, 'cloudTeam')

  await rowShows(page, 'brenvik-print', '0 项')
  await clickRole(page, 'member-create')
  await typeInRole(page, 'member-create-login', 'lin')
  await typeInRole(page, 'member-create-name', '小林')
  let once = await meet({ route: 'createUser', button: role('member-create-submit') })
  await once(rowShows(page, 'brenvik-lin', '小林'))

  await clickInRow(page, 'brenvik-lin', 'member-select')
  await chooseOption(page, 'member-batch-preset', '发布员')
  once = await meet({ route: 'batchUserPermissions', button: role('member-batch-preview') })
  await once(roleShows(page, 'member-batch-impact', '小林：新增 8 项、移除 5 项'))
  once = await meet({ route: 'batchUserPermissions', button: role('member-batch-apply') })
  await once(rowShows(page, 'brenvik-lin', '发布员'))

  await clickInRow(page, 'brenvik-print', 'member-detail')
  await choosePermission(page, 'print.print', 'deny')
  await roleShows(page, 'permission-summary', '移除 1 项')
  meet = faultsFor(cloud, page, 'permission-error')
  once = await meet({ route: 'setUserPermissions', button: role('permission-save') })
  await once(toastOf(page, '的权限已保存'))
  expect(cloud.team.userPermissions.get(MOCK_IDS.printer)?.overrides).toHaveLength(1)

  await clickRole(page, 'cloud-team-tab-points')
  meet = faultsFor(cloud, page, 'cloud-point-error', (code) => cloudErrorText(code, 'sync'))
  await typeInRole(page, 'cloud-point-name', '白桦制衣厂')
  once = await meet({ route: 'createPrintPoint', button: role('cloud-point-create') })
  await once(roleShows(page, 'cloud-print-points', '白桦制衣厂'))
  const box = `[data-point-id="${MOCK_IDS.factoryA}"] [data-right="allowExport"] input`
  once = await meet({
    route: 'updatePrintPoint',
    button: box,
    checkUnsaved: async () => expect(await page.$(`${box}:checked`)).toBeNull(),
  })
  await once(page.waitForSelector(`${box}:checked`))
  expect(cloud.requestsTo('updatePrintPoint').at(-1)?.body).toEqual({ allowExport: true })
})

it('a member and a print point whose request is lost or repeated are made once', async () => {
  const cloud = await useCloud()
  const { page } = await useSignedInProgram(cloud, 'brenvik-admin')
  await chooseCloudMenu(page, 'cloudTeam')
  await rowShows(page, 'brenvik-print', '0 项')
  await clickRole(page, 'member-create')
  await typeInRole(page, 'member-create-login', 'lin')
  await typeInRole(page, 'member-create-name', '小林')
  cloud.disturb('createUser', { cut: 'after', times: 1 })
  await clickRole(page, 'member-create-submit')
  await roleShows(page, 'member-error', cloudPermissionErrorText('NETWORK_OFFLINE'))
  await clickRole(page, 'member-create-submit')
  await roleShows(page, 'member-error', employees.createdBefore('brenvik-lin'))
  await rowShows(page, 'brenvik-lin', '小林')
  await typeInRole(page, 'member-create-login', 'zhao')
  cloud.disturb('createUser', { twice: 'second', times: 1 })
  await clickRole(page, 'member-create-submit')
  await roleShows(page, 'member-error', employees.createdBefore('brenvik-zhao'))

  await clickRole(page, 'cloud-team-tab-points')
  await typeInRole(page, 'cloud-point-name', '云杉制衣厂')
  cloud.disturb('createPrintPoint', { twice: 'second', times: 1 })
  await clickRole(page, 'cloud-point-create')
  await roleShows(page, 'cloud-print-points', '云杉制衣厂')
  await typeInRole(page, 'cloud-point-name', '白桦制衣厂')
  cloud.disturb('createPrintPoint', { cut: 'after', times: 1 })
  await clickRole(page, 'cloud-point-create')
  await roleShows(page, 'cloud-point-error', cloudErrorText('NETWORK_OFFLINE', 'sync'))
  await clickRole(page, 'cloud-point-create')
  await roleShows(page, 'cloud-print-points', '白桦制衣厂')
  expect(cloud.team.printPoints.filter(({ name }) => name === '白桦制衣厂')).toHaveLength(1)
})

it('a refusal reaches whoever has gone on to the other tab', async () => {
  const cloud = await useCloud()
  const { page } = await useSignedInProgram(cloud, 'brenvik-admin')
  async function isTold(route: RouteId, button: string, otherTab: string, text: string) {
    const late = cloud.disturb(route, { stall: 'before', refuse: 'FORBIDDEN' })
    await clickRole(page, button)
    await late.reached
    await clickRole(page, otherTab)
    late.end()
    await page.waitForSelector(`${role('toast')} ::-p-text(${text})`)
  }
  await chooseCloudMenu(page, 'cloudTeam')
  await clickInRow(page, 'brenvik-print', 'member-status')
  const [confirm, points, accounts] = [
    'account-action-confirm-confirm',
    'cloud-team-tab-points',
    'cloud-team-tab-accounts',
  ]
  await isTold('disableUser', confirm, points, cloudPermissionErrorText('FORBIDDEN'))
  await typeInRole(page, 'cloud-point-name', '白桦制衣厂')
  const pointText = cloudErrorText('FORBIDDEN', 'sync')
  await isTold('createPrintPoint', 'cloud-point-create', accounts, pointText)
})

it('the list shows permissions that were saved while the user went back to it', async () => {
  const cloud = await useCloud()
  const { page } = await useSignedInProgram(cloud, 'brenvik-admin')
  await chooseCloudMenu(page, 'cloudTeam')
  await clickInRow(page, 'brenvik-print', 'member-detail')
  await choosePermission(page, 'print.print', 'deny')
  await roleShows(page, 'permission-summary', '移除 1 项')
  const late = cloud.disturb('setUserPermissions', { stall: 'after' })
  await clickRole(page, 'permission-save')
  await late.reached
  await clickRole(page, 'permission-back')
  await rowShows(page, 'brenvik-print', '0 项')
  late.end()
  await rowShows(page, 'brenvik-print', '1 项')
})

it('presets', async () => {
  const cloud = await useCloud()
  const { page } = await useSignedInProgram(cloud, 'brenvik-admin')
  const meet = faultsFor(cloud, page, 'preset-error')
  const button = role('preset-submit')
  const onCustom = (control: string) =>
    page.locator(`${presetCard(MOCK_IDS.presetCustom)} ${role(control)}`).click()
  await chooseCloudMenu(page, 'cloudPermissions')
  await clickRole(page, 'permission-tab-presets')

  await roleText(page, 'preset-card')
  await clickRole(page, 'preset-create')
  await typeInRole(page, 'preset-name', ' 跟单 ')
  await page.locator('[data-code="tasks.view"] input').click()
  let once = await meet({ route: 'createPermissionPreset', button })
  await once(roleShows(page, 'permission-presets', '跟单 自定义预设'))
  expect(cloud.team.permissionPresets.at(-1)).toMatchObject({ name: '跟单', codes: ['tasks.view'] })

  await onCustom('preset-copy')
  once = await meet({ route: 'copyPermissionPreset', button })
  await once(roleShows(page, 'permission-presets', '质检查看副本 自定义预设'))

  await onCustom('preset-edit')
  await page.locator('[data-code="tasks.view"] input').click()
  once = await meet({ route: 'previewPermissionPreset', button })
  await once(roleShows(page, 'preset-impact', '预设新增 0 项、移除 1 项'))
  await typeInRole(page, 'preset-name', '质检')
  once = await meet({ route: 'updatePermissionPreset', button })
  await once(roleShows(page, 'permission-presets', '质检 自定义预设'))

  await onCustom('preset-delete')
  once = await meet({ route: 'deletePermissionPreset', button: role('preset-delete-confirm') })
  await once(toastOf(page, '权限预设「质检」已删除'))
})
