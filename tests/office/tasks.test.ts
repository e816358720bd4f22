import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { utils, write } from '@e965/xlsx'
import type { Page } from 'puppeteer-core'
import { expect, it, vi } from 'vitest'
import { scene } from '@/config/scene'
import { parseDatasetSnapshot } from '@/core/cloudPackages/datasetSnapshot'
import { indexToColumnKey } from '@/core/document/columnKeys'
import { ORDER_COLUMNS, orderProject } from '@/testing/orderProject'
import { scratchFolder } from '@/testing/scratchFolder'
import { cloudErrorText, cloudGenericError } from '@/utils/errorMessages'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { signIn, syncFully, valueOf } from '../cloud/cloudSteps'
import { useCloud } from '../cloud/liveCloud'
import { useClient } from '../cloud/useClient'
import {
  chooseCloudMenu,
  openTaskRow,
  role,
  roleGone,
  roleShows,
  roleText,
  signInOnScreen,
  typeInRole,
} from '../harness/cloudScreens'
import { clickRole } from '../harness/controlBar'
import { shownText } from '../harness/previewWindow'
import { dropFile, typeInCell } from '../harness/sheet'
import { usePrintPoint } from '../workingCopies/printPoint'
import { chooseOption, roleTexts, tickPoint, useOffice } from './officeScreens'

vi.setConfig({ testTimeout: 240_000 })

const texts = scene.cloud.publish
const UNREACHABLE = '连不上专业版服务器。请检查这台电脑能不能上网，再试一次。'
const ROWS = [
  ['羽绒服', 'SKU-1001', '3'],
  ['衬衫', 'SKU-1002', '2'],
]

async function importWorkbook(page: Page, rows: string[][]): Promise<void> {
  const workbook = utils.book_new()
  utils.book_append_sheet(workbook, utils.aoa_to_sheet([ORDER_COLUMNS, ...rows]), '订单')
  const path = join(scratchFolder(), '订单.xlsx')
  writeFileSync(path, write(workbook, { type: 'buffer' }))
  await dropFile(page, path)
  await clickRole(page, 'import-start')
  await page.waitForSelector(role('import-report-dialog'))
  await page.keyboard.press('Escape')
}

it('the ticked rows of a workbook are published, printed offline and scanned, and the office sees it', async () => {
  const cloud = await useCloud()
  const { start, printed } = await usePrintPoint(cloud)
  const [{ page: office, api: officeApi }, point] = await Promise.all([
    useOffice(cloud, orderProject([])),
    start(),
  ])
  await importWorkbook(office, [['长裤', 'SKU-1000', '9'], ...ROWS])
  await office.locator(`[data-role="grid-index"] [data-row="1"] ${role('row-check')}`).click()
  await chooseCloudMenu(office, 'cloudPublish')
  await typeInRole(office, 'cloud-publish-name', '秋季第 2 批')
  await tickPoint(office, MOCK_IDS.factoryA)
  await clickRole(office, 'cloud-publish-submit')
  expect(await roleText(office, 'cloud-publish-success')).toBe('已发布给 1 个打印点')
  await clickRole(office, 'cloud-publish-cancel')

  await signInOnScreen(point.page, 'brenvik-print')
  await syncFully(point.api.cloud)
  const outage = cloud.goOffline()
  await openTaskRow(point.page, '秋季第 2 批')
  await clickRole(point.page, 'start-print')
  expect(await printed()).toEqual(['SKU-1001 PRINT 1,3', 'SKU-1002 PRINT 1,2'])
  await clickRole(point.page, 'direct-print-scan-check')
  await point.page.waitForSelector(`${role('scan-check-input')}:focus`)
  await point.page.keyboard.type('SKU-1001\nSKU-9999\n')
  await shownText(point.page, 'scan-check-summary', '已核对 2 张，通过 1 张，失败 1 张')
  await clickRole(point.page, 'scan-check-close')
  expect(cloud.team.records.size).toBe(0)

  outage.end()
  await expect
    .poll(async () => {
      await syncFully(point.api.cloud)
      return [...cloud.team.records.values()].map(({ record }) => record.scanCheck?.checkedPieces)
    })
    .toEqual([2])
  // The office's list, too, holds the tasks of its last sync.
  await syncFully(officeApi.cloud)
  await chooseCloudMenu(office, 'cloudTasks')
  await openTaskRow(office, '秋季第 2 批')
  expect(await roleText(office, 'cloud-progress-overview')).toMatch(
    /^预填张数 5 已打张数 5 其中补打 0 最近打印 \d{4}-/,
  )
  expect(await roleText(office, 'cloud-progress-summaries')).toBe(
    '按打印点 城东制衣厂 5 张 按打印员 打印员 5 张 按任务版本 第 1 版 5 张',
  )
  await clickRole(office, 'cloud-progress-failures')
  expect(await roleTexts(office, 'cloud-progress-record')).toEqual([
    expect.stringMatching(/^打印员 城东制衣厂 .* 5 张 1\/2 通过 SKU-9999 · 不在本批$/),
  ])

  // Neither a failed load nor a late answer puts one task's figures under another's name.
  cloud.disturb('getTaskProgress', { status: 500, times: 1 })
  await chooseOption(office, 'cloud-progress-task', '待打印任务')
  expect(await roleText(office, 'cloud-progress-error')).toBe(cloudGenericError)
  expect(await office.$$(`${role('cloud-progress-overview')}, [role="table"]`)).toEqual([])
  const late = cloud.disturb('getTaskProgress', { stall: 'after', times: 1 })
  await chooseOption(office, 'cloud-progress-task', '秋季第 2 批')
  await late.reached
  cloud.disturb('listTaskPrintRecords', { cut: 'before' })
  await chooseOption(office, 'cloud-progress-task', '已有新修订任务')
  expect(await roleText(office, 'cloud-progress-error')).toBe(UNREACHABLE)
  late.end()
  await office.evaluate((id) => api.cloud.getProgress(id), MOCK_IDS.taskNew)
  expect(await roleText(office, 'cloud-progress-overview')).toContain('预填张数 12 已打张数 0')
  await clickRole(office, 'cloud-progress-close')

  // The order of the next day goes out beside it, whatever it is called.
  await typeInCell(office, 'C', 3, '4')
  await chooseCloudMenu(office, 'cloudPublish')
  await typeInRole(office, 'cloud-publish-name', '秋季第 2 批')
  await tickPoint(office, MOCK_IDS.factoryA)
  await clickRole(office, 'cloud-publish-submit')
  await roleText(office, 'cloud-publish-success')
  const sent = cloud.team.tasks.filter(({ name }) => name === '秋季第 2 批')
  expect(sent.map((task) => [task.status, task.revision, task.plannedPieces])).toEqual([
    ['active', 1, 5],
    ['active', 1, 6],
  ])
})

