/*
 * Drives an office window, and in places a print point or a further client, against a cloud
 * service that the test can disturb and inspect. The office creates and changes distributions on
 * screen; the checks then read the notices, the requests the service took, or what the print point
 * shows and prints after a sync. Changes don't reach the print point until syncFully has run, so
 * each is followed by it before the other side is looked at. Request lists are emptied just before
 * the step whose requests are counted.
 */
import { randomUUID } from 'node:crypto'
import { rmSync } from 'node:fs'
import type { Page } from 'puppeteer-core'
import { expect, it, vi } from 'vitest'
import { scene } from '@/config/scene'
import { orderProject } from '@/testing/orderProject'
import {
  cloudDistributionErrorText,
  cloudDistributionPublishFailed,
  cloudErrorText,
  cloudGenericError,
  cloudSharedTemplatePrintBlocked,
} from '@/utils/errorMessages'
import type { RouteId } from '@contract/index'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { printRecord, revisionRequest, signIn, syncFully, valueOf } from '../cloud/cloudSteps'
import { useCloud } from '../cloud/liveCloud'
import { useClient } from '../cloud/useClient'
import {
  chooseCloudMenu,
  openSharedTemplate,
  role,
  roleGone,
  roleText,
  typeInRole,
} from '../harness/cloudScreens'
import { clickRole, stripMessage } from '../harness/controlBar'
import { projectInPage } from '../harness/mainWindow'
import { readProject } from '../harness/projectFiles'
import { typeInCell } from '../harness/sheet'
import { shownText, usePrintPoint } from '../workingCopies/printPoint'
import {
  changeDistribution,
  chooseOption,
  openDistribution,
  roleTexts,
  tickPoint,
  useOffice,
} from './officeScreens'

vi.setConfig({ testTimeout: 240_000 })

const { editor, recipients } = scene.cloud.distributions
/**
 * One article with an empty quantity, so the print point has to enter its own.
 */
const ROWS = [['羽绒服', 'SKU-1001', '']]
const FIXTURE = '新收到的共享模板'

/**
 * Toggles the limit, so what a click does depends on the state before it.
 */
function tickLimit(page: Page, limit: string): Promise<void> {
  return page.locator(`[data-limit="${limit}"]`).click()
}

/**
 * The editor has two steps: the form, then a summary from which it is sent. Where the form is
 * refused, this helper can't be used, as there is no submit button to click.
 */
async function submitEditor(page: Page): Promise<void> {
  await clickRole(page, 'cloud-distribution-next')
  await clickRole(page, 'cloud-distribution-submit')
}

