import { expect, it, vi } from 'vitest'
import { scene } from '@/config/scene'
import type { RouteId } from '@contract/index'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { syncFully } from '../cloud/cloudSteps'
import { useCloud, useSignedInProgram } from '../cloud/liveCloud'
import {
  chooseCloudMenu,
  role,
  roleGone,
  roleShows,
  roleText,
  typeInRole,
} from '../harness/cloudScreens'
import { clickRole } from '../harness/controlBar'
import { chooseOption, chosenOption } from '../office/officeScreens'
import { choosePermission, clickInRow, presetCard, rowShows } from './peopleScreens'

vi.setConfig({ testTimeout: 120_000 })

const texts = scene.cloud.permissions

async function useAdministrator() {
  const cloud = await useCloud()
  const office = await useSignedInProgram(cloud, 'brenvik-admin')
  await chooseCloudMenu(office.page, 'cloudPermissions')
  await rowShows(office.page, 'brenvik-print', '0 项')
  return { cloud, ...office }
}

it('the late answer of a preview counts for no change that was made since', async () => {
  const { cloud, page } = await useAdministrator()
  async function editDuringPreview(route: RouteId, button: string, edit: () => Promise<void>) {
    const late = cloud.disturb(route, { stall: 'after', times: 1 })
    await clickRole(page, button)
    await late.reached
    await edit()
    late.end()
    await page.waitForSelector(`${role(button)}:enabled`)
  }

  await clickInRow(page, 'brenvik-print', 'member-select')
  await clickRole(page, 'member-batch-preview')
  await roleShows(page, 'member-error', texts.employees.choosePreset)
  await chooseOption(page, 'member-batch-preset', '设计员')
  await editDuringPreview('batchUserPermissions', 'member-batch-preview', () =>
    clickRole(page, 'member-select-all'),
  )
  expect(await page.$(role('member-batch-apply'))).toBeNull()
  await editDuringPreview('batchUserPermissions', 'member-batch-preview', async () => {
    await chooseOption(page, 'member-batch-preset', '查看员')
  })
  expect(await page.$(role('member-batch-apply'))).toBeNull()

  await clickRole(page, 'permission-tab-presets')
  await page.locator(`${presetCard(MOCK_IDS.presetCustom)} ${role('preset-edit')}`).click()
  await editDuringPreview('previewPermissionPreset', 'preset-submit', () =>
    page.locator('[data-code="people.create"] input').click(),
  )
  expect(await roleText(page, 'preset-submit')).toBe('预览变更')
  await clickRole(page, 'preset-cancel')

  // An invalid scope sends no newer preview, which would have outnumbered the late one.
  await clickRole(page, 'permission-tab-employees')
  await clickInRow(page, 'brenvik-print', 'member-detail')
  const late = cloud.disturb('previewUserPermissions', { stall: 'after', times: 1 })
  await choosePermission(page, 'print.print', 'deny')
  await late.reached
  await page.locator(`${role('permission-detail')} [data-mode="selected_print_points"]`).click()
  await roleShows(page, 'permission-error', texts.employees.scopeRequired)
  await page.evaluate(() => (window.setTimeout = Object.assign(() => 0, window.setTimeout)))
  await page.locator(`${role('permission-detail')} [data-mode="all"]`).click()
  late.end()
  await page.waitForSelector(`${role('permission-save')}:enabled`)
  await roleShows(page, 'permission-summary', `3 / 36 项 ${texts.common.loadingPreview}`)

  // With the timer held, saving has to preview first.
  await clickRole(page, 'permission-save')
  await roleGone(page, 'permission-detail')
  const [previewed, saved] = (['previewUserPermissions', 'setUserPermissions'] as const).map(
    (route) => cloud.requestsTo(route).at(-1)?.body,
  )
  expect(saved).toMatchObject({ scope: { mode: 'all' } })
  expect(previewed).toEqual(saved)
})

