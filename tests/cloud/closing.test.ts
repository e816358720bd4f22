/*
 * Drives one office window through three things it sends to the cloud: a task, a distribution and
 * a logout. For each, heldAt stalls the request, tries to close the window meanwhile, and lets the
 * request go on once the busy notice has shown. The steps share one page and one program, so their
 * order matters: the logout comes after the two that need a signed-in user, and the program ends
 * at the last close.
 */
import { expect, it } from 'vitest'
import { statusMessageTexts } from '@/config/statusMessageTexts'
import { orderProject } from '@/testing/orderProject'
import { cloudDistributionPublishFailed } from '@/utils/errorMessages'
import type { RouteId } from '@contract/index'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { chooseCloudMenu, role, roleText, typeInRole } from '../harness/cloudScreens'
import { clickRole } from '../harness/controlBar'
import { statusNotice } from '../harness/mainWindow'
import { pressCloseButton } from '../harness/previewWindow'
import { tickPoint, useOffice } from '../office/officeScreens'
import { useCloud } from './liveCloud'

it('keeps the window open until what was sent off has arrived', { timeout: 120_000 }, async () => {
  const cloud = await useCloud()
  const { page, program } = await useOffice(cloud, orderProject([['羽绒服', 'SKU-1001', '3']]))

  /** What leaves by this route waits there until the window has refused to close. */
  async function heldAt(route: RouteId, send: string, fault = {}): Promise<void> {
    // Set before the click, or the request could pass unhindered. Waiting for "reached" then makes
    // sure that the close button is pressed while the request is under way.
    const late = cloud.disturb(route, { stall: 'before', ...fault })
    await clickRole(page, send)
    await late.reached
    await page.keyboard.press('Escape')
    await pressCloseButton(page)
    await statusNotice(page, statusMessageTexts.busy)
    late.end()
  }

  await chooseCloudMenu(page, 'cloudPublish')
  await typeInRole(page, 'cloud-publish-name', '秋季第 2 批')
  await tickPoint(page, MOCK_IDS.factoryA)
  await heldAt('createTask', 'cloud-publish-submit')
  expect(await roleText(page, 'cloud-publish-success')).toBe('已发布给 1 个打印点')
  await clickRole(page, 'cloud-publish-cancel')

  await chooseCloudMenu(page, 'cloudDistributions')
  await clickRole(page, 'cloud-distributions-create')
  await typeInRole(page, 'cloud-distribution-name', '童装')
  await tickPoint(page, MOCK_IDS.factoryA)
  await clickRole(page, 'cloud-distribution-next')
  // The refusal is spread beside the stall, so both apply: the window waits for a failing answer
  // too, and stays to show the toast.
  await heldAt('createDistribution', 'cloud-distribution-submit', { refuse: 'INTERNAL_ERROR' })
  await page.waitForSelector(`${role('toast')} ::-p-text(${cloudDistributionPublishFailed})`)

  await chooseCloudMenu(page, 'cloudLogout')
  await heldAt('logout', 'cloud-logout-confirm-confirm')
  await page.waitForSelector(role('cloud-login-button'))
  // Nothing is held any more, so the same button now ends the program, with exit code 0.
  await pressCloseButton(page)
  expect(await program.ended).toBe(0)
})
