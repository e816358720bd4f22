import { expect, it } from 'vitest'
import { shallowReactive } from 'vue'
import { createEmptyProject } from '@/core/document/fillDefaults'
import type { PrintLog, Template } from '@/core/document/records'
import { labelBalance } from '@/core/printLogs/labelBalance'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { piecePosition } from '@/core/serial/rowOrigin'
import { readSerialReplay } from '@/core/serial/serialConfig'
import { createReprintSnapshot, type ReprintRequest } from './reprintSnapshot'
import { useReprintDraft } from './useReprintDraft'

const project = createEmptyProject()
const columns = [{ key: 'A', name: '条码', width: 90, isBlank: false }]
const rows = ['b', 'x', 'a'].map((id) => ({ id, checked: false, cells: [`SKU-${id}`] }))
const templates = ['card', 'tag'].map((id): Template => ({
  id,
  name: id,
  createdAt: '',
  updatedAt: '',
  elements: [],
}))
const ordinary = {
  sheet: { ...project.sheet, columns, rows },
  printConfig: { ...project.printConfig, rangeMode: 'checked' as const },
  label: project.label,
  template: null,
  loadId: 'load',
}
const BOTH = {
  templates: templates.toReversed(),
  multiTemplateMode: 'template' as const,
  submissionOrder: [],
}

const serialFrom = (pieceOffset: number, today = '2026-10-12') => {
  return { version: 1, today, pieceOffset, rowOffset: 0 }
}

/** What the labels of a reprint count by, and the day where it is another one. */
function numbersIn(request: ReprintRequest | null, printLogs: PrintLog[]) {
  const snapshot = createReprintSnapshot(request!, ordinary, { templates, printLogs })
  const origins = readSerialReplay(snapshot!.printConfig)?.rows ?? []
  return origins.map((origin, index) => {
    const count = Number(snapshot!.sheet.rows[index]?.cells.at(-1))
    return Array.from({ length: count }, (_, place) => {
      const { pieceIndex, today } = piecePosition(origin, place)
      return today ? `${pieceIndex} of ${today}` : pieceIndex
    })
  })
}

function draftOf(more: Partial<PrintLog>, current = templates) {
  const log = loggedJob(more)
  const subject = shallowReactive({
    log,
    rows,
    columns,
    qtyColumnKey: null,
    templates: current,
    balance: labelBalance([log]),
  })
  return { subject, ...useReprintDraft(subject) }
}

it('reprints what a stopped job left, with its numbers and as many labels as the dialog says', () => {
  const serial = { version: 1, today: '2026-10-12', pieceOffset: 100, rowOffset: 7 }
  const rowIds = ['a', 'b', 'x']
  const job = { status: 'stopped', submittedPieces: 3, serial } as const
  const draft = draftOf({ ...job, rowIds, rowQuantities: [2, 3, 0] })
  expect(draft.request.value).toBeNull()
  draft.selectUnsubmitted()
  expect(
    createReprintSnapshot(draft.request.value!, ordinary, { templates, printLogs: [] }),
  ).toMatchObject({
    purpose: 'reprint',
    reprintOf: 'log',
    loadId: 'load',
    rowNumbers: [2],
    template: { id: 'tag' },
    sheet: {
      columns: [{ key: 'A' }, { key: 'B', name: '数量', width: 80 }],
      rows: [{ id: 'b', checked: true, cells: ['SKU-b', '2'] }],
    },
    printConfig: {
      qtyColumnKey: 'B',
      rangeMode: 'all',
      serialReplay: {
        today: '2026-10-12',
        rows: [{ rowId: 'b', pieceStart: 103, pieceSpan: 2, rowIndex: 8 }],
      },
    },
  })
})

it('prints what a lost template has left with the one in its place', () => {
  const [card, tag] = templates as [Template, Template]
  const submissionOrder = ['tag', 'card'].flatMap((templateId) => [
    { rowId: 'a', templateId, pieceCount: 2 },
    { rowId: 'b', templateId, pieceCount: 3 },
  ])
  const both = { ...BOTH, submissionOrder, plannedPieces: 10, submittedPieces: 6 }
  const draft = draftOf(both, [tag, { ...card, id: 'new card' }])
  draft.selectUnsubmitted()
  expect(draft.request.value).toMatchObject({
    templateId: 'new card',
    selections: [
      { rowId: 'a', quantity: 1 },
      { rowId: 'b', quantity: 3 },
    ],
  })
})

