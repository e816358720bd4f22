import { expect, it } from 'vitest'
import { ORDER_COLUMNS, orderProject } from '@/testing/orderProject'
import { useReprintStore } from '../printLog/reprintStore'
import { usePrintLogStore } from '../printLog/printLogStore'
import { usePrinterPolicyStore } from '../printerPolicy/printerPolicyStore'
import { useTemplateStore } from '../template/templateStore'
import { createPrintSource } from './createPrintSource'
import { useDirectPrint } from './directPrint'
import { usePrintStore } from './printStore'
import { stoppedJob } from './stoppedJob'
import { openPrintingPage } from './testing/openPrintingPage'

const ORDER = [
  ['a', '1', '12'],
  ['b', '2', '6'],
  ['c', '3', '7'],
]

type Page = Awaited<ReturnType<typeof openPrintingPage>>

/** Ten labels are out. */
async function stopJob(preferences: object, order = ORDER): Promise<Page> {
  const page = await openPrintingPage(orderProject(order, ['吊牌', '洗标']), preferences)
  void useDirectPrint().start()
  const batch = await page.batch(0)
  useDirectPrint().stop()
  await batch.answer()
  return page
}

/** Over its codes, with the same quantities. */
function typeOthers({ sheet }: Page) {
  sheet.setCells(ORDER.map((_, rowIndex) => ({ rowIndex, colIndex: 1, value: `9${rowIndex}` })))
}

function addUrgentRow({ sheet }: Page) {
  sheet.importRows('append', ORDER_COLUMNS, [['d', '4', '25']])
  sheet.setAllChecked(false, [0, 1, 2])
}

function returnToOrder({ sheet }: Page) {
  sheet.setAllChecked(true, [0, 1, 2])
  sheet.setRowChecked(3, false)
}

it('asks before it begins a stopped job anew, and leads to its rest', async () => {
  const { batch, project } = await stopJob({ autoClearQtyAfterPrint: false })
  const direct = useDirectPrint()
  await direct.start()
  expect(direct.concerns).toEqual([
    {
      id: 'stopped-job',
      text: '上次打到一半停了。',
      actions: ['只打剩下的'],
      printText: '从第一张重新打',
    },
  ])
  direct.chooseAction({ concernId: 'stopped-job', action: 0 })
  expect(useReprintStore().subject).toEqual({ log: project.printLogs[0], restOf: ['template_0'] })

  await direct.start()
  void direct.start(direct.closeQuestion())
  expect(await batch(1)).toMatchObject({ pages: ['a'], copies: [10] })
})

it.each<{ name: string; clears?: boolean; change: (page: Page) => unknown; next: object }>([
  {
    name: 'the sheet holds the rest',
    clears: true,
    change: () => {},
    next: { pages: ['a', 'b', 'c'], copies: [2, 6, 2] },
  },
  {
    name: 'one quantity is another',
    change: ({ sheet }) => sheet.setCell(2, 2, '8'),
    next: { pages: ['a'], copies: [10] },
  },
  {
    name: 'the same table is imported over it',
    change: ({ sheet }) => sheet.importRows('overwrite', ORDER_COLUMNS, ORDER),
    next: { pages: ['a'], copies: [10] },
  },
  {
    name: 'other articles stand in its rows',
    change: typeOthers,
    next: { pages: ['a'], copies: [10] },
  },
  {
    name: 'a new order stands below',
    change: ({ sheet }) => sheet.importRows('append', ORDER_COLUMNS, [['d', '4', '4']]),
    next: { pages: ['a'], copies: [10] },
  },
  {
    name: 'only rows without labels are ticked',
    change: ({ sheet }) => sheet.setRowChecked(0, false),
    next: { pages: ['b', 'c'], copies: [6, 4] },
  },
  {
    name: 'a printed row is wanted again',
    change: ({ sheet }) => sheet.setAllChecked(false, [1, 2]),
    next: { pages: ['a'], copies: [10] },
  },
  {
    name: 'the office has withdrawn it',
    change: () => {
      const rights = { isPrinterMode: true, canEditQty: false, canExport: false }
      const content = { kind: 'task', taskId: 'task', revision: 1 } as const
      usePrinterPolicyStore().apply({ ...rights, content, canPrint: false, block: 'revoked' })
    },
    next: { pages: ['a'], copies: [10] },
  },
  {
    name: 'another template is chosen',
    change: () => useTemplateStore().setActiveTemplate('template_1'),
    next: { pages: ['a'], copies: [10] },
  },
  {
    name: 'a template was ticked beside its own',
    change: () => usePrintStore().setSelectedTemplateIds(['template_0', 'template_1']),
    next: { pages: ['a'], copies: [10] },
  },
])('prints on unasked behind a stopped job when $name', async ({ clears, change, next }) => {
  const page = await stopJob({ autoClearQtyAfterPrint: clears === true })
  await change(page)
  void useDirectPrint().start()
  expect(await page.batch(1)).toMatchObject(next)
})

