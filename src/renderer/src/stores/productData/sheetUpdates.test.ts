import { describe, expect, it, onTestFinished, vi } from 'vitest'
import { jobResult } from '@bridge/testing/jobResult'
import { productTexts } from '@/config/productTexts'
import { columnsRead } from '@/core/document/columnBinding'
import { dataSourceMessages } from '@main/services/productData/dataSourceError'
import { conflictKey } from '@/core/productData/applyPlan'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { bookJob } from '@/stores/print/bookJob'
import { usePreviewLinkStore } from '@/stores/preview/previewLinkStore'
import { useReprintStore } from '@/stores/printLog/reprintStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useActivityStore } from '@/stores/ui/activityStore'
import { garment, garments, LABELS, PRICE, QUANTITY, SKU } from '@tests/productData/catalogue'
import { refuse, send, stallInBody } from '@tests/productData/productServer'
import { openProducts } from './testing/openProducts'

vi.hoisted(() => vi.stubEnv('VELMORA_BRAND', 'norlune'))
vi.setConfig({ testTimeout: 30_000 })

const NO_CHOICES = new Map()
const priced = (retail_price: string, count = 4) =>
  garments(count).map(({ sku }) => ({ sku, retail_price }))

describe('an update', () => {
  it('takes what only the source changed, and of a conflict what the user chooses', async () => {
    const { server, sheet, products, load, column, ticks } = await openProducts()
    await load(['1070000'])
    sheet.setCells([1, 2].map((rowIndex) => ({ rowIndex, colIndex: PRICE, value: '特价' })))
    sheet.setCell(0, 1, '我的品名')
    server.put(...priced('259', 3), { sku: '1070000-0', print_qty: '9' })
    server.put({ ...garment(0), sku: 'new', print_qty: '5' }, { ...garment(4), sku: 'elsewhere' })
    server.remove('1070000-3')
    await products.check()
    expect(products.banner).toEqual({ modified: 3, added: 1, removed: 1 })

    const choices = new Map([[conflictKey(sheet.rows[2]!.id, 'retailPrice'), 'remote' as const]])
    expect((await products.apply(choices)).message).toBe(
      '已应用：修改 3 行，新增 1 行，取消勾选 1 行，保留你改的 1 处。',
    )
    expect([column(PRICE), column(QUANTITY), column(1)[0], ticks()]).toEqual([
      ['259', '特价', '259', '199', '199'],
      ['1', '1', '1', '1', '5'],
      '我的品名',
      '✓✓✓··',
    ])
    expect(products.diff?.isEmpty).toBe(true)
  })

  it('makes old what the preview has taken before, when it changes the sheet', async () => {
    const { server, products, load } = await openProducts()
    await load(['1070000'])
    const { createPreviewSnapshot } = usePreviewLinkStore()
    const counts = [createPreviewSnapshot().productUpdates]
    for (const price of ['199', '259']) {
      server.put(...priced(price))
      await products.check()
      await products.apply(NO_CHOICES)
      counts.push(createPreviewSnapshot().productUpdates)
    }
    expect(counts).toEqual([0, 0, 1])
  })

  it('can be taken in part, or ignored until the next version', async () => {
    const { server, products, load, column } = await openProducts()
    await load(['1070000'])
    server.put(...priced('259'))
    await products.check()
    await products.apply(NO_CHOICES, new Set(['1070000-1']))
    expect([column(PRICE), products.banner?.modified]).toEqual([['199', '259', '199', '199'], 3])

    products.ignoreCurrent()
    await products.check()
    expect(products.banner).toBeNull()
    server.put({ sku: 'other' })
    await products.check()
    expect(products.banner?.modified).toBe(3)
  })

  it('is on offer again as soon as it is undone, and taken again by a redo', async () => {
    const { server, project, sheet, products, load, column } = await openProducts()
    await load(['1070000'])
    const loaded = project.productLink
    server.put(...priced('259'))
    await products.check()
    await products.apply(NO_CHOICES)
    const applied = project.productLink
    await sheet.undo()
    expect([column(PRICE)[0], project.productLink]).toEqual(['199', loaded])
    await expect.poll(() => products.banner?.modified).toBe(4)
    await sheet.redo()
    expect([column(PRICE)[0], project.productLink]).toEqual(['259', applied])
    await expect.poll(() => products.banner).toBeNull()
  })

  it('unticks what is gone once, and has a new price for it when it comes back', async () => {
    const { server, sheet, products, load, ticks } = await openProducts(garments(2))
    await load(null)
    garments(2).forEach(({ sku }) => server.remove(sku))
    await products.check()
    await products.apply(NO_CHOICES)
    expect(ticks()).toBe('··')
    sheet.setRowChecked(0, true)
    server.put({ sku: 'new' })
    await products.check()
    await products.apply(NO_CHOICES)
    expect([ticks(), products.banner]).toEqual(['✓··', null])

    server.put(...garments(2).map((product) => ({ ...product, retail_price: '259' })))
    await products.check()
    expect(products.banner).toEqual({ modified: 2, added: 0, removed: 0 })
  })

  it('leaves a price that was typed by hand, though the source has had it meanwhile', async () => {
    const { server, sheet, products, load, column } = await openProducts(garments(1))
    await load(null)
    sheet.setCell(0, PRICE, '159')
    for (const price of ['159', '199']) {
      server.put(...priced(price, 1))
      await products.syncNow()
      expect([column(PRICE), products.banner]).toEqual([['159'], null])
    }
  })

  it('knows SKUs that are names of the language, also after the file was saved', async () => {
    const skus = ['__proto__', 'constructor']
    const { server, page, project, products, load, column } = await openProducts([
      { sku: '__proto__' },
    ])
    await load(null)
    page.choose(page.path('a.nrlp'))
    await project.save()
    await project.openProject(page.path('a.nrlp'))
    server.put(...skus.map((sku) => ({ sku, retail_price: '5' })))
    await products.syncNow()
    await products.apply(NO_CHOICES)
    expect([column(SKU), column(PRICE)]).toEqual([skus, ['5', '5']])
    expect(Object.keys(project.productLink?.baseline ?? {})).toEqual(skus)
  })

  it('unticks in one step, so that its cells can be undone', async () => {
    const { server, sheet, products, load, column, ticks } = await openProducts(garments(61))
    await load(null)
    const skus = garments(61).map(({ sku }) => sku)
    server.put(...priced('259', 1))
    skus.slice(1).forEach(server.remove)
    await products.check()
    await products.apply(NO_CHOICES)
    expect(ticks()).toBe(`✓${'·'.repeat(60)}`)

    for (let step = 0; step < 2; step++) await sheet.undo()
    expect([column(PRICE)[0], ticks()]).toEqual(['199', '✓'.repeat(61)])
  })

  it('leads to each record of rows that are due, those of the current template first, until they are reprinted', async () => {
    const { project, sheet, products, load, ticks } = await openProducts()
    await load(['1070000'])
    const rowIds = sheet.rows.map(({ id }) => id)
    const jobs = [rowIds.slice(0, 2), rowIds.slice(1), rowIds].map((printed, index) =>
      loggedJob({
        id: `job ${index}`,
        templateId: index < 2 ? project.activeTemplateId : 'carton',
        rowIds: printed,
        rowQuantities: printed.map(() => 1),
      }),
    )
    project.printLogs = [...jobs, loggedJob({ rowIds, reprintOf: 'job 0' })]
    const reprintSkus = ['1070000-0', '1070000-1', '1070000-3', 'gone']
    project.setProductLink({ ...project.productLink!, reprintSkus })
    const reprints = [
      { submittedPieces: 0, isUpdate: true },
      { submittedPieces: 2, isUpdate: false },
      { submittedPieces: 2, isUpdate: true },
      { submittedPieces: 1, isUpdate: true },
    ]
    const offered = reprints.map((facts, index) => {
      products.selectReprintRows()
      const { log, rowIds: wanted = new Set() } = useReprintStore().subject!
      const rows = [...wanted].map((rowId) => ({ rowId, qtyCellAtStart: '', plannedPieces: 1 }))
      const reprint = { purpose: 'reprint', reprintOf: log.id, rows, ...facts } as const
      bookJob({ ...jobResult, ...reprint, jobId: `reprint ${index}` }, 'preview')
      return [log.id, ...wanted]
    })
    expect(offered).toEqual([
      ['job 1', rowIds[1], rowIds[3]],
      ['job 1', rowIds[1], rowIds[3]],
      ['job 1', rowIds[1], rowIds[3]],
      ['job 0', rowIds[0]],
    ])
    products.selectReprintRows()
    expect([ticks(), project.productLink?.reprintSkus]).toEqual(['✓✓✓✓', []])
  })

  it.each([
    { name: 'what a job under way prints with the old data', isWaiting: false, due: ['-0', '-1'] },
    { name: 'nothing of a start in the preview, which waits for it', isWaiting: true, due: [] },
  ])('offers for a reprint $name', async ({ isWaiting, due }) => {
    const { server, page, project, sheet, products, load, column } = await openProducts()
    await load(['1070000'])
    const rows = sheet.rows.map(({ id }) => ({ rowId: id, qtyCellAtStart: '1', plannedPieces: 1 }))
    const job = { ...jobResult, rows, plannedPieces: rows.length, loadId: project.loadId }
    await api.print.beginJob(job)
    server.put(...priced('259', 2))
    await products.check()
    const pricesTold: unknown[] = []
    const { updatePreview } = usePreviewLinkStore()
    const tellPreview = () => void updatePreview().then(() => pricesTold.push(column(PRICE)[0]))
    if (isWaiting) page.during('print:rowsInPrint', tellPreview)
    await products.apply(NO_CHOICES)
    expect(pricesTold).toEqual(isWaiting ? ['259'] : [])
    await api.print.endJob(job.jobId, job)
    expect(project.productLink?.reprintSkus).toEqual(due.map((size) => `1070000${size}`))
  })

  it.each([
    ['turns read-only', productTexts.applyBlocked],
    ['is in a long undo', productTexts.applyFailed],
  ])('offers its new rows again when the sheet %s', async (state, message) => {
    const { server, project, sheet, products, load } = await openProducts(garments(2000))
    await load(null)
    sheet.clearCells([{ startRowIndex: 0, endRowIndex: 1999, startColIndex: 0, endColIndex: 4 }])
    server.put({ sku: 'new' })
    await products.check()
    const link = project.productLink
    const applied = products.apply(NO_CHOICES)
    if (state === 'turns read-only') sheet.setEditPolicy({ readOnly: true, qtyEditable: true })
    vi.useFakeTimers({ toFake: ['performance'] })
    onTestFinished(() => void vi.useRealTimers())
    // As on a slow computer: each batch uses up its time.
    const undone = sheet.undo(() => vi.advanceTimersByTime(100))
    expect(await applied).toEqual({ ok: false, message })
    await undone
    expect(project.productLink).toBe(link)
  })
})