it('the form for a new member checks its fields and follows the work location', async () => {
  const { cloud, page } = await useAdministrator()
  async function choose(field: string, text: string) {
    await chooseOption(page, `member-create-${field}`, text)
  }
  async function isRefused(text: string) {
    await clickRole(page, 'member-create-submit')
    await roleShows(page, 'member-error', text)
  }
  const { employees } = texts

  await clickRole(page, 'member-create')
  await typeInRole(page, 'member-create-login', 'Lin')
  await isRefused(employees.localNameInvalid)
  await typeInRole(page, 'member-create-login', 'lin')
  await typeInRole(page, 'member-create-name', '  ')
  await isRefused(employees.displayNameRequired)
  await typeInRole(page, 'member-create-name', '小林')
  await choose('role', '管理员')
  await choose('location', '自家仓库')
  const warehouse = cloud.team.printPoints.find(({ isInternal }) => isInternal)
  expect(await chosenOption(page, 'member-create-point')).toBe(warehouse?.name)
  expect(await chosenOption(page, 'member-create-preset')).toBe('内部仓库打印员')
  await choose('point', employees.choosePoint)
  await isRefused(employees.pointRequired)
  await choose('location', '办公室')
  await choose('preset', employees.choosePreset)
  await isRefused(employees.presetRequired)
  await choose('preset', '发布员')
  await isRefused(employees.scopeRequired)
  await clickRole(page, 'data-scope-point')
  await clickRole(page, 'member-create-submit')
  await rowShows(page, 'brenvik-lin', '发布员')
  expect(cloud.requestsTo('createUser').map(({ body }) => body)).toEqual([
    {
      localName: 'lin',
      displayName: '小林',
      role: 'designer',
      presetId: MOCK_IDS.presetPublisher,
      scope: {
        mode: 'selected_print_points',
        printPointIds: [cloud.team.printPoints[0]?.id],
        includeOwnPrintPoint: false,
      },
    },
  ])

  // The next member is as a rule one of the same kind.
  await clickRole(page, 'member-create')
  expect(await chosenOption(page, 'member-create-preset')).toBe('发布员')
  await clickRole(page, 'member-create-cancel')

  // The other tab's change makes this one anew too.
  await clickRole(page, 'permission-tab-presets')
  await roleShows(page, 'permission-presets', '发布员内置预设 1 名员工使用')
  await clickRole(page, 'preset-copy')
  await clickRole(page, 'preset-submit')
  await roleShows(page, 'permission-presets', '管理员副本 自定义预设')
  await clickRole(page, 'permission-tab-employees')
  await roleShows(page, 'cloud-temp-password', cloud.passwords.tempPassword ?? '?')
  await clickRole(page, 'cloud-permissions-close')
  await chooseCloudMenu(page, 'cloudPermissions')
  await rowShows(page, 'brenvik-lin', '发布员')
  expect(await page.$(role('cloud-temp-password'))).toBeNull()
})

it('a name ends where the service would refuse it', async () => {
  const cloud = await useCloud()
  const { page } = await useSignedInProgram(cloud, 'brenvik-admin')
  await chooseCloudMenu(page, 'cloudTeam')
  await clickRole(page, 'member-create')
  await typeInRole(page, 'member-create-login', 'lin')
  await typeInRole(page, 'member-create-name', 'x'.repeat(31))
  await clickRole(page, 'member-create-submit')
  await rowShows(page, 'brenvik-lin', 'x'.repeat(30))
  await clickRole(page, 'cloud-team-tab-points')
  await typeInRole(page, 'cloud-point-name', 'x'.repeat(41))
  await clickRole(page, 'cloud-point-create')
  await roleShows(page, 'cloud-print-points', 'x'.repeat(40))
})

it('whoever is signed in changes his own password instead of resetting it', async () => {
  const { page } = await useAdministrator()
  await clickRole(page, 'member-create')
  await typeInRole(page, 'member-create-name', '小林')
  await clickInRow(page, 'brenvik-admin', 'member-reset')
  await clickRole(page, 'cloud-unsaved-confirm')
  await roleShows(page, 'cloud-password-dialog', scene.cloud.password.voluntaryTitle)
})

it('tabs and controls follow the rights as they arrive', async () => {
  const { cloud, page, api } = await useAdministrator()
  async function changeRights(rights: Parameters<typeof cloud.changeRights>[1]) {
    cloud.changeRights('brenvik-admin', rights)
    await syncFully(api.cloud)
  }

  await clickRole(page, 'member-select-all')
  await changeRights({ 'people.assign_preset': false, 'people.edit': false })
  await expect.poll(() => chosenOption(page, 'member-batch-kind')).toBe(texts.employees.batchScope)
  await roleGone(page, 'member-role')
  await changeRights({ 'people.adjust_permissions': false })
  await roleGone(page, 'member-batch')

  await changeRights({ 'people.view': false })
  await roleGone(page, 'permission-tab-employees')
  await page.waitForSelector(role('preset-create'), { visible: true })
  await page.keyboard.press('Escape')
  const noPoints = cloud.disturb('listPrintPoints', { refuse: 'FORBIDDEN' })
  await chooseCloudMenu(page, 'cloudPermissions')
  await roleShows(page, 'permission-presets', '质检查看')
  noPoints.end()
  await changeRights({ 'presets.manage': false })
  await roleGone(page, 'cloud-permissions-dialog')

  await chooseCloudMenu(page, 'cloudTeam')
  await roleText(page, 'cloud-point-row')
  await changeRights({ 'team.print_points': false })
  await roleShows(page, 'cloud-team-dialog', `团队管理 ${texts.noAccess} 关闭`)
})
