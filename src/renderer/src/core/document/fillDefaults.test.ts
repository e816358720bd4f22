/*
 * Feeds incomplete, damaged and oversized documents to fillDefaults and checks the project that
 * comes out, the notes on repairs, and the errors for what cannot be repaired. The small helpers
 * collect the notes in a fresh array per call and wrap elements in a document that needs no noted
 * repair itself. Further tests cover the functions that create projects, and the last ones check
 * that huge input is refused with a message of bounded length.
 */
import { describe, expect, it } from 'vitest'
import { createEmptyProject, createSharedLinkProject, fillDefaults } from './fillDefaults'
import { ProjectValidationError } from './validateProject'

const fill = (data: object) => {
  const notes: string[] = []
  return { project: fillDefaults(data, notes), notes }
}
/**
 * Names its own template as active, since a missing id would add a note to those that a test
 * compares.
 */
const withElements = (...elements: unknown[]) => ({
  sheet: {},
  activeTemplateId: 't',
  templates: [{ id: 't', elements }],
})
const fillElements = (...elements: unknown[]) =>
  fill(withElements(...elements)).project.templates[0]?.elements

// A missing rowGap takes the gap, but a stored 0 stays. Halves round differently by field: a
// height of 1.005 becomes 1.01, while a left margin of 4.015 becomes 4.01.
it.each([
  { label: { gap: 3 }, filled: { gap: 3, rowGap: 3 } },
  { label: {}, filled: { width: 45, height: 100, gap: 2, rowGap: 2 } },
  { label: { rowGap: 0 }, filled: { gap: 2, rowGap: 0 } },
  { label: { width: 12.345, height: 1.005 }, filled: { width: 12.35, height: 1.01 } },
  {
    label: { marginTop: -0.125, marginLeft: 4.015 },
    filled: { marginTop: -0.12, marginLeft: 4.01 },
  },
])('fills and rounds the label $label', ({ label, filled }) => {
  expect(fill({ label }).project.label).toMatchObject(filled)
})

it("rejects a template's own label that lacks a field instead of completing it", () => {
  const label = { ...createEmptyProject().label, gap: undefined }
  expect(() => fill({ templates: [{ id: 't', label }] })).toThrow(
    'templates[0].label.gap 缺失；必须是 number',
  )
})

it('makes every row as long as the sheet is wide', () => {
  // The sheet has two columns, so r1 loses its third cell and r2 gets two empty ones.
  const sheet = {
    columns: [{}, { key: 'Z', name: 'SKU' }],
    rows: [{ id: 'r1', cells: ['1', '2', '3'] }, { id: 'r2' }],
  }
  const { project } = fill({ sheet })
  expect(project.sheet).toMatchObject({
    columns: [
      { key: 'A', name: '', width: 65, isBlank: false },
      { key: 'Z', name: 'SKU' },
    ],
    rows: [{ cells: ['1', '2'] }, { checked: false, cells: ['', ''] }],
  })
  // Two rows end at sheetDataRowOffset + 2 - 1, so the 3 holds for an offset of 2.
  expect(project.printConfig.rangeEnd).toBe(3)
})

// Fractions are cut, and 9 is capped at the five columns there are; zero, negative numbers and
// text are dropped.
it.each([
  [2.7, 2],
  [9, 5],
  [-1, undefined],
  [0, undefined],
  ['2', undefined],
])('reads %j frozen columns of 5 as %j', (frozenColumnCount, expected) => {
  const sheet = { frozenColumnCount, columns: [{}, {}, {}, {}, {}], foreign: 1 }
  const filled = fill({ sheet }).project.sheet
  expect(filled.frozenColumnCount).toBe(expected)
  // toBe cannot tell a missing count from one stored as undefined at the end; the last key can.
  expect(Object.keys(filled).at(-1)).toBe(expected ? 'frozenColumnCount' : 'frozenHeader')
})

describe('elements', () => {
  // 18.004 and 18.001 both round to 18 before they are compared, so that box gets no note.
  it.each([
    { box: { width: 18.004, height: 18.001 }, side: 18, notes: [] },
    {
      box: { width: 20, height: 15 },
      side: 15,
      notes: ['二维码「码」宽高不等，已调整为正方形'],
    },
  ])('squares a QR code of $box', ({ box, side, notes }) => {
    const filled = fill(withElements({ id: 'q', type: 'qrcode', name: '码', ...box }))
    expect(filled.notes).toEqual(notes)
    expect(filled.project.templates[0]?.elements[0]).toMatchObject({ width: side, height: side })
  })

  it('adds the styles of its kind, and leaves a kind that it does not know alone', () => {
    const sticker = { id: 's', type: 'sticker', x: 0.123 }
    expect(
      fillElements({ id: 'b', type: 'barcode', barcode: { barHeight: 9.999 } }, sticker),
    ).toEqual([
      expect.objectContaining({
        name: '条码',
        width: 10,
        source: { mode: 'static', prefix: '', suffix: '', emptyBehavior: 'blank', value: '' },
        barcode: expect.objectContaining({ barHeight: 10, symbology: 'code128', fit: 'module' }),
      }),
      sticker,
    ])
  })

  it('drops what has no type and names its place', () => {
    const { project, notes } = fill({
      ...withElements(),
      templates: [
        { id: 't' },
        { id: 'u' },
        { id: 'v', elements: [null, { id: 'a', type: 'rect' }] },
      ],
    })
    expect(notes).toEqual(['templates[2].elements[0].type 缺失，已丢弃该元素'])
    expect(project.templates[2]?.elements.map(({ id }) => id)).toEqual(['a'])
  })

  it('fills sources inside concatenations', () => {
    const source = {
      mode: 'concat',
      parts: [{ kind: 'text' }, { kind: 'variable', source: { mode: 'serial' } }],
    }
    expect(fillElements({ id: 'a', type: 'text', source })?.[0]?.source).toMatchObject({
      parts: [
        { value: '' },
        { source: { start: 1, step: 1, padLength: 0, increment: 'piece', columnKey: '' } },
      ],
    })
  })

  it('refuses sources nested without end instead of exhausting the stack', () => {
    // The chain is built from the inside out in a loop. The expected text matters: a stack
    // overflow would throw as well, but with another message.
    let source: object = { mode: 'batch' }
    for (let depth = 0; depth < 50_000; depth++) {
      source = { mode: 'concat', parts: [{ kind: 'variable', source }] }
    }
    expect(() => fillElements({ id: 'a', type: 'text', source })).toThrow('嵌套超过 32 层')
  })
})

