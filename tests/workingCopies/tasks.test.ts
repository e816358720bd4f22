import { expect, it, vi } from 'vitest'
import { orderProject } from '@/testing/orderProject'
import { syncFully, taskRequest, valueOf } from '../cloud/cloudSteps'
import { useCloud, useSignedInProgram } from '../cloud/liveCloud'
import {
  openTaskRow,
  role,
  roleGone,
  roleText,
  submitLogin,
  typeInRole,
} from '../harness/cloudScreens'
import { clickRole, stripMessage } from '../harness/controlBar'
import { pressCtrl, shownFile } from '../harness/mainWindow'
import { typeInCell } from '../harness/sheet'
import { PRINTER } from '../printing/openShop'
import { shownText, usePrintPoint } from './printPoint'

vi.setConfig({ testTimeout: 180_000 })

it('a new print operator gets a task, prints it offline and is stopped by its withdrawal', async () => {
  const cloud = await useCloud()
  cloud.logins.account('brenvik-print').mustChangePassword = true
  const point = await usePrintPoint(cloud)
  const [first, office] = await Promise.all([
    point.start(),
    useSignedInProgram(cloud, 'brenvik-admin'),
  ])
  await clickRole(first.page, 'cloud-login-button')
  await submitLogin(first.page, 'brenvik-print')
  await typeInRole(first.page, 'cloud-password-new', 'first-own-2')
  await typeInRole(first.page, 'cloud-password-confirm', 'first-own-2')
  await clickRole(first.page, 'cloud-password-submit')
  await roleText(first.page, 'cloud-task-dialog')
  expect(cloud.logins.account('brenvik-print').password).toBe('first-own-2')

  const admin = office.api.cloud
  const project = orderProject([['羽绒服', 'SKU-1001', '']])
  const { task, link } = valueOf(await admin.publish(taskRequest(project)))
  await syncFully(first.api.cloud)
  await roleText(first.page, 'cloud-task-new')
  await openTaskRow(first.page, task.name)
  await shownFile(first.page, task.name)

  const outage = cloud.goOffline()
  await first.program.killHard()
  const { page, api } = await point.start()
  await shownText(page, 'SKU-1001')
  await typeInCell(page, 'C', 2, '7')
  await clickRole(page, 'start-print')
  expect(await point.printed()).toEqual(['SKU-1001 PRINT 1,7'])
  await stripMessage(page, 'completed')
  expect(await roleText(page, 'cloud-pending-total')).toMatch(/1 条/)
  await pressCtrl(page, 's')
  await shownFile(page, task.name)

  outage.end()
  expect(await syncFully(api.cloud)).toMatchObject({ pendingRecords: 0 })
  expect(valueOf(await admin.listPrintRecords(task.id)).items).toMatchObject([
    { submittedPieces: 7 },
  ])

  project.sheet.rows[0]!.cells[1] = 'SKU-2002'
  const revised = taskRequest(project, { existingTaskId: task.id, expectedRevision: 1 })
  valueOf(await admin.publish({ ...revised, link }))
  await syncFully(api.cloud)
  await shownText(page, '资料第 2 版')
  await typeInCell(page, 'C', 2, '2')
  await clickRole(page, 'cloud-task-switch')
  expect(await roleText(page, 'cloud-switch-confirm')).toContain('已经打过的 7 张不会从里面扣掉')
  await clickRole(page, 'cloud-switch-confirm-confirm')
  await roleGone(page, 'cloud-task-banner')
  await shownText(page, 'SKU-2002')

  await typeInCell(page, 'C', 2, '6')
  expect(await roleText(page, 'cloud-task-surplus')).toBe(
    '这个任务预填 12 张，已经打了 7 张。现在开始会再打 6 张。',
  )
  valueOf(await admin.revokeTask(task.id))
  await syncFully(api.cloud)
  expect(await roleText(page, 'cloud-task-banner')).toBe(
    '办公室已撤回这个任务，不能再打印。 有疑问请联系办公室。',
  )
  await page.waitForSelector(`${role('start-print')}:disabled`)
  const size = { width: 50_000, height: 30_000 }
  expect(await api.print.printRaster('<p>', PRINTER, size, [1])).toMatchObject({
    failureReason: expect.stringContaining('办公室已撤回这个任务'),
  })
  expect(point.gate.batchCount()).toBe(1)
})