it('publishing keeps its input through every failure, and reports what it sent', async () => {
  const cloud = await useCloud()
  const project = { ...orderProject(ROWS, ['吊牌', '合格证']), activeTemplateId: 'template_1' }
  const { page } = await useOffice(cloud, project)
  const topOf = () =>
    page.$eval(role('cloud-publish-dialog'), (dialog) => (dialog as HTMLElement).offsetTop)
  const refusal = async () => {
    await clickRole(page, 'cloud-publish-submit')
    const refused = await roleText(page, 'cloud-publish-error')
    // The next click is meant for a box where it was.
    expect(await topOf()).toBe(top)
    return refused
  }
  const line = cloud.goOffline()
  await chooseCloudMenu(page, 'cloudPublish')
  await typeInRole(page, 'cloud-publish-name', '  ')
  expect(await roleText(page, 'cloud-publish-error')).toBe(UNREACHABLE)
  line.end()
  await clickRole(page, 'cloud-publish-submit')
  await page.waitForSelector(role('cloud-publish-point'))
  const top = await topOf()
  expect(await refusal()).toBe(texts.nameRequired)
  await typeInRole(page, 'cloud-publish-name', ' 冬季 ')
  await clickRole(page, 'cloud-publish-printer')
  await tickPoint(page, MOCK_IDS.factoryA)
  expect(await page.$$('input[type="checkbox"][data-role^="cloud"]:checked')).toEqual([])
  expect(await refusal()).toBe(texts.chooseTarget)

  await clickRole(page, 'cloud-publish-qty-blank')
  await tickPoint(page, MOCK_IDS.factoryC)
  expect(await roleText(page, 'cloud-publish-error')).toBe(texts.blankBlocked('青禾针织厂'))
  await page.waitForSelector(`${role('cloud-publish-submit')}:disabled`)
  await tickPoint(page, MOCK_IDS.factoryC)
  await clickRole(page, 'cloud-publish-printer')
  await typeInRole(page, 'cloud-publish-note', '  ')

  for (const [fault, sentence] of [
    [{ status: 500 }, cloudGenericError],
    [{ cut: 'before' }, UNREACHABLE],
    [{ refuse: 'STORAGE_QUOTA_EXCEEDED' }, '团队云端空间已满，请删除不用的模板或联系Brenvik扩容'],
  ] as const) {
    const disturbance = cloud.disturb('createTask', fault)
    expect(await refusal()).toBe(sentence)
    disturbance.end()
  }

  cloud.requests.length = 0
  const late = cloud.disturb('createTask', { twice: 'first', stall: 'after' })
  await page.locator(role('cloud-publish-submit')).click({ count: 2 })
  await late.reached
  await tickPoint(page, MOCK_IDS.factoryB)
  await page.keyboard.press('Escape')
  late.end()
  expect(await roleText(page, 'cloud-publish-success')).toBe('已发布给 1 个打印点')
  expect(cloud.requestsTo('createTask').map(({ body }) => body)).toEqual([
    {
      name: '冬季',
      qtyMode: 'blank',
      plannedPieces: null,
      printConfig: { ...project.printConfig, publicationId: expect.any(String) },
      assignments: [{ printPointId: MOCK_IDS.factoryA, userIds: [MOCK_IDS.printer] }],
      templateVersionId: expect.any(String),
      datasetVersionId: expect.any(String),
    },
  ])
  const sent = cloud.team.tasks.filter(({ name, status }) => name === '冬季' && status === 'active')
  expect(sent.map(({ templateName }) => templateName)).toEqual(['合格证'])
  expect(await page.$(role('cloud-publish-submit'))).toBeNull()
})

