/*
 * Breaks a sound project in one place at a time and compares the exact messages of
 * `validateProject` and `validateProjectForSave`. `soundProject` builds the starting point and
 * `changed` alters one value by its path, so whatever is reported comes from that change. Separate
 * groups cover harmless changes, nested sources and the refusals on saving.
 */
import { describe, expect, it } from 'vitest'
import { createEmptyProject, fillDefaults } from './fillDefaults'
import { validateProject, validateProjectForSave } from './validateProject'

/** A sound project with one element of each kind that is checked, and one print log. */
function soundProject() {
  // Leaves out the column fields, as not every source has them; `own` comes last and can override
  // the affixes.
  const source = (own: object) => ({ prefix: '', suffix: '', emptyBehavior: 'blank', ...own })
  const column = { columnKey: 'A', columnName: '款号' }
  // The three empty columns, the row without cells and the bare elements are completed here. The
  // cases below rely on it: the row ends up with three cells, so two are too few.
  return fillDefaults({
    ...createEmptyProject(),
    sheet: { columns: [{}, {}, {}], rows: [{ id: 'r' }], frozenColumnCount: 1 },
    templates: [
      {
        id: 'tpl_default',
        elements: [
          { id: 'text', type: 'text' },
          { id: 'barcode', type: 'barcode' },
          { id: 'rect', type: 'rect' },
          { id: 'qrcode', type: 'qrcode' },
          {
            id: 'lookup',
            type: 'field',
            source: source({ mode: 'lookup', ...column, mapping: { S: '小' }, fallback: 'mark' }),
          },
        ],
      },
    ],
    printLogs: [
      {
        id: 'log',
        startedAt: '',
        finishedAt: '',
        status: 'stopped',
        templateId: '',
        templateName: '',
        printerName: '',
        labelSize: '',
        rangeMode: 'all',
        rowIds: ['r'],
        rowQuantities: [1],
        plannedPieces: 1,
        submittedPieces: 0,
        reprintOf: null,
        qtyColumnKey: '',
        barcodeColumnKey: '',
      },
    ],
  })
}

/** Sets the value at a path such as "templates.0.name"; undefined removes it. */
function changed(path: string, value: unknown): unknown {
  // Every call starts from a fresh project, so cases cannot affect one another. The second round
  // trip at the end drops a key that was set to undefined, as a file would never contain it.
  const project: unknown = JSON.parse(JSON.stringify(soundProject()))
  const keys = path.split('.')
  const last = keys.pop() ?? ''
  // Array indexes work as keys too: "templates.0.name" goes through "templates" and "0" and sets
  // "name". `Object(node)` keeps a missing step from throwing, so a mistyped path changes nothing
  // and the project stays sound.
  const parent = keys.reduce<unknown>((node, key) => Reflect.get(Object(node), key), project)
  Reflect.set(Object(parent), last, value)
  return JSON.parse(JSON.stringify(project))
}

/**
 * Lists the symbologies in the order of `BARCODE_SYMBOLOGIES`; adding one there changes this
 * message.
 */
const SYMBOLOGIES = 'code128 / ean13 / upca / code39 / itf14 / datamatrix / gs1128'
const WHOLE_DOTS = '必须是整数 dot，非整数会导致扫码不稳定，拒绝保存'
const ELEMENT = 'templates[0].elements'

// Each change must give exactly one message. So `meta` as a list is reported once, without a
// further message for every field it lacks, and a mapping key with a quote appears escaped in the
// path.
it.each([
  ['meta.name', undefined, 'meta.name 缺失；必须是 string'],
  ['meta', [], 'project.meta 必须是 object'],
  ['label.unit', 'cm', 'label.unit 必须是 mm'],
  ['printConfig.multiplier', 2, 'printConfig.multiplier 必须是 1'],
  ['sheet.rows.0.cells.1', 5, 'sheet.rows[0].cells[1] 必须是 string，不能推断或转换类型'],
  ['sheet.rows.0', null, 'sheet.rows[0] 必须是对象'],
  ['printLogs.0.qtyColumnKey', null, 'printLogs[0].qtyColumnKey 必须是 string'],
  [
    'printLogs.0.rowQuantities.0',
    '1',
    'printLogs[0].rowQuantities[0] 必须是 number，不能推断或转换类型',
  ],
  ['templates.0.elements.0.rotation', 90, `${ELEMENT}[0].rotation 必须是 0`],
  ['templates.0.elements.0.locked', true, `${ELEMENT}[0].locked 必须是 false`],
  ['templates.0.elements.0.type', undefined, `${ELEMENT}[0].type 缺失，补齐时将丢弃该元素`],
  [
    'templates.0.elements.1.barcode.moduleWidth',
    2.5,
    `${ELEMENT}[1].barcode.moduleWidth ${WHOLE_DOTS}`,
  ],
  [
    'templates.0.elements.1.barcode.symbology',
    'pdf417',
    `${ELEMENT}[1].barcode.symbology 必须是 ${SYMBOLOGIES}`,
  ],
  [
    'templates.0.elements.2.shape.fillColor',
    '#FF0000',
    `${ELEMENT}[2].shape.fillColor 必须是 null / #000000`,
  ],
  [
    'templates.0.elements.3.qrcode.moduleWidth',
    '4',
    `${ELEMENT}[3].qrcode.moduleWidth ${WHOLE_DOTS}`,
  ],
  [
    'templates.0.elements.3.qrcode.ecLevel',
    'X',
    `${ELEMENT}[3].qrcode.ecLevel 必须是 L / M / Q / H`,
  ],
  ['templates.0.elements.4.type', 'barcode', `${ELEMENT}[4].source 变量来源只能用于文本或字段元素`],
  [
    'templates.0.elements.4.source.mapping',
    { 'S"': 1 },
    `${ELEMENT}[4].source.mapping["S\\""] 必须是 string`,
  ],
])('reports %s set to %j', (path, value, message) => {
  expect(validateProject(changed(path, value))).toEqual({ ok: false, errors: [message] })
})

