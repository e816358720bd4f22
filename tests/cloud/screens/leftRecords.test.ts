import { expect, it } from 'vitest'
import { scene } from '@/config/scene'
import {
  openTaskRow,
  roleGone,
  roleShows,
  roleText,
  signInOnScreen,
} from '@tests/harness/cloudScreens'
import { clickRole, stripMessage } from '@tests/harness/controlBar'
import { openFileName } from '@tests/harness/mainWindow'
import { typeInCell } from '@tests/harness/sheet'
import { usePrintPoint } from '../../workingCopies/printPoint'
import { useCloud } from '../liveCloud'

const { pendingTotal, revoked, revokedPending } = scene.cloud.identity

it('what a disabled account has not sent is told, and counted until it is sent', async () => {
  const cloud = await useCloud()
  const point = await usePrintPoint(cloud)
  point.gate.letAllPass()
  const program = point.launch()
  const page = await program.mainPage()
  await openFileName(page)
  await signInOnScreen(page, 'brenvik-print')
  await openTaskRow(page, '待打印任务')
  await typeInCell(page, 'B', 2, '5')
  const outage = cloud.goOffline()
  await clickRole(page, 'start-print')
  await stripMessage(page, 'completed')
  await roleShows(page, 'cloud-pending-total', pendingTotal(1))

  cloud.revokeLogin('brenvik-print', 'ACCOUNT_DISABLED')
  outage.end()
  await clickRole(page, 'cloud-sync-now')
  await roleShows(page, 'cloud-identity-notice', revoked)
  await roleShows(page, 'cloud-identity-notice', revokedPending(1))
  await clickRole(page, 'cloud-identity-notice-confirm')
  await roleShows(page, 'cloud-pending-total', pendingTotal(1))
  await clickRole(page, 'cloud-pending-total')
  expect(await roleText(page, 'cloud-pending-details')).toContain('brenvik-print：待上传 1 条')

  await signInOnScreen(page, 'brenvik-print')
  await roleGone(page, 'cloud-pending-total')
  expect(cloud.team.records.size).toBe(1)
}, 180_000)