describe("the link's columns", () => {
  it('follow insertions and deletions, and their undo and redo', async () => {
    const { server, project, sheet, products, load, column } = await openProducts()
    await load(['1070000'])
    const keys = () =>
      `${project.productLink?.columnKeys.color}${project.productLink?.columnKeys.retailPrice}`
    const seen = [
      () => sheet.insertColumns(0, 2),
      () => sheet.deleteColumns([4]),
      () => sheet.undo(),
      () => sheet.undo(),
      () => sheet.redo(),
      () => sheet.redo(),
    ].map((step) => step() && keys())
    expect(seen).toEqual(['EK', '-J', 'EK', 'CI', 'EK', '-J'])

    server.put({ sku: '1070000-0', retail_price: '259', color: '红' })
    await products.check()
    await products.apply(NO_CHOICES)
    expect(column(PRICE + 1)[0]).toBe('259')
    expect(sheet.rows[0]?.cells).not.toContain('红')
  })

  it('follow an overwriting import by name, and stay in the project when the load is undone', async () => {
    const { project, sheet, load } = await openProducts()
    await load(null)
    const loaded = project.productLink
    sheet.importRows('overwrite', ['备注', ' 零售价', 'SKU号'], [['', '', '']])
    expect(project.productLink?.columnKeys).toMatchObject({
      styleNo: '-',
      retailPrice: 'B',
      sku: 'C',
    })
    await sheet.undo()
    expect(project.productLink).toEqual(loaded)
    await sheet.undo()
    expect(new Set(Object.values(project.productLink?.columnKeys ?? {}))).toEqual(new Set('-'))
    await sheet.redo()
    expect(project.productLink).toEqual(loaded)
  })
})