it('two templates are distributed and printed, and every change reaches the print point', async () => {
  const cloud = await useCloud()
  const { start, printed } = await usePrintPoint(cloud)
  // The second template is the active one, yet the distribution is expected to carry both.
  const project = { ...orderProject(ROWS, ['吊牌', '合格证']), activeTemplateId: 'template_1' }
  const [{ page: office, path }, { page, api }] = await Promise.all([
    useOffice(cloud, project),
    start(),
  ])
  await chooseCloudMenu(office, 'cloudDistributions')
  await clickRole(office, 'cloud-distributions-create')
  await typeInRole(office, 'cloud-distribution-name', '童装')
  await tickPoint(office, MOCK_IDS.factoryA)
  await submitEditor(office)
  expect(await roleText(office, 'cloud-distributions-notice')).toBe(editor.created('童装'))
  expect(await roleText(office, 'cloud-distribution-facts')).toContain(
    '模板 吊牌（第 1 版） · 50 × 30 mm 合格证（第 1 版）',
  )

  await signIn(api.cloud, cloud, 'brenvik-print')
  await openSharedTemplate(page, '童装')
  // Three pieces, printed with both templates once the second is ticked as well, give the 6 in the
  // print command and in the usage summary.
  await typeInCell(page, 'C', 2, '3')
  await clickRole(page, 'multi-template-trigger')
  await page.locator(`${role('multi-template-panel')} ::-p-text(合格证)`).click()
  await page.keyboard.press('Escape')
  await clickRole(page, 'start-print')
  expect(await printed()).toEqual(['SKU-1001 PRINT 1,6'])
  await stripMessage(page, 'completed')
  // The usage tab counts what the service has received, so the record must have arrived before the
  // tab is opened.
  await expect.poll(() => cloud.team.records.size).toBe(1)
  await clickRole(office, 'cloud-distribution-tab-usage')
  expect(await roleText(office, 'cloud-distribution-usage-summary')).toBe(
    '累计 6 张 按打印点：城东制衣厂 6 按版本：第 1 版 6',
  )

  // The limit was on, since the quantity could be typed above; this click takes it away.
  await changeDistribution(office, 'limits', () => tickLimit(office, 'allowQtyEdit'))
  await syncFully(api.cloud)
  // The typing goes through the same steps as before, but the cell must keep its 0.
  await typeInCell(page, 'C', 2, '9')
  expect((await projectInPage(page)).sheet.rows[0]?.cells[2]).toBe('0')

  // Closes the dialog over the sheet, so that the next text lands in the cell.
  await office.keyboard.press('Escape')
  // Column B feeds the barcode, and this text is too long for it. The revision must be refused
  // with the row named.
  await typeInCell(office, 'B', 2, 'A lot of text for 44 mm of label')
  await openDistribution(office, '童装')
  await clickRole(office, 'cloud-distribution-revise-open')
  await submitEditor(office)
  expect(await roleText(office, 'cloud-distribution-editor-error')).toContain('第 2 行：Code128')
  // The first cancel leads from the summary back to the form, the second closes the editor.
  await clickRole(office, 'cloud-distribution-editor-cancel')
  await clickRole(office, 'cloud-distribution-editor-cancel')
  await roleGone(office, 'cloud-distribution-editor')
  await office.keyboard.press('Escape')
  await typeInCell(office, 'B', 2, 'SKU-2002')
  await openDistribution(office, '童装')
  await clickRole(office, 'cloud-distribution-revise-open')
  await submitEditor(office)
  expect(await roleText(office, 'cloud-distribution-notice')).toBe(editor.revised(2))
  // Publishing a revision has also saved the project, so the file on disk holds the new code.
  expect(readProject(path).sheet.rows[0]?.cells[1]).toBe('SKU-2002')
  await syncFully(api.cloud)
  await shownText(page, 'SKU-2002')

  await changeDistribution(office, 'disable')
  await syncFully(api.cloud)
  expect(await roleText(page, 'cloud-shared-banner')).toBe(
    cloudSharedTemplatePrintBlocked('disabled'),
  )
  await changeDistribution(office, 'enable')
  await syncFully(api.cloud)
  await roleGone(page, 'cloud-shared-banner')
  // The first print point was ticked already, so its click removes it while the second is added.
  // The removed one must then be told so and be unable to print.
  await changeDistribution(office, 'recipients', async () => {
    await tickPoint(office, MOCK_IDS.factoryA)
    await tickPoint(office, MOCK_IDS.factoryB)
  })
  await syncFully(api.cloud)
  expect(await roleText(page, 'cloud-shared-banner')).toBe(
    cloudSharedTemplatePrintBlocked('removed'),
  )
  await page.waitForSelector(`${role('start-print')}:disabled`)
})