// Unknown element kinds and unchecked fields such as `cloud` must not block saving. A null
// `qtyColumnKey` is fine in the print settings, though the same key in a print log must be a
// string.
it.each([
  ['templates.0.elements.1.barcode.symbology', undefined],
  ['templates.0.elements.3.qrcode', {}],
  ['templates.0.elements.0.type', 'sticker'],
  ['printConfig.qtyColumnKey', null],
  ['cloud', 5],
])('accepts %s set to %j', (path, value) => {
  expect(validateProjectForSave(changed(path, value))).toEqual({ ok: true, errors: [] })
})

describe('sources', () => {
  const serial = { mode: 'serial', start: 1, step: 1, padLength: 0, increment: 'piece' }
  // Gives a source the affixes and column fields that variable sources share, so that only the
  // point under test can be reported.
  const complete = (source: object) => ({
    prefix: '',
    suffix: '',
    emptyBehavior: 'blank',
    columnKey: '',
    columnName: '',
    ...source,
  })
  const errorsOf = (source: object) =>
    validateProject(changed('templates.0.elements.0.source', source)).errors

  // Wraps a serial source in `levels` concat sources: 0 gives the serial alone, 2 a concat in a
  // concat around it.
  function nested(levels: number): object {
    if (levels === 0) return complete(serial)
    const source = nested(levels - 1)
    return complete({ mode: 'concat', parts: [{ kind: 'variable', source }] })
  }

  it('nest 32 levels deep and no deeper', () => {
    expect(errorsOf(nested(32))).toEqual([])
    // With 33 wrappers the innermost serial lies 33 steps below the element's source, one more
    // than `MAX_SOURCE_DEPTH`. The message names that innermost source, hence the 33 repeats.
    const deepest = `${ELEMENT}[0].source${'.parts[0].source'.repeat(33)}`
    expect(errorsOf(nested(33))).toEqual([`${deepest} 嵌套超过 32 层`])
  })

  it('count in whole steps, and hold only variable sources', () => {
    expect(errorsOf(complete({ ...serial, padLength: 1.5 }))).toEqual([
      `${ELEMENT}[0].source.padLength 必须是整数`,
    ])
    // The part's source lacks affixes and column fields as well, yet only its mode is reported:
    // the check goes no further once the mode is wrong.
    const part = { kind: 'variable', source: { mode: 'column' } }
    expect(errorsOf(complete({ mode: 'concat', parts: [part] }))).toEqual([
      `${ELEMENT}[0].source.parts[0].source.mode 必须是变量来源`,
    ])
  })
})

// One cause can give several messages here, and their order counts. Missing templates give three
// and an empty list two, both ending with the active id that then points nowhere. The last case
// guards the lower bound: 0 frozen columns are valid.
it.each([
  { data: [], errors: ['project 必须是对象'] },
  {
    data: changed('templates', undefined),
    errors: [
      'templates 缺失，补齐时将使用空白模板',
      'templates 至少需要一个模板',
      'activeTemplateId 必须指向 templates 中真实存在的模板',
    ],
  },
  {
    data: changed('templates', []),
    errors: [
      'templates 至少需要一个模板，补齐时将使用空白模板',
      'activeTemplateId 必须指向 templates 中真实存在的模板',
    ],
  },
  {
    data: changed('sheet.rows.0.cells', ['', '']),
    errors: ['sheet.rows[0].cells 长度必须与 columns 长度一致'],
  },
  {
    data: changed('sheet.frozenColumnCount', 1.5),
    errors: ['sheet.frozenColumnCount 必须是 0 到列数之间的整数'],
  },
  { data: changed('sheet.frozenColumnCount', 0), errors: [] },
])('refuses to save with $errors', ({ data, errors }) => {
  expect(validateProjectForSave(data).errors).toEqual(errors)
})
