/*
 * Runs the publish form on an opened project and a stubbed cloud, and looks at the request that
 * reaches the mock or at the error line. `openForm` prepares each test: it opens an order from a
 * file, replaces the global api, makes the form and ticks the one factory. By default `publish`
 * answers that the network is offline, which still records the request.
 */
import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type { PublishRequest } from '@bridge/cloud/publishRecords'
import { scene } from '@/config/scene'
import { parseDatasetSnapshot } from '@/core/cloudPackages/datasetSnapshot'
import type { PrintConfig } from '@/core/document/records'
import { openProjectPage } from '@/stores/project/testing/openProjectPage'
import { orderProject } from '@/testing/orderProject'
import { qtyColumnNotNumeric } from '@/utils/errorMessages'
import type { VersionChoice } from '../content/versionChoice'
import { usePublishForm } from './usePublishForm'

const { publish: texts, publishSource } = scene.cloud
/**
 * Serves as both the name and the id of the template without elements.
 */
const BLANK = '空白'
const FACTORY = { id: 'factory', name: '城东制衣厂', allowQtyEdit: true }

/**
 * One element and one row, so these versions would print; a test sets a count to zero to have them
 * refused.
 */
const STORED_VERSIONS: VersionChoice = {
  extraTemplates: [],
  incompleteExtras: false,
  templateVersionId: 'template',
  templateName: '吊牌',
  templateVersionNo: 1,
  label: { width: 50, height: 30 },
  elementCount: 1,
  datasetVersionId: 'dataset',
  datasetName: '订单',
  datasetVersionNo: 1,
  rowCount: 1,
  columns: [],
  qtyColumnKey: null,
  barcodeColumnKey: null,
}

vi.stubGlobal('__BUILD_DATE__', '')

/** For an order of 1, 2, 4 and 8 pieces, whose first and third row are ticked, and a blank template. */
async function openForm(
  printConfig: Partial<PrintConfig>,
  listUsers: () => Promise<CloudResult<object[]>> = async () => ok([]),
) {
  const { page, project, sheet } = await openProjectPage()
  const order = orderProject(['1', '2', '4', '8'].map((pieces) => ['羽绒服', 'SKU', pieces]))
  // Ticks the rows of 1 and 4 pieces, which makes 5 in the range 'checked'.
  order.sheet.rows.forEach((row, index) => (row.checked = index % 2 === 0))
  Object.assign(order.printConfig, printConfig)
  // Borrows a template from a second order, then gives it an id of its own and takes its elements
  // away.
  order.templates.push(...orderProject([], [BLANK]).templates)
  Object.assign(order.templates[1]!, { id: BLANK, elements: [] })
  await page.put('order.bvkp', JSON.stringify(order))
  await project.openProject(page.path('order.bvkp'))

  const publish = vi.fn(async (_request: PublishRequest) => fail('NETWORK_OFFLINE'))
  const team = { listPrintPoints: async () => ok([FACTORY]), listUsers }
  // Spreads the page's api, so that its other calls go on working and only `publish` and `team`
  // are replaced.
  const value = { ...api, cloud: { ...api.cloud, publish, team } }
  Object.defineProperty(globalThis, 'api', { value, configurable: true })
  const form = usePublishForm()
  // The point can be ticked only after the form has read its lists.
  await expect.poll(() => form.isLoading.value).toBe(false)
  form.targets.togglePoint(FACTORY.id)
  return { form, sheet, project, publish }
}

// Ticked rows give 1 + 4 = 5, and only those two are sent. In the range 'rows', row 3 is the
// second record, so 3 to 4 gives 2 + 4 = 6, yet all four records are sent, because the range
// counts places in the full table.
it.each([
  { rangeMode: 'checked', pieces: 5, quantities: ['1', '4'] },
  { rangeMode: 'all', pieces: 15, quantities: ['1', '2', '4', '8'] },
  { rangeMode: 'rows', pieces: 6, quantities: ['1', '2', '4', '8'] },
] as const)('sends what a range holds: $rangeMode', async ({ rangeMode, pieces, quantities }) => {
  const range = { rangeMode, rangeStart: 3, rangeEnd: 4 }
  const { form, publish } = await openForm(range)
  await form.publish()
  const [{ task, datasetSnapshotText }] = publish.mock.calls[0]!
  // The range goes along unchanged, even where the rows were already cut down to the ticked ones.
  expect(task).toMatchObject({ plannedPieces: pieces, printConfig: range })
  const { rows } = parseDatasetSnapshot(datasetSnapshotText).sheet
  expect(rows.map(({ cells }) => cells[2])).toEqual(quantities)
})