it.each([
  ['-3', 0],
  ['2.9', 2],
  ['abc', 0],
])('takes the quantity %s as %i', (typed, quantity) => {
  const draft = draftOf({})
  draft.tick('a', true)
  draft.setQuantity('a', typed)
  expect(draft.request.value?.selections).toMatchObject([{ rowId: 'a', quantity }])
})

it.each([
  { quantity: '4', pieceStart: 6, why: 'the labels that are missing' },
  { quantity: '1', pieceStart: 6, why: 'the first that is missing' },
  { quantity: '5', pieceStart: 0, why: 'the row from its first label' },
])('of a row that got 6 of 10 labels, $quantity are $why', ({ quantity, pieceStart }) => {
  const draft = draftOf({ rowIds: ['a'], rowQuantities: [10], submittedPieces: 6 })
  draft.tick('a', true)
  draft.setQuantity('a', quantity)
  expect(
    createReprintSnapshot(draft.request.value!, ordinary, { templates, printLogs: [] }),
  ).toMatchObject({
    printConfig: { serialReplay: { rows: [{ rowId: 'a', pieceStart }] } },
  })
})

it.each([
  { name: 'all templates in their order', current: templates, printed: ['tag', 'card'] },
  { name: 'the first that is left', current: templates.slice(0, 1), printed: ['card'] },
])('of a job with two templates prints $name', ({ current, printed }) => {
  const draft = draftOf(BOTH, current)
  draft.tick('a', true)
  const snapshot = createReprintSnapshot(draft.request.value!, ordinary, {
    templates: current,
    printLogs: [],
  })
  expect((snapshot?.templates ?? [snapshot?.template]).map((t) => t?.id)).toEqual(printed)
  draft.templateId.value = ''
  expect(draft.request.value).toBeNull()
})

it.each([
  { name: 'both templates', mode: 'all', templateId: 'tag', left: [['b', 2, 1]] },
  { name: 'the one that was done', mode: 'one', templateId: 'tag', left: [['b', 0, 3]] },
  { name: 'the other', mode: 'one', templateId: 'card', left: [['b', 2, 1]] },
] as const)('counts what a stopped job left of $name', ({ mode, templateId, left }) => {
  const order = [
    ['a', 'tag', 2],
    ['a', 'card', 2],
    ['b', 'tag', 3],
    ['b', 'card', 3],
  ] as const
  const submissionOrder = order.map(([rowId, id, pieceCount]) => ({
    rowId,
    templateId: id,
    pieceCount,
  }))
  const stopped = { multiTemplateMode: 'row', plannedPieces: 10, submittedPieces: 8 } as const
  const draft = draftOf({ ...BOTH, ...stopped, submissionOrder })
  draft.selectUnsubmitted()
  draft.mode.value = mode
  draft.templateId.value = templateId
  const { selections = [] } = draft.request.value ?? {}
  expect(selections.map((row) => [row.rowId, row.quantity, row.piecesBefore])).toEqual(left)
})

it('repeats for the office what a reprint was to repeat and has not sent', () => {
  const failed = {
    id: 'again',
    reprintOf: 'log',
    rowIds: ['a'],
    submittedPieces: 0,
    newPieces: [[1]],
  }
  const again = loggedJob({ ...failed, rowQuantities: [3], plannedPieces: 3 })
  const first = loggedJob({ rowIds: ['a'], rowQuantities: [5], submittedPieces: 4 })
  const draft = useReprintDraft({
    rows,
    columns,
    templates,
    qtyColumnKey: null,
    log: again,
    balance: labelBalance([first, again]),
  })
  draft.selectUnsubmitted()
  expect(draft.request.value?.selections).toMatchObject([{ quantity: 3, newPieces: [1] }])
  draft.setQuantity('a', '2')
  expect(draft.request.value?.selections).toMatchObject([{ quantity: 2, newPieces: [0] }])
})

