import { expect, it, vi } from 'vitest'
import { join } from 'node:path'
import { orderProject } from '@/testing/orderProject'
import { scratchFolder } from '@/testing/scratchFolder'
import { cloudSharedTemplatePrintBlocked, cloudSharedTemplateRemoved } from '@/utils/errorMessages'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { revisionRequest, signIn, syncFully, valueOf } from '../cloud/cloudSteps'
import {
  chooseCloudMenu,
  openSharedTemplate,
  role,
  roleGone,
  roleText,
  signInOnScreen,
} from '../harness/cloudScreens'
import { clickRole, stripMessage } from '../harness/controlBar'
import { pressCtrl, projectInPage, shownFile, writeBackup } from '../harness/mainWindow'
import { clickMenuEntry } from '../harness/menus'
import { openPreview, pressCloseButton, windowClosed } from '../harness/previewWindow'
import { readProject } from '../harness/projectFiles'
import { typeInCell } from '../harness/sheet'
import { SHARED_NAME, shownText, useSharedTemplate } from './printPoint'

vi.setConfig({ testTimeout: 180_000 })

const QUESTION = 'cloud-shared-print-prompt'

it('a new revision waits for typed quantities, asks before they are printed and comes after', async () => {
  const { page, publish, printed, gate, cloud, office, id, sync } = await useSharedTemplate()
  await openSharedTemplate(page, SHARED_NAME)
  await typeInCell(page, 'C', 2, '4')
  await publish(2)
  await shownText(page, '共享模板已更新到第 2 版 当前表格里有填了还没打的数量')

  await clickMenuEntry(page, 'printPreview')
  await clickRole(page, `${QUESTION}-cancel`)
  await clickRole(page, 'start-print')
  expect(await roleText(page, QUESTION)).toContain('办公室已发布第 2 版')
  expect(gate.batchCount()).toBe(0)
  await clickRole(page, `${QUESTION}-keep`)
  const switched = shownText(page, `共享模板「${SHARED_NAME}」已自动更新到第 2 版`)
  expect(await printed()).toEqual(['R1-1001 PRINT 1,4'])
  await switched
  await shownText(page, 'R2-1001')
  await sync()
  expect(valueOf(await office.listUsage(id)).items).toMatchObject([
    { revision: 1, submittedPieces: 4 },
  ])

  await typeInCell(page, 'C', 2, '5')
  await publish(3)
  await shownText(page, '当前表格里有填了还没打的数量')
  await clickRole(page, 'start-print')
  await clickRole(page, `${QUESTION}-switch`)
  await shownText(page, '已切换到第 3 版，请核对数量后再打印。')

  await typeInCell(page, 'C', 2, '6')
  await pressCtrl(page, 's')
  await shownFile(page, SHARED_NAME)
  valueOf(await office.setStatus(id, 'disabled'))
  cloud.changeRights('brenvik-print', { 'print.export': true })
  await sync()
  await roleText(page, 'cloud-permission-changed')
  await openSharedTemplate(page, SHARED_NAME)
  const disabled = cloudSharedTemplatePrintBlocked('disabled')
  expect(await roleText(page, 'cloud-shared-banner')).toBe(disabled)
  expect(await roleText(page, 'print-blocked')).toBe(disabled)
  await page.waitForSelector(`${role('start-print')}:disabled`)
  expect(gate.batchCount()).toBe(1)
})

it('a new revision waits until the result of a stopped job was read', async () => {
  const { page, program, printed, office, id, sync } = await useSharedTemplate(undefined, {
    printBatchSize: 10,
    autoClearQtyAfterPrint: false,
  })
  const publish = async (revision: number) => {
    const ordered = orderProject([['羽绒服', `R${revision}-1001`, '30']])
    valueOf(await office.publishRevision(id, revisionRequest(ordered, revision - 1)))
    await sync()
  }
  const publishOver = async (state: string, revision: number) => {
    const result = await stripMessage(page, state)
    await publish(revision)
    await shownText(page, `共享模板已更新到第 ${revision} 版`)
    await sync()
    expect(await stripMessage(page, state)).toBe(result)
    await clickRole(page, 'direct-print-dismiss')
    await shownText(page, `R${revision}-1001`)
  }
  await publish(2)
  await openSharedTemplate(page, SHARED_NAME)
  await clickRole(page, 'start-print')
  await printed(() => clickRole(page, 'direct-print-stop'))
  await publishOver('stopped', 3)

  const preview = await openPreview(program, page)
  await clickRole(preview, 'preview-start-print')
  await printed(() => clickRole(preview, 'preview-print-stop'))
  await stripMessage(page, 'preview-stopped')
  await Promise.all([windowClosed(preview), pressCloseButton(preview)])
  await publishOver('preview-stopped', 4)
})