it('every change keeps its input through failures, and a double click sends it once', async () => {
  const cloud = await useCloud()
  const { page } = await useOffice(cloud, orderProject(ROWS))
  // The panels for single changes share this button and this error callout; the editor has its own
  // pair.
  const [confirm, error] = ['cloud-distribution-panel-confirm', 'cloud-distribution-error']
  const offline = cloudErrorText('NETWORK_OFFLINE', 'sync')

  /** Answers the one body that the service took. */
  async function disturbed(route: RouteId, button = confirm, callout = error) {
    for (const fault of [{ status: 500 }, { cut: 'before' }] as const) {
      const disturbance = cloud.disturb(route, fault)
      await clickRole(page, button)
      // In a panel the two faults read differently; the editor shows one text for both.
      const ofChange = 'cut' in fault ? offline : cloudGenericError
      expect(await roleText(page, callout), route).toBe(
        button === confirm ? ofChange : cloudDistributionPublishFailed,
      )
      disturbance.end()
    }
    // Drops the two failed attempts, so that the count below covers the double click alone.
    cloud.requests.length = 0
    const late = cloud.disturb(route, { twice: 'second', stall: 'after' })
    await page.locator(role(button)).click({ count: 2 })
    // The service has the request but its answer is held back. This is the moment in which the
    // button must be disabled; ending the disturbance first would leave nothing to observe.
    await late.reached
    await page.waitForSelector(`${role(button)}:disabled`)
    late.end()
    // The button disappears with its panel or editor, which shows that the change was accepted.
    await roleGone(page, button)
    expect(cloud.requestsTo(route), route).toHaveLength(1)
    return cloud.requestsTo(route)[0]?.body
  }
  const inEditor = ['cloud-distribution-submit', 'cloud-distribution-editor-error'] as const
  const open = (panel: string) => clickRole(page, `cloud-distribution-${panel}-open`)

  await chooseCloudMenu(page, 'cloudDistributions')
  // The list of print points fails while the form is being filled in. The message must appear, and
  // the name typed meanwhile must not be lost.
  const line = cloud.disturb('listPrintPoints', { cut: 'before' })
  await clickRole(page, 'cloud-distributions-create')
  await typeInRole(page, 'cloud-distribution-name', ' 童装 ')
  await clickRole(page, 'cloud-distribution-source-versions')
  await chooseOption(page, 'cloud-version-template-version', '第 1 版')
  await page.waitForSelector(`::-p-text(${offline})`)
  // The connection has to be back before the next click, after which the points are expected to
  // appear.
  line.end()
  await clickRole(page, 'cloud-distribution-next')
  await page.waitForSelector(`[data-point-id="${MOCK_IDS.factoryA}"]`)
  // No recipient is ticked yet, so the form stays and says so.
  await clickRole(page, 'cloud-distribution-next')
  expect(await roleText(page, inEditor[1])).toBe(editor.chooseRecipients)
  await tickPoint(page, MOCK_IDS.factoryA)
  // Narrows the print point to a single user, which is why the body below carries userIds.
  await clickRole(page, 'cloud-recipient-printer')
  // The second click of a pair must not act on the step that the first one opened: next may not
  // submit, and cancel may not close the editor. The form is still there afterwards, since next
  // works again.
  await page.locator(role('cloud-distribution-next')).click({ count: 2 })
  await page.locator(role('cloud-distribution-editor-cancel')).click({ count: 2 })
  await clickRole(page, 'cloud-distribution-next')
  expect(await roleText(page, 'cloud-distribution-summary')).toBe(
    '名称 童装 · 将发布为第 1 版 模板 标准标签模板 第 1 版 表格资料 秋季订单资料 第 2 版，3 行 ' +
      '打印配置 数量列 B（数量） · 条码列 A（编码） · 勾选的行 接收方 城东制衣厂：打印员 ' +
      '接收方限制（上限） 城东制衣厂：可改数量 · 不可改表格 · 不可导出 版本说明 无',
  )
  // The name was typed with blanks around it and is sent without them, as are the note, the new
  // name and the reason further down.
  expect(await disturbed('createDistribution', ...inEditor)).toMatchObject({
    name: '童装',
    templateVersionId: MOCK_IDS.templateVersion1,
    recipients: [{ printPointId: MOCK_IDS.factoryA, userIds: [MOCK_IDS.printer] }],
  })

  // The revision names the one it builds on, here 1, by which the service can notice a change made
  // in between.
  await open('revise')
  await typeInRole(page, 'cloud-distribution-note', ' 改版 ')
  await clickRole(page, 'cloud-distribution-next')
  expect(await disturbed('createDistributionRevision', ...inEditor)).toMatchObject({
    expectedRevision: 1,
    note: '改版',
  })
  await open('rename')
  await typeInRole(page, 'cloud-distribution-new-name', ' 女装 ')
  expect(await disturbed('renameDistribution')).toEqual({ name: '女装' })
  // Ticking twice returns to the starting state, so the panel reports that nothing changed.
  await changeDistribution(page, 'limits', async () => {
    await tickLimit(page, 'allowExport')
    await tickLimit(page, 'allowExport')
  })
  expect(await roleText(page, 'cloud-distribution-notice')).toBe(recipients.nothingChanged)
  await open('limits')
  await tickLimit(page, 'allowCellEdit')
  const limits = { allowQtyEdit: true, allowCellEdit: true, allowExport: false }
  expect(await disturbed('setDistributionLimits')).toMatchObject({ limits: [{ limits }] })
  // Clicking the user again lifts the narrowing, so userIds is gone from the body, while the
  // limits set just before are sent along unchanged.
  await open('recipients')
  await clickRole(page, 'cloud-recipient-printer')
  expect(await disturbed('replaceDistributionRecipients')).toEqual({
    recipients: [{ printPointId: MOCK_IDS.factoryA, limits }],
  })
  await open('disable')
  await typeInRole(page, 'cloud-distribution-reason', ' 换季 ')
  expect(await disturbed('disableDistribution')).toEqual({ reason: '换季' })
  // While disabled, the distribution offers enabling but neither a revision nor another disabling.
  expect(await roleText(page, 'cloud-distribution-actions')).toBe(
    '调整接收范围 接收方限制 改名 恢复',
  )
  await open('enable')
  await disturbed('enableDistribution')

  // The button that had the focus is gone, and Escape is still heard.
  await page.keyboard.press('Escape')
  await roleGone(page, 'cloud-distributions-dialog')
})