it('names a row that is gone as exactly as its record can', () => {
  const snapshot = { styleCode: '', sku: '' }
  const draft = draftOf({
    rowIds: ['a', 'b', 'c'],
    rowSnapshots: [
      { ...snapshot, rowId: 'a', rowNumber: 2, barcodeValue: 'A1001' },
      { ...snapshot, rowId: 'b', rowNumber: 7, barcodeValue: '' },
    ],
  })
  draft.tick('a', true)
  draft.subject.rows = []
  expect([draft.request.value, ...draft.missingRows.value]).toEqual([
    null,
    '条码「A1001」对应的行已经找不到了。',
    '原表第 7 行已经找不到了。',
    '本批第 3 条记录对应的行已经找不到了。',
  ])
})

it('gives labels that say their quantity the one of that day, also when they are printed a third time', () => {
  const quantities = { ...ordinary.sheet.columns[0]!, key: 'B', name: '数量' }
  const sheet = {
    ...ordinary.sheet,
    columns: [...columns, quantities],
    rows: rows.map((row) => ({ ...row, cells: [...row.cells, row.id === 'b' ? '3.0' : '0'] })),
  }
  const first = loggedJob({ qtyColumnKey: 'B' })
  const again = { ...first, id: 'again', reprintOf: 'log', rowQuantities: [1, 1] }
  for (const log of [first, again]) {
    const draft = draftOf(log)
    draft.tick('a', true)
    draft.tick('b', true)
    const snapshot = createReprintSnapshot(
      draft.request.value!,
      { ...ordinary, sheet, printConfig: { ...ordinary.printConfig, qtyColumnKey: 'B' } },
      { templates, printLogs: [first, again] },
    )
    expect(snapshot?.sheet.rows.map(({ cells }) => cells[1])).toEqual(['2', '3.0'])
  }
})

it('lists first what the office has changed since, and tells of a changed template', () => {
  const job = { rowIds: ['x', 'a', 'b'], rowQuantities: [1, 2, 3], changedRowIds: ['b'] }
  const draft = draftOf({ ...job, changedTemplateIds: ['tag'] })
  expect(draft.listed.value.map(({ rowId, isChanged }) => [rowId, isChanged])).toEqual([
    ['b', true],
    ['x', null],
    ['a', null],
  ])
  expect(draft.templateStatus.value).toBe('modified')
})

it('repeats the numbers of all jobs that have printed a row, also behind one that was stopped', () => {
  const row = { rowIds: ['a'], plannedPieces: 3, submittedPieces: 3 }
  const first = loggedJob({
    ...row,
    id: 'first',
    rowQuantities: [4],
    submittedPieces: 4,
    serial: serialFrom(0, '2026-10-01'),
  })
  const second = loggedJob({ ...row, id: 'second', rowQuantities: [3], serial: serialFrom(9) })
  const draftAfter = (logs: PrintLog[], pieces: number) => {
    const due = [{ rowId: 'a', templateId: 'tag', pieces, text: 'newtext' }]
    const balance = labelBalance(logs)
    const subject = { log: second, rows, columns, qtyColumnKey: null, templates, balance, due }
    return useReprintDraft(shallowReactive(subject)).request.value
  }
  const older = [0, 1, 2, 3].map((number) => `${number} of 2026-10-01`)
  expect(numbersIn(draftAfter([first, second], 7), [first, second])).toEqual([
    [9, 10, 11, ...older],
  ])

  const stopped = loggedJob({
    ...row,
    id: 'stopped',
    reprintOf: 'second',
    rowQuantities: [7],
    submittedPieces: 5,
    labelTexts: ['newtext'],
    newPieces: [[0]],
  })
  const logs = [first, second, stopped]
  expect(numbersIn(draftAfter(logs, 2), logs)).toEqual([older.slice(2)])
})

it('offers behind a job what that has not sent', () => {
  const draft = draftOf({ rowIds: ['a', 'b'], rowQuantities: [4, 4], submittedPieces: 2 })
  draft.selectUnsubmitted()
  const ownJobs = [loggedJob({ reprintOf: 'log', rowQuantities: [2, 4], submittedPieces: 3 })]
  const printed = { templates, printLogs: [], ownJobs }
  expect(createReprintSnapshot(draft.request.value!, ordinary, printed)).toMatchObject({
    sheet: { rows: [{ cells: ['SKU-a', '0'] }, { cells: ['SKU-b', '3'] }] },
    printConfig: { serialReplay: { rows: [{}, { pieceStart: 5 }] } },
    reprinted: { newPieces: [[0, 3]] },
  })
})
