import { expect, it } from 'vitest'
import { shallowReactive } from 'vue'
import { createEmptyProject } from '@/core/document/fillDefaults'
import type { PrintLog, Template } from '@/core/document/records'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { createReprintSnapshot } from './reprintSnapshot'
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
  multiTemplateMode: 'row' as const,
  submissionOrder: ['a', 'b'].flatMap((rowId) =>
    ['tag', 'card'].map((templateId) => ({
      rowId,
      templateId,
      pieceCount: rowId === 'a' ? 2 : 3,
    })),
  ),
  plannedPieces: 10,
}

function draftOf(more: Partial<PrintLog>, current = templates, restOf?: string[]) {
  const log = loggedJob(more)
  const subject = { log, logs: [log], rows, columns, templates: current, restOf }
  const reactive = shallowReactive(subject)
  return { subject: reactive, ...useReprintDraft(reactive) }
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
    newPieces: [[2]],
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
  { typed: '20', rest: { quantity: 20, piecesBefore: 10, newPieces: [20] } },
  { typed: '5', rest: { quantity: 5, piecesBefore: 10, newPieces: [5] } },
  { typed: '24', rest: { quantity: 24, piecesBefore: 6, newPieces: [20] } },
  { typed: '31', rest: { quantity: 31, piecesBefore: 0, newPieces: [20] } },
])('prints $typed labels where 20 of 30 are left', ({ typed, rest }) => {
  const draft = draftOf({ rowIds: ['a'], rowQuantities: [30], submittedPieces: 10 })
  draft.selectUnsubmitted()
  draft.setQuantity('a', typed)
  expect(draft.request.value?.selections).toEqual([{ rowId: 'a', ...rest }])
})

it('repeats a row that is ticked by hand from its first label', () => {
  const draft = draftOf({ rowIds: ['a'], rowQuantities: [10], submittedPieces: 6 })
  draft.tick('a', true)
  const wanted = { rowId: 'a', quantity: 10, piecesBefore: 0, newPieces: [4] }
  expect(draft.request.value?.selections).toEqual([wanted])
})

it.each([
  { name: 'all templates in their order', current: templates, printed: ['tag', 'card'] },
  { name: 'the first that is left', current: templates.slice(0, 1), printed: ['card'] },
])('of a job with two templates prints $name', ({ current, printed }) => {
  const draft = draftOf({ ...BOTH, submittedPieces: 10 }, current)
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
  { name: 'both templates lack the same labels', sent: 4, templateId: null, left: [3, 0, [3, 3]] },
  { name: 'the first lacks fewer', sent: 5, templateId: 'tag', left: [2, 1, [2]] },
  { name: 'only the other lacks any', sent: 8, templateId: 'card', left: [2, 1, [2]] },
])('leads to a rest when $name', ({ sent: submittedPieces, templateId, left }) => {
  const allTemplates = templateId === null
  const draft = draftOf({ ...BOTH, submittedPieces }, templates, ['tag', 'card'])
  const { selections = [], ...request } = draft.request.value ?? {}
  const byHand = draftOf({ ...BOTH, submittedPieces })
  byHand.selectUnsubmitted()
  expect(byHand.request.value).toMatchObject({ selections, allTemplates })
  expect(request).toMatchObject({ allTemplates, templateId: templateId ?? 'tag' })
  expect(selections.map(({ rowId }) => rowId)).toEqual(['b'])
  const [ofRow] = selections
  expect([ofRow?.quantity, ofRow?.piecesBefore, ofRow?.newPieces]).toEqual(left)
})

it('names what templates still lack that do not print with the rest of another', () => {
  const draft = draftOf({ ...BOTH, submittedPieces: 5 }, templates, ['tag', 'card'])
  const { laterTemplates, templateId, mode } = draft
  expect(laterTemplates.value).toEqual([{ name: 'card', pieces: 3 }])
  templateId.value = 'card'
  expect(laterTemplates.value).toEqual([{ name: 'tag', pieces: 2 }])
  mode.value = 'all'
  expect(laterTemplates.value).toEqual([])
  expect(draftOf({ ...BOTH, submittedPieces: 5 }).laterTemplates.value).toEqual([])
})

it('leads to the rest of the template alone that is wanted', () => {
  const draft = draftOf({ ...BOTH, submittedPieces: 4 }, templates, ['card'])
  expect(draft.request.value).toMatchObject({
    allTemplates: false,
    templateId: 'card',
    selections: [{ rowId: 'b', quantity: 3, newPieces: [3] }],
  })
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
    rows: rows.map((row) => ({ ...row, cells: [...row.cells, row.id === 'b' ? '3.0' : '0双'] })),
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
    expect(snapshot?.sheet.rows.map(({ cells }) => cells[1])).toEqual(['2双', '3.0'])
  }
})