describe('a load', () => {
  it('appends under the names that the user gave, and widens the scope', async () => {
    const { project, sheet, load, column } = await openProducts()
    await load(['1070000'])
    sheet.setColumnName(PRICE, '吊牌价')
    await load(['1070001'], 'append')
    expect([sheet.columns.length, column(PRICE)]).toEqual([13, Array(8).fill('199')])
    expect(project.productLink?.scopeStyleNos).toEqual(['1070000', '1070001'])
  })

  it('of products that the sheet has already leaves the old rows their new price to take', async () => {
    const { server, products, load, column } = await openProducts(garments(4))
    await load(null)
    server.put(...priced('259'))
    await products.check()
    await load(null, 'append')
    expect(products.banner?.modified).toBe(4)
    await products.apply(NO_CHOICES)
    expect(column(PRICE)).toEqual(Array(8).fill('259'))
  })

  it('that is undone gives back the link of the sheet before it', async () => {
    const { server, project, sheet, products, load } = await openProducts()
    await load(['1070000'])
    const before = project.productLink
    await load(['1070001'])
    server.put(...priced('259'), { ...garment(0), sku: 'new' })
    await products.check()
    expect(products.banner).toBeNull()
    await sheet.undo()
    expect(project.productLink).toEqual(before)
    await expect.poll(() => products.banner).toEqual({ modified: 4, added: 1, removed: 0 })
  })

  it('over the same products keeps their rows, and names those that were printed before', async () => {
    const { server, project, sheet, products, load, column } = await openProducts()
    await load(['1070000'])
    const rowIds = () => sheet.rows.map(({ id }) => id)
    const before = rowIds()
    const printed = before.slice(0, 2)
    project.printLogs = [loggedJob({ rowIds: printed, rowQuantities: [2, 3] })]
    server.remove('1070000-0')
    server.put(...priced('259', 3).slice(1))
    await products.syncNow()
    await load(null)
    expect([rowIds().slice(0, 3), column(PRICE).slice(0, 3)]).toEqual([
      before.slice(1),
      ['259', '259', '199'],
    ])
    expect(project.productLink?.reprintSkus).toEqual(['1070000-1'])
  })

  it.each([
    { order: 'an order that is out', due: [] },
    { order: 'a stopped one', submittedPieces: 3 },
    { order: 'one with a row left out', isWhole: false },
    { order: 'one that prints again', isPrinting: true },
  ])(
    'over the products of $order names old prices only while that goes on',
    async ({ submittedPieces = 4, isWhole = true, isPrinting = false, due = ['1070000-0'] }) => {
      const { server, project, sheet, products, load } = await openProducts()
      await load(['1070000'])
      const rowIds = sheet.rows.map(({ id }) => id)
      const rowQuantities = rowIds.map(() => 1)
      project.printLogs = [loggedJob({ rowIds, rowQuantities, plannedPieces: 4, submittedPieces })]
      sheet.setRowChecked(3, isWhole)
      useActivityStore().printSources.add({ isPrinting: () => isPrinting, stop: () => {} })
      server.put(...priced('259', 1))
      await products.syncNow()
      await load(['1070000'])
      expect(project.productLink?.reprintSkus).toEqual(due)
    },
  )

  it("keeps out of the user's column that has a linked one's name", async () => {
    const { project, sheet, load, column } = await openProducts()
    await load(['1070000'])
    sheet.setColumnName(PRICE, '价格')
    sheet.insertColumns(0, 1)
    sheet.setColumnName(0, '价格 ')
    await load(['1070001'], 'append')
    expect(column(0).join('')).toBe('')
    expect([project.productLink?.columnKeys.retailPrice, column(PRICE + 1)[4]]).toEqual([
      'J',
      '199',
    ])
  })

  it('puts appended rows into the linked columns though one of them is gone', async () => {
    const { project, sheet, load, column } = await openProducts()
    await load(['1070000'])
    sheet.deleteColumns([0])
    sheet.setColumnName(PRICE - 1, '吊牌价')
    await load(['1070001'], 'append')
    expect(column(PRICE - 1)).toEqual(Array(8).fill('199'))
    expect(project.productLink?.columnKeys).toMatchObject({ styleNo: 'M', retailPrice: 'H' })
  })

  it('takes labels along to the columns of the loaded products', async () => {
    const { sheet, load } = await openProducts()
    await load(null)
    const templates = useTemplateStore()
    templates.addElement('field', 1, 1, { columnBinding: { columnKey: 'I', columnName: '零售价' } })
    const key = () => columnsRead(templates.activeTemplate!.elements.at(-1)!.source)[0]?.columnKey
    sheet.deleteColumns([0, 1])
    sheet.setColumnName(PRICE - 2, '吊牌价')
    sheet.setColumnName(0, '零售价')
    await load(null)
    expect(key()).toBe('I')
    sheet.undo()
    expect(key()).toBe('G')
  })

  it('links columns that match their labels only when trimmed', async () => {
    const { project, sheet, load } = await openProducts()
    sheet.importRows('overwrite', ['备注', ...LABELS.map((label) => `${label} `)], [])
    expect(await load(null, 'append')).toEqual({ ok: true, rows: 8 })
    expect(project.productLink?.columnKeys).toMatchObject({ styleNo: 'B', company: 'N' })
  })

  it('of recent rows takes only new products, and opens no scope', async () => {
    const { server, products, load, column } = await openProducts()
    await load(['1070000'])
    server.put(...priced('259', 1), garment(8))
    await products.syncNow()
    await products.load({ styleNos: null, suppliers: [] }, 'append', true)
    expect(column(SKU).slice(4)).toEqual(['1070002-0'])
    expect(products.banner).toEqual({ modified: 1, added: 0, removed: 0 })
  })

  it('leaves a project alone that was opened while the rows were read', async () => {
    const { project, sheet, load } = await openProducts()
    const query = api.dataSource.queryRows
    const opened = project.newProject()
    const slowSource = { ...api.dataSource, queryRows: (q: object) => opened.then(() => query(q)) }
    vi.stubGlobal('api', { ...api, dataSource: slowSource })
    expect(await load(null)).toEqual({ ok: false, message: productTexts.loadFailed })
    expect([sheet.totalRows, project.productLink]).toEqual([0, null])
  })
})

it.each([
  [refuse(403), dataSourceMessages.NOT_OFFICE_NETWORK],
  [send({ rows: [{}], next_cursor: null, data_version: 9 }), dataSourceMessages.BAD_RESPONSE],
])('tells why the data may be old until a check succeeds (%#)', async (fault, reason) => {
  const { server, products, load } = await openProducts()
  await load(null)
  server.put(...priced('259'))
  void server.failAfter(2, fault)
  await products.check()
  expect(products.sourceNote).toContain(reason)

  // A cancelled sync is no reason, and no success.
  void server.failAfter(1, stallInBody).then(products.cancelSync)
  expect(await products.syncNow()).toMatchObject({ failure: { code: 'CANCELLED' } })
  expect(products.sourceNote).toContain(reason)
  await products.check()
  expect([products.sourceNote, products.banner?.modified]).toEqual([null, 4])
})