it('a colleague who takes over is asked for himself whether he prints an old revision', async () => {
  const { cloud, team, page, publish, printed, sync } = await useSharedTemplate('norlune', {
    autoClearQtyAfterPrint: false,
  })
  const member = { localName: 'late', displayName: '晚班', printPointId: MOCK_IDS.factoryA }
  const { user } = valueOf(await team.createUser({ ...member, role: 'printer' }))
  const account = cloud.logins.account(user.loginName)
  account.mustChangePassword = false
  await openSharedTemplate(page, SHARED_NAME)
  await typeInCell(page, 'C', 2, '4')
  await publish(2)
  await clickRole(page, 'start-print')
  await clickRole(page, `${QUESTION}-keep`)
  await printed()
  await stripMessage(page, 'completed')
  await pressCtrl(page, 's')
  await shownFile(page, `共享 - ${SHARED_NAME}.nrlp`)

  await chooseCloudMenu(page, 'cloudLogout')
  await clickRole(page, 'cloud-logout-confirm-confirm')
  await roleGone(page, 'cloud-logout-confirm')
  await signInOnScreen(page, user.loginName, account.password)
  await sync()
  await page.keyboard.press('Escape')
  await openSharedTemplate(page, SHARED_NAME)
  await clickRole(page, 'start-print')
  expect(await roleText(page, QUESTION)).toContain('办公室已发布第 2 版')
})

it('a file on the desktop is recovered, copied before its update and tells of that until it is seen', async () => {
  const first = await useSharedTemplate('norlune')
  first.cloud.changeRights('brenvik-print', { 'print.export': true })
  await first.sync()
  const fileName = `共享 - ${SHARED_NAME}.nrlp`
  const path = join(first.desktop, fileName)
  const firstRow = (file: string) => readProject(file).sheet.rows[0]?.cells.slice(1)
  await openSharedTemplate(first.page, SHARED_NAME)
  await typeInCell(first.page, 'C', 2, '4')
  expect(await writeBackup(first.page)).toBe(true)
  await first.publish(2)
  await first.program.killHard()

  const program = first.launch(path)
  const recovery = await program.dialogs.next()
  recovery.click('恢复')
  const page = await program.mainPage()
  await shownFile(page, `${fileName} *`)
  await shownText(page, '当前表格里有填了还没打的数量')
  await clickRole(page, 'cloud-shared-switch')
  await clickRole(page, 'cloud-shared-switch-confirm-secondary')
  const copy = join(scratchFolder(), 'mine.nrlp')
  const saveDialog = await program.dialogs.next()
  saveDialog.pick(copy)
  expect(await roleText(page, 'cloud-shared-desktop-updated')).toContain('已更新到第 2 版')
  expect([firstRow(copy), firstRow(path)]).toEqual([
    ['R1-1001', '4'],
    ['R2-1001', ''],
  ])
  expect(readProject(copy).cloud).toBeUndefined()

  await Promise.all([page.waitForNavigation(), page.evaluate(() => location.reload())])
  await page.locator(`${role('cloud-shared-desktop-updated')} button`).click()
  await roleGone(page, 'cloud-shared-desktop-updated')
})

it('a colleague saves the desktop file as his own; for somebody else it is a local copy', async () => {
  const { cloud, team, page, api, program, desktop, start } = await useSharedTemplate('norlune')
  const fileName = `共享 - ${SHARED_NAME}.nrlp`
  const path = join(desktop, fileName)
  const member = { localName: 'late', displayName: '晚班', printPointId: MOCK_IDS.factoryA }
  const { user } = valueOf(await team.createUser({ ...member, role: 'printer' }))
  cloud.logins.account(user.loginName).mustChangePassword = false
  await openSharedTemplate(page, SHARED_NAME)
  await signIn(api.cloud, cloud, user.loginName)
  await program.killHard()

  const late = await start(path)
  await typeInCell(late.page, 'C', 2, '9')
  await shownFile(late.page, `${fileName} *`)
  await pressCtrl(late.page, 's')
  await shownFile(late.page, fileName)
  expect(readProject(path).cloud).toMatchObject({ userId: user.id })
  await signIn(late.api.cloud, cloud, 'brenvik-design')
  await late.program.killHard()

  const designer = await start(path)
  await shownFile(designer.page, '未命名.nrlp *')
  expect(await projectInPage(designer.page)).not.toHaveProperty('cloud')
})

it.each([
  { brand: 'brenvik', name: SHARED_NAME, reason: cloudSharedTemplatePrintBlocked('removed') },
  {
    brand: 'norlune',
    name: `「共享 - ${SHARED_NAME}.nrlp」没有打开。`,
    reason: cloudSharedTemplateRemoved,
  },
] as const)(
  'whoever was taken off the recipients of a shared template reads so at the next start ($brand)',
  async ({ brand, name, reason }) => {
    const second = brand === 'norlune' ? brand : undefined
    const { page, program, start, office, id, sync } = await useSharedTemplate(second)
    await openSharedTemplate(page, SHARED_NAME)
    valueOf(await office.setRecipients(id, [{ printPointId: MOCK_IDS.factoryB }]))
    await sync()
    await program.killHard()
    const next = await start()
    await syncFully(next.api.cloud)
    await shownText(next.page, name)
    await shownText(next.page, reason)
  },
)