it("nothing is sent over a colleague's revision, or when the changed file cannot be saved", async () => {
  const cloud = await useCloud()
  const { page, path } = await useOffice(cloud, orderProject(ROWS))
  const colleague = useClient(cloud)
  await signIn(colleague, cloud, 'brenvik-admin')
  // Opened before the colleague publishes, so the page still builds on the older revision when it
  // submits.
  await openDistribution(page, FIXTURE)
  const theirs = revisionRequest(orderProject(ROWS), 1)
  // valueOf unwraps the answer, so the colleague's revision is in place before the office goes on.
  valueOf(await colleague.distributions.publishRevision(MOCK_IDS.distributionNew, theirs))
  await clickRole(page, 'cloud-distribution-revise-open')
  await submitEditor(page)
  expect(await roleText(page, 'cloud-distribution-editor-error')).toBe(
    cloudDistributionErrorText('VERSION_CONFLICT'),
  )

  await page.keyboard.press('Escape')
  await typeInCell(page, 'B', 2, 'SKU-2002')
  await openDistribution(page, FIXTURE)
  await clickRole(page, 'cloud-distribution-revise-open')
  await clickRole(page, 'cloud-distribution-next')
  // Emptied after the form was passed, so that just the requests of the submit remain.
  cloud.requests.length = 0
  // The file is removed between the form and the submit, so saving the project fails at the last
  // step. The error must come before a dataset version is sent, or the service would hold data
  // that no saved file matches.
  rmSync(path)
  await clickRole(page, 'cloud-distribution-submit')
  expect(await roleText(page, 'cloud-distribution-editor-error')).toContain(
    '分发前要先保存当前工程',
  )
  expect(cloud.requestsTo('createDatasetVersion')).toEqual([])
})

it('the form says what keeps a project from being distributed', async () => {
  const cloud = await useCloud()
  // This account is given the right to create and not the one to set limits, which the last part
  // relies on.
  cloud.changeRights('brenvik-design', { 'distributions.create': true })
  // Eleven templates, one over the limit of ten. The first two names differ by a trailing blank
  // and must still count as the same.
  const names = ['吊牌', '吊牌 ', ...Array.from({ length: 9 }, (_, index) => `模板 ${index}`)]
  const { page } = await useOffice(cloud, orderProject([], names), 'brenvik-design')
  const untick = (id: string) => page.locator(`input[data-template-id="${id}"]`).click()
  // Tries to go on and answers the reason given, leaving the form open for the next correction.
  const refusal = async () => {
    await clickRole(page, 'cloud-distribution-next')
    return roleText(page, 'cloud-distribution-editor-error')
  }
  await chooseCloudMenu(page, 'cloudDistributions')
  await clickRole(page, 'cloud-distributions-create')
  expect(await refusal()).toContain('最多带 10 个模板')
  // Ten remain, so the number passes and the equal names come up. Unticking one of those two
  // leaves the missing rows as the last obstacle.
  await untick('template_2')
  expect(await refusal()).toContain('两个都叫「吊牌」')
  await untick('template_0')
  expect(await refusal()).toBe(editor.projectEmpty)

  // Versions need no rows here, and without the right to set limits none are sent.
  await clickRole(page, 'cloud-distribution-source-versions')
  await tickPoint(page, MOCK_IDS.factoryB)
  // The limit is shown as granted but can't be changed by this account.
  await page.waitForSelector('[data-limit="allowQtyEdit"]:checked:disabled')
  await roleText(page, 'cloud-distribution-print-config')
  await submitEditor(page)
  await roleText(page, 'cloud-distributions-notice')
  expect(cloud.requestsTo('createDistribution')[0]?.body).toHaveProperty('recipients', [
    { printPointId: MOCK_IDS.factoryB },
  ])
})