it.each<{ name: string; change: (sheet: Page['sheet']) => unknown }>([
  { name: 'is unticked', change: (sheet) => sheet.setRowChecked(0, false) },
  { name: 'is deleted', change: (sheet) => sheet.deleteRows([0]) },
  { name: 'stands before the range', change: (sheet) => sheet.setPrintRange('rows', 4, 5) },
  { name: 'without labels is unticked', change: (sheet) => sheet.setRowChecked(1, false) },
])('asks for the rest where a row that is through $name', async ({ change }) => {
  const order = [
    ['a', '1', '4'],
    ['b', '2', ''],
    ['c', '3', '9'],
    ['d', '4', '5'],
  ]
  const { project, sheet } = await stopJob({ autoClearQtyAfterPrint: false }, order)
  change(sheet)
  const direct = useDirectPrint()
  await direct.start()
  direct.chooseAction({ concernId: 'stopped-job', action: 0 })
  expect(useReprintStore().subject).toEqual({ log: project.printLogs[0], restOf: ['template_0'] })
})

it.each<{ name: string; begin: (page: Page) => unknown; end: (page: Page) => unknown }>([
  {
    name: 'with another template',
    begin: () => useTemplateStore().setActiveTemplate('template_1'),
    end: () => useTemplateStore().setActiveTemplate('template_0'),
  },
  { name: 'of another row', begin: addUrgentRow, end: returnToOrder },
])('asks for the rest behind an urgent job $name', async ({ begin, end }) => {
  const page = await stopJob({ autoClearQtyAfterPrint: false })
  const direct = useDirectPrint()
  await begin(page)
  void direct.start()
  for (const index of [1, 2, 3]) await (await page.batch(index)).answer()
  await end(page)
  await direct.start()
  direct.chooseAction({ concernId: 'stopped-job', action: 0 })
  const [log] = page.project.printLogs
  expect(useReprintStore().subject).toEqual({ log, restOf: ['template_0'] })
})

it('asks for the begun one of two templates that print alone now, and prints the other unasked', async () => {
  const preferences = { autoClearQtyAfterPrint: false }
  const page = await openPrintingPage(orderProject(ORDER, ['吊牌', '洗标']), preferences)
  usePrintStore().setSelectedTemplateIds(['template_0', 'template_1'])
  usePrintStore().setMultiTemplateMode('template')
  void useDirectPrint().start()
  const batch = await page.batch(0)
  useDirectPrint().stop()
  await batch.answer()

  // As after a restart.
  usePrintStore().setSelectedTemplateIds([])
  await useDirectPrint().start()
  useDirectPrint().chooseAction({ concernId: 'stopped-job', action: 0 })
  expect(useReprintStore().subject?.restOf).toEqual(['template_0'])

  useTemplateStore().setActiveTemplate('template_1')
  void useDirectPrint().start()
  expect(await page.batch(1)).toMatchObject({ pages: ['a'], copies: [10] })
})

it.each([
  { name: 'at once', meanwhile: () => {} },
  {
    name: 'behind an urgent row',
    async meanwhile(page: Page) {
      addUrgentRow(page)
      void useDirectPrint().start()
      for (const index of [3, 4, 5]) await (await page.batch(index)).answer()
      returnToOrder(page)
    },
  },
])('names the template that is missing where the chosen one is through, $name', async (example) => {
  const preferences = { autoClearQtyAfterPrint: false }
  const page = await openPrintingPage(orderProject(ORDER, ['吊牌', '洗标']), preferences)
  usePrintStore().setSelectedTemplateIds(['template_0', 'template_1'])
  usePrintStore().setMultiTemplateMode('template')
  const direct = useDirectPrint()
  void direct.start()
  await (await page.batch(0)).answer()
  await (await page.batch(1)).answer()
  const lastOfFirst = await page.batch(2)
  direct.stop()
  await lastOfFirst.answer()

  // As after a restart.
  usePrintStore().setSelectedTemplateIds([])
  await example.meanwhile(page)
  await direct.start()
  expect(direct.concerns).toMatchObject([{ text: '上次打到一半停了，「洗标」还没有打完。' }])
  direct.chooseAction({ concernId: 'stopped-job', action: 0 })
  expect(useReprintStore().subject?.restOf).toEqual(['template_1'])
})

it.each([
  { name: 'damaged labels', start: {}, more: {} },
  {
    name: 'labels with new prices',
    start: { isUpdate: true },
    more: { rowIds: new Set(['row_0', 'row_1', 'row_2']) },
  },
])('asks before it begins a stopped reprint of $name anew', async ({ start, more }) => {
  const { project } = await stopJob({ autoClearQtyAfterPrint: false })
  const [job] = project.printLogs
  const template = useTemplateStore().activeTemplate
  if (!job || !template) throw new Error('Nothing was printed')
  const source = createPrintSource({ template, label: project.label, selection: null }, 'TSC')
  const reprint = { purpose: 'reprint', reprintOf: job.id, templateId: template.id } as const
  const find = () => stoppedJob({ source, accepted: [], ...reprint, ...start })
  expect(find()).toBeNull()
  const log = { ...job, id: 'again', reprintOf: job.id }
  usePrintLogStore().append(log)
  find()?.actions?.[0]?.run()
  expect(useReprintStore().subject).toEqual({ log, restOf: ['template_0'], ...more })
})