// What the elements show outranks the print settings, and a barcode outranks a QR code: the last
// case gives CODE128 although the settings say QRCODE.
it.each([
  { printConfig: { barcodeFormat: 'QRCODE' }, elements: [], format: 'QRCODE' },
  { printConfig: {}, elements: [], format: 'CODE128' },
  { printConfig: {}, elements: [{ id: 'q', type: 'qrcode' }], format: 'QRCODE' },
  {
    printConfig: { barcodeFormat: 'QRCODE' },
    elements: [
      { id: 'q', type: 'qrcode' },
      { id: 'b', type: 'barcode' },
    ],
    format: 'CODE128',
  },
])('takes $format as the format of $elements with $printConfig', (example) => {
  const { printConfig, elements, format } = example
  const { project } = fill({ ...withElements(...elements), printConfig })
  expect(project.templates[0]?.barcodeFormat).toBe(format)
})

it('reports the repairs before the errors when a document cannot be repaired', () => {
  const notes = ['earlier']
  // Both expectations run it with the same notes array, so the second message holds the repairs
  // twice; the [^]* in the pattern spans the repeat.
  const run = () => fillDefaults({ meta: { name: null }, sheet: {} }, notes)
  expect(run).toThrow(ProjectValidationError)
  expect(run).toThrow(
    /^earlier\ntemplates 缺失，已补为空白模板\nactiveTemplateId 无效，已选择第一个模板\n[^]*meta.name 必须是 string$/,
  )
})

it('keeps the newest hundred print logs', () => {
  const log = {
    startedAt: '',
    finishedAt: '',
    status: 'completed',
    templateId: '',
    templateName: '',
    printerName: '',
    labelSize: '',
    rangeMode: 'all',
    rowIds: [],
    plannedPieces: 0,
    submittedPieces: 0,
    qtyColumnKey: '',
    barcodeColumnKey: '',
    reprintOf: null,
  }
  const printLogs = Array.from({ length: 250 }, (_, index) => ({ id: `${index}`, ...log }))
  const ids = fill({ printLogs }).project.printLogs.map(({ id }) => id)
  expect([ids.length, ids[0], ids.at(-1)]).toEqual([100, '150', '249'])
})

it('leaves the document that it is given as it was', () => {
  // Both the rounding of 9.999 and the squaring to 5 would show here if they were done on the
  // given element.
  const document = withElements({ id: 'q', type: 'qrcode', width: 9.999, height: 5 })
  const before = structuredClone(document)
  fillDefaults(document)
  expect(document).toEqual(before)
})

it('creates an empty project that a second fill does not change', () => {
  const project = createEmptyProject(45.004, 100)
  expect(project).toMatchObject({
    label: { width: 45, height: 100 },
    activeTemplateId: 'tpl_default',
    templates: [{ id: 'tpl_default', barcodeFormat: 'CODE128', label: { width: 45 } }],
  })
  expect(fill(project)).toEqual({ project, notes: [] })
})

it('creates a shortcut that tells older versions to upgrade', () => {
  const link = { version: 1, keepLocal: true } as const
  expect(createSharedLinkProject(link)).toMatchObject({
    meta: { name: '共享模板快捷文件' },
    label: { width: 104, height: 45 },
    sharedLink: link,
    templates: [
      {
        name: '共享模板快捷文件',
        elements: [
          { source: { value: '这是办公室共享模板的快捷文件，请把软件升级到新版后再打开' } },
        ],
      },
    ],
  })
})

it('refuses a sheet that only padding would make huge', () => {
  // No row brings any cells, but padding each to 5000 would make 5000 × 4001 = 20,005,000 of them.
  const columns = Array.from({ length: 5000 }, () => ({}))
  const rows = Array.from({ length: 4001 }, (_, index) => ({ id: `r${index}` }))
  expect(() => fill({ sheet: { columns, rows } })).toThrow(ProjectValidationError)
})

/**
 * The entries of one list are all the same object, which keeps even two million records cheap to
 * build.
 */
const many = (count: number, record = {}) => Array.from({ length: count }, () => record)

// 20 templates of 2900 elements make 58,000 in all, while each stays below the 3001 of the next
// case, so the total is tested apart from the count per template.
it.each([
  ['columns', { sheet: { columns: many(100_001) } }],
  ['templates', { templates: many(50_001) }],
  ['elements', { templates: many(20, { elements: many(2900, { type: 'text' }) }) }],
  ['elements of a template', { templates: [{ elements: many(3001, { type: 'text' }) }] }],
  ['print records', { printLogs: many(2_000_000) }],
  ['rows without an id', { sheet: { rows: many(1_000_000) } }],
])('refuses too many %s in few words', (_, document) => {
  // [^] also matches line breaks, so the limit of 100,000 characters covers the whole message with
  // all its lines.
  expect(() => fill(document)).toThrow(/^[^]{1,100000}$/)
})
