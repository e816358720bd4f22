import { expect, it } from 'vitest'
import { scene } from '@/config/scene'
import { openTaskRow, roleGone, roleShows, signInOnScreen } from '@tests/harness/cloudScreens'
import { clickRole, stripMessage } from '@tests/harness/controlBar'
import { openFileName } from '@tests/harness/mainWindow'
import { typeInCell } from '@tests/harness/sheet'
import { usePrintPoint } from '../../workingCopies/printPoint'
import { useCloud } from '../liveCloud'

const { pendingTotal, revoked } = scene.cloud.identity

it('what a disabled account has not sent waits for its next login, and asks nobody for it', async () => {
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
  // It syncs now. The button for that goes with the account, where the program was faster.
  program.tell({ kind: 'resume' })
  await roleShows(page, 'cloud-identity-notice', revoked)
  await clickRole(page, 'cloud-identity-notice-confirm')
  await roleGone(page, 'cloud-pending-total')
  expect(cloud.team.records.size).toBe(0)

  await signInOnScreen(page, 'brenvik-print')
  await expect.poll(() => cloud.team.records.size).toBe(1)
}, 180_000)