it('distributions are gathered whole, and usage comes page by page', async () => {
  const cloud = await useCloud()
  const { distributions } = cloud.team
  const printer = useClient(cloud)
  await signIn(printer, cloud, 'brenvik-print')
  // One more than the 50 rows of a usage page, so a second page with a single row is needed.
  for (let count = 0; count < 51; count++) {
    await printer.enqueuePrintRecord(printRecord({ distributionId: MOCK_IDS.distributionNew }))
  }
  // The records wait in the client's queue until this sync hands them over; disposing of the
  // client earlier would lose them for the count.
  await syncFully(printer)
  printer.dispose()
  const [first] = distributions
  for (let index = 0; index < 120; index++) {
    // Copies need ids of their own. With 120 of them the list no longer fits in a single answer,
    // and the last, number 119, is found only if the rest was fetched too.
    distributions.push({ ...first!, id: randomUUID(), name: `款 ${index} 号` })
  }
  first!.outOfScopeRecipientCount = 2
  const { page } = await useOffice(cloud, orderProject(ROWS))
  const names = () => roleTexts(page, 'cloud-distribution-row')

  await chooseCloudMenu(page, 'cloudDistributions')
  // The blanks around the search text are ignored, and 119 occurs in one name.
  await typeInRole(page, 'cloud-distributions-search', ' 119 ')
  await expect.poll(names).toEqual([expect.stringMatching(/^款 119 号 第 1 版/)])
  const failing = cloud.disturb('listDistributions', { status: 500 })
  await clickRole(page, 'cloud-distributions-refresh')
  expect(await roleText(page, 'cloud-distributions-error')).toBe(cloudGenericError)
  // A failed refresh shows its error but keeps the list that was there.
  expect(await names()).toHaveLength(1)
  failing.end()
  cloud.requests.length = 0
  // The service now names the same next cursor in its answers. The list must stop after the second
  // request, when the cursor repeats, instead of asking forever.
  cloud.disturb('listDistributions', { rewrite: (answer) => ({ ...answer, nextCursor: '100' }) })
  await clickRole(page, 'cloud-distributions-refresh')
  await roleGone(page, 'cloud-distributions-error')
  expect(cloud.requestsTo('listDistributions')).toHaveLength(2)

  await typeInRole(page, 'cloud-distributions-search', FIXTURE)
  await clickRole(page, 'cloud-distribution-row')
  await clickRole(page, 'cloud-distribution-tab-usage')
  await shownText(page, '另有 2 个接收方不在你的数据范围内')
  // With recipients outside the user's scope no changes are offered, since the user can't see
  // everyone they would affect.
  expect(await page.$(role('cloud-distribution-actions'))).toBeNull()
  await roleText(page, 'cloud-distribution-usage-more')
  // Fails once, so the same button works on the second try. The 50 rows already loaded must
  // survive the failure, and the retry adds the last one.
  cloud.disturb('listDistributionUsage', { status: 500, times: 1 })
  await clickRole(page, 'cloud-distribution-usage-more')
  expect(await roleText(page, 'cloud-distribution-usage-error')).toBe(cloudGenericError)
  expect(await roleTexts(page, 'cloud-distribution-usage-row')).toHaveLength(50)
  await clickRole(page, 'cloud-distribution-usage-more')
  // The button goes away when there is nothing more to load, so waiting for that also makes the
  // count below final.
  await roleGone(page, 'cloud-distribution-usage-more')
  expect(await roleTexts(page, 'cloud-distribution-usage-row')).toHaveLength(51)
  expect(await page.$(role('cloud-distribution-usage-error'))).toBeNull()
})