it('a designer without the library publishes cloud versions by print point, if he may', async () => {
  const cloud = await useCloud()
  cloud.changeRights('brenvik-design', { 'library.edit': false, 'tasks.publish': false })
  const { page, api } = await useOffice(cloud, orderProject(ROWS), 'brenvik-design')
  await clickRole(page, 'cloud-account-button')
  await page.waitForSelector(
    '[data-action="cloudPublish"][aria-disabled="true"][title*="发布任务"]',
  )
  await page.keyboard.press('Escape')
  cloud.changeRights('brenvik-design', { 'tasks.publish': true })
  await syncFully(api.cloud)
  await chooseCloudMenu(page, 'cloudPublish')
  await chooseOption(page, 'cloud-version-template-version', '第 1 版')
  await chooseOption(page, 'cloud-version-barcode', 'A · 编码')
  expect(await roleText(page, 'cloud-publish-dialog')).toContain(texts.printersUnavailable)
  expect(await page.$(role('cloud-publish-error'))).toBeNull()
  await tickPoint(page, MOCK_IDS.factoryB)
  for (const code of ['NOT_FOUND', 'SCOPE_FORBIDDEN', 'QTY_EDIT_REQUIRED'] as const) {
    cloud.disturb('createTask', { refuse: code, times: 1 })
    await clickRole(page, 'cloud-publish-submit')
    await roleShows(page, 'cloud-publish-error', cloudErrorText(code, 'publish'))
  }
  await clickRole(page, 'cloud-publish-submit')
  await roleText(page, 'cloud-publish-success')
  expect(cloud.requestsTo('createTask').at(-1)?.body).toMatchObject({
    templateVersionId: MOCK_IDS.templateVersion1,
    datasetVersionId: MOCK_IDS.datasetVersion2,
    plannedPieces: null,
    printConfig: { qtyColumnKey: 'B', barcodeColumnKey: 'A', rangeStart: 2, rangeEnd: 4 },
  })
  expect(cloud.requestsTo('createDatasetVersion')).toEqual([])
})

it('20,000 rows by 10 columns arrive cell for cell, as a new revision of the linked task', async () => {
  const cloud = await useCloud()
  const cells = Array.from({ length: 20_000 }, (_, row) =>
    Array.from({ length: 10 }, (__, column) =>
      // Its barcode has to be printable, and the other texts to be hard to pack.
      column === 1 ? `SKU-${row}` : column === 2 ? '1' : `值 "${row}"\\${column}`,
    ),
  )
  const project = orderProject(cells)
  for (let index = ORDER_COLUMNS.length; index < 10; index++) {
    const key = indexToColumnKey(index)
    project.sheet.columns.push({ key, name: key, width: 80, isBlank: false })
  }
  const link = { teamId: MOCK_IDS.team, templateLinks: {}, datasetId: null }
  const linked = { ...project, cloud: { kind: 'publisher', ...link, taskId: MOCK_IDS.taskNew } }
  const { page } = await useOffice(cloud, linked)
  await chooseCloudMenu(page, 'cloudPublish')
  await tickPoint(page, MOCK_IDS.factoryA)
  await clickRole(page, 'cloud-publish-submit')
  await roleText(page, 'cloud-publish-success')
  await clickRole(page, 'cloud-publish-cancel')
  await roleGone(page, 'cloud-publish-dialog')

  const printer = useClient(cloud)
  await signIn(printer, cloud, 'brenvik-print')
  const { manifest, datasetText } = valueOf(await printer.openTask(MOCK_IDS.taskNew))
  expect(manifest.revision).toBe(2)
  expect(parseDatasetSnapshot(datasetText).sheet.rows.map((row) => row.cells)).toEqual(cells)
})