it('names the table after the project, and a task of stored versions after their table', async () => {
  const { form, publish } = await openForm({ rangeMode: 'all' })
  expect(form.taskName.value).toBe('order')
  form.versionChoice.value = STORED_VERSIONS
  form.source.value = 'versions'
  // The suggested name follows the source at once, and choosing versions counts as a change.
  expect([form.taskName.value, form.isChanged.value]).toEqual(['订单', true])
  form.taskName.value = '秋季第 2 批'
  form.source.value = 'project'
  await form.publish()
  // The typed name survives the change of source and goes to the task alone; the table keeps the
  // project's name.
  const [{ task, datasetSnapshotText }] = publish.mock.calls[0]!
  const { name } = parseDatasetSnapshot(datasetSnapshotText).meta
  expect([task.name, name]).toEqual(['秋季第 2 批', 'order'])
})

it('shows the name of what is on its way when another project opens', async () => {
  const { form, project, publish } = await openForm({ rangeMode: 'all' })
  // Opens an empty project while the request is on its way, which must not change the name shown
  // for it.
  publish.mockImplementation(async () => {
    await project.newProject()
    return fail('NETWORK_OFFLINE')
  })
  await form.publish()
  expect([form.taskName.value, publish.mock.lastCall?.[0].task.name]).toEqual(['order', 'order'])
})

it('reads the people again where only they were missing', async () => {
  const people = [{ id: 'operator', role: 'printer', status: 'active' }]
  // Handed out one by one: the first reading, made while the form opens, fails, and the second
  // brings the people.
  const answers = [fail('NETWORK_OFFLINE'), ok(people)]
  const { form, publish } = await openForm({}, async () => answers.shift()!)
  expect(form.error.value).not.toBe('')
  // With the people missing, this call reads them again and sends nothing, so the user can still
  // choose among them.
  await form.publish()
  expect([form.error.value, form.targets.printers.value]).toEqual(['', people])
  expect(publish).not.toHaveBeenCalled()
})

it('lets no order go out under the name that all unsaved projects share', async () => {
  const { form, project, publish } = await openForm({ rangeMode: 'all' })
  // A new project suggests no name, so the form refuses until one is typed.
  await project.newProject()
  await form.publish()
  expect([form.taskName.value, form.error.value]).toEqual(['', texts.nameRequired])
  expect(publish).not.toHaveBeenCalled()
})

it('refuses a task without a row in its range, one of blank labels, and one that no print would start', async () => {
  // The four records are rows 2 to 5, so a range from 6 to 9 holds none of them.
  const { form, sheet, publish } = await openForm({
    rangeMode: 'rows',
    rangeStart: 6,
    rangeEnd: 9,
  })
  const refusal = async () => {
    await form.publish()
    return form.error.value
  }
  expect(await refusal()).toBe(texts.rangeEmpty)
  form.templateId.value = BLANK
  // Choosing another template clears the old refusal, but only once the watchers have run.
  await nextTick()
  expect(form.error.value).toBe('')
  expect(await refusal()).toBe(texts.templateEmpty)
  // Back to the template with elements, or the blank one would be refused before the rows are
  // looked at.
  form.templateId.value = 'template_0'
  sheet.setPrintRange('rows', 2, 3)
  // Counted from zero: the second record, which is row 3 in the message, and its second column.
  // The range 2 to 3 set before holds it.
  sheet.setCell(1, 1, 'A lot of text for 44 mm of label')
  expect(await refusal()).toMatch(
    /^打印点打不出.*第 3 行：Code128 .*「.*」要有 [\d.]+ 毫米宽，而标签只有 50/,
  )
  expect(publish).not.toHaveBeenCalled()
})

// Each case sets one count to zero and leaves the other at one, so that each refusal has a single
// cause.
it.each([
  { elementCount: 0, rowCount: 1, refusal: publishSource.templateVersionEmpty },
  { elementCount: 1, rowCount: 0, refusal: publishSource.versionEmpty },
])('refuses stored versions that print nothing: $refusal', async ({ refusal, ...counts }) => {
  const { form } = await openForm({})
  // The source must be switched too, or the open project would be judged instead of the versions.
  form.source.value = 'versions'
  form.versionChoice.value = { ...STORED_VERSIONS, ...counts }
  await form.publish()
  expect(form.error.value).toBe(refusal)
})

it('takes quantities only from a column that is there, and leaves them blank only in one', async () => {
  // The order has three columns, so 'Z' names none of them.
  const { form, sheet } = await openForm({ qtyColumnKey: 'Z' })
  form.qtyMode.value = 'blank'
  expect(form.blankWarning.value).toBe(texts.blankWithoutColumn)
  form.qtyMode.value = 'dataset'
  await form.publish()
  // The same missing column is only a warning for blank quantities, but a refusal where they come
  // from the table.
  expect(form.error.value).toBe(qtyColumnNotNumeric('Z'))
  form.qtyMode.value = 'blank'
  // C is the third column, which holds the pieces, so the warning goes.
  sheet.setQtyColumn('C')
  expect(form.blankWarning.value).toBe('')
})
