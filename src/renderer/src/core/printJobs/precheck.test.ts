/*
 * Tests the precheck from two sides: directly, with single changes to a valid input, and through
 * planJob, with one element on a small label and the reasons that a user would read. The helpers
 * build barcode and QR elements over a few shared sources, and reasonsFor joins what blocks them
 * into one text, which is empty when the job may start. The last two tests cover designs of
 * several templates and labels that are refused before any precheck.
 */
import { describe, expect, it } from 'vitest'
import type { ElementSource, LabelElement } from '../document/records'
import { loadBarcodeEncoder } from '../rendering/barcodes/symbolEncoder'
import { newElement } from '../templates/newElement'
import { planJob } from './planJob'
import { blockingReasonsOf, precheck } from './precheck'
import { sourceOf } from './testing/sourceOf'

// planJob measures real symbols, so the encoder has to be there before the first test runs.
await loadBarcodeEncoder()

/**
 * The prefix is no digit, so an EAN-13 that passes with this source also shows that the prefix
 * stays out of the code.
 */
const CELL = {
  columnKey: 'B',
  columnName: '条码',
  prefix: 'P',
  suffix: '',
  emptyBehavior: 'hide',
} as const
const COLUMN: ElementSource = { ...CELL, mode: 'column' }
/**
 * Both lookups below find their cell in the mapping, so neither needs the fallback. A number as a
 * key is a string to JavaScript and matches the text of the cell.
 */
const lookup = (mapping: Record<string, string>): ElementSource => ({
  ...CELL,
  mode: 'lookup',
  mapping,
  fallback: 'original',
})
const SERIAL: ElementSource = {
  ...CELL,
  mode: 'serial',
  start: 1,
  step: 1,
  padLength: 0,
  increment: 'piece',
}

/**
 * By default an EAN-13 of 48 × 26 mm at the upper left corner. The style is spread last, so that
 * it can replace the symbology and the fit.
 */
function code(source: ElementSource, style = {}, width = 48): LabelElement {
  const element = newElement('barcode', { x: 0, y: 0 }, { name: '码', width, height: 26 }, [])
  const barcode = { ...element.barcode!, symbology: 'ean13', fit: 'stretch', ...style } as const
  return { ...element, source, barcode }
}

/** Its modules are a millimetre wide, with two of them around the symbol: 25 mm for the smallest. */
function qrcode(source: ElementSource, x: number, y: number): LabelElement {
  const element = newElement('qrcode', { x, y }, { name: '码', width: 10 }, [])
  return { ...element, source, qrcode: { moduleWidth: 8, ecLevel: 'M', quietModules: 2 } }
}

/** The label is 50 × 30 mm. The first row does not print. */
function reasonsFor(element: LabelElement, cell: string, pieces = '1') {
  // The sheet's second row is the one that prints, and messages call it row 3. The empty first row
  // has quantity 0 and must not raise anything.
  const rows = [
    ['', '', '0'],
    ['', cell, pieces],
  ]
  const planning = planJob(sourceOf(rows, { elements: [element] }), new Date())
  // Blocks of a planned job and a refusal to plan both come out as text; warnings do not show up
  // here.
  return planning.ok ? blockingReasonsOf(planning.job.precheck).join('\n') : planning.reason
}

describe('the precheck', () => {
  const input = { ...sourceOf([]).precheckInput, totalPieces: 1 }

  // The lists compare by order and length, so a finding too many fails as well. An empty printer
  // list raises two blocks, because the input still names a chosen printer. 104 mm passes and 105
  // mm warns: the limit itself is allowed.
  it.each([
    [{ availablePrinters: [] }, ['no-available-printers', 'selected-printer-missing'], []],
    [{ selectedPrinterName: 'tsc' }, ['selected-printer-missing'], []],
    [
      { totalPieces: 0, lostQtyColumnKey: 'C' },
      ['quantity-column-invalid', 'nothing-to-print'],
      [],
    ],
    [{ labelWidth: 104 }, [], []],
    [
      { templateElementCount: 0, issueCount: 2, labelWidth: 105 },
      [],
      ['template-empty', 'data-issues-present', 'label-width-exceeds-printer'],
    ],
  ])('of %j blocks %j and warns of %j', (change, blocks, warnings) => {
    const result = precheck({ ...input, ...change })
    expect(result).toMatchObject({
      canProceed: blocks.length === 0,
      blocks: blocks.map((expected) => ({ code: expected })),
      warnings: warnings.map((expected) => ({ code: expected })),
    })
  })

  // Cases close to a limit. The QR Code takes 25 mm from (25, 5) and so ends exactly at 50 and 30
  // mm. The frame of the last barcode ends at 4 + 48 = 52 mm, but only white lies beyond the edge.
  it.each([
    { name: 'digits that get their check digit', element: code(COLUMN), cell: '690123456789' },
    { name: 'an empty barcode', element: code(COLUMN), cell: '' },
    {
      name: 'a word that a lookup makes digits of',
      element: code(lookup({ 红: '690123456789' })),
      cell: '红',
    },
    {
      name: 'a required serial that still carries a column',
      element: { ...code(SERIAL, { symbology: 'code128' }), required: true },
      cell: '',
    },
    {
      name: 'a required element of an unknown kind',
      element: { id: 's', type: 'sticker', visible: true, required: true } as never,
      cell: '',
    },
    {
      name: 'a Data Matrix in the smallest box that it asks for',
      element: { ...code(COLUMN, { symbology: 'datamatrix' }, 9.3), height: 13.4 },
      cell: 'SKU-1001',
    },
    { name: 'a QR Code that only outgrows its box', element: qrcode(COLUMN, 25, 5), cell: '1' },
    {
      name: 'a barcode that hangs over the edge with nothing but spare white',
      element: { ...code(COLUMN, { symbology: 'code128' }), x: 4 },
      cell: '12',
    },
  ])('passes $name', ({ element, cell }) => {
    expect(reasonsFor(element, cell)).toBe('')
  })

  // The first code has 13 digits with a wrong last one, so it is refused and not completed. The
  // 43.9 mm come from 117 × 3 = 351 dots at 8 dots per millimetre, which is 43.875. The Data
  // Matrix is wide enough at 13.6 mm but too low at 11. The last cell holds only an ideographic
  // space and a zero-width space, which count as empty.
  it.each([
    { element: code(COLUMN), cell: '6901234567890', reason: /^第 3 行：.*最后一位应为 2$/ },
    {
      element: code(lookup({ 690123456789: '红' })),
      cell: '690123456789',
      reason: /只能填写半角数字/,
    },
    {
      element: code(COLUMN, { fit: 'module', moduleWidth: 3, barHeight: 20 }, 30),
      cell: '690123456789',
      reason: /元素框太窄/,
    },
    {
      // Beside its digits it needs 117 modules of 3 dots.
      element: code(COLUMN, {}, 40),
      cell: '690123456789',
      reason: /至少需要 3 个打印点，元素「码」要有 43.9 毫米宽$/,
    },
    {
      element: code(COLUMN, { symbology: 'itf14' }),
      cell: '1690123456789',
      reason: /元素「码」要有 [\d.]+ 毫米宽，而标签只有 50 毫米宽，放不下。/,
    },
    {
      element: { ...code(COLUMN, { symbology: 'datamatrix' }, 13.6), height: 11 },
      cell: 'SKU-1001',
      reason: /至少需要 3 个打印点，元素「码」要有 9.3 毫米宽、13.4 毫米高$/,
    },
    {
      element: code(COLUMN, { symbology: 'datamatrix' }),
      cell: 'A'.repeat(600),
      reason: /毫米高，而标签只有 30 毫米高，放不下。请换更高的标签/,
    },
    {
      // More than the label is wide: a wider frame would not help.
      element: code(COLUMN, { symbology: 'code128', fit: 'module', moduleWidth: 2 }, 50),
      cell: 'A'.repeat(30),
      reason: /^第 3 行：Code128 超出标签边缘/,
    },
    {
      element: code(COLUMN, { symbology: 'gs1128' }),
      cell: '(17)991399',
      reason: /^第 3 行：.*无法表示/,
    },
    {
      element: { ...code(COLUMN), type: 'field' as const, required: true },
      cell: '\u3000\u200B',
      reason: /^第 3 行的必填项「码」是空的/,
    },
  ])('blocks $cell with $reason', ({ element, cell, reason }) => {
    expect(reasonsFor(element, cell)).toMatch(reason)
  })

  // Both patterns run from ^ to $ without the multiline flag, and a dot matches no line break. A
  // second reason on a line of its own would therefore fail the test.
  it.each([
    { name: 'a kind that cannot hold it', style: {}, reason: /^第 3 行：EAN-13 必须是 .*数字$/ },
    {
      name: 'a box that the last one outgrows',
      style: { symbology: 'code128' },
      reason: /^第 3 行：Code128 模块宽度太窄，至少需要 2 个打印点，元素「.*」要有 [\d.]+ 毫米宽$/,
    },
  ] as const)('blocks serials in $name, and says so once', ({ style, reason }) => {
    // The two labels get 999999 and 10000000: six digits, then eight. A check of the first label
    // alone would miss the longer one.
    const serial = { ...SERIAL, start: 999_999, step: 9_000_001 }
    expect(reasonsFor(code(serial, style, 22), '', '2')).toMatch(reason)
  })

  const digits = { kind: 'text', value: '1'.repeat(33) } as const
  // The first two stick out by 0.2 mm: 25.2 + 25 = 50.2 and 5.2 + 25 = 30.2. In the last case 33
  // ones and a number up to 9 make 34 digits, the most that the smallest QR Code holds at level M.
  // Piece 10 makes 35 and needs the next size. Cases without pieces fall back to one label.
  it.each([
    { name: 'a QR Code beyond the right edge', element: qrcode(COLUMN, 25.2, 5) },
    { name: 'a QR Code beyond the lower edge', element: qrcode(COLUMN, 25, 5.2) },
    { name: 'a barcode beyond the right edge', element: { ...code(COLUMN), x: 10 } },
    { name: 'a barcode before the left edge', element: { ...code(COLUMN), x: -8 } },
    {
      name: 'a QR Code that outgrows the label with the number of its last piece',
      element: qrcode(
        { ...CELL, mode: 'concat', parts: [digits, { kind: 'variable', source: SERIAL }] },
        25,
        5,
      ),
      pieces: '10',
    },
  ])('blocks $name', ({ element, pieces }) => {
    expect(reasonsFor(element, '690123456789', pieces)).toMatch(/^第 3 行：.*超出标签边缘/)
  })

  it('blocks a QR Code that holds more than any symbol', () => {
    // The largest QR Code holds 2,953 bytes or 1,817 kanji, so 2,000 characters fit in none.
    expect(reasonsFor(qrcode(COLUMN, 0, 0), '羽'.repeat(2000))).toMatch(/^第 3 行：.*内容太长/)
  })
})

it.each([
  { name: 'alone', others: [] },
  { name: 'beside others', others: [true, undefined] },
  { name: 'behind another', others: [true], isLast: true },
])('a template that adds no check digits refuses a missing one $name', ({ others, isLast }) => {
  // Template 0 is the strict one, and its element shares its id. The others leave the setting on
  // or undefined, and neither may raise an issue.
  const templates = [false, ...others].map((autoCompleteBarcodeCheckDigit, index) => ({
    id: `${index}`,
    name: `${index}`,
    elements: [{ ...code(COLUMN), id: `${index}` }],
    autoCompleteBarcodeCheckDigit,
  }))
  // Reversed, the strict template stands last while the job's own elements and setting come from a
  // lenient one. Its setting must still hold for its own labels.
  const design = isLast ? templates.toReversed() : templates
  const { elements = [], autoCompleteBarcodeCheckDigit } = design[0] ?? {}
  const job = { elements, autoCompleteBarcodeCheckDigit, templates: design }
  const planning = planJob(sourceOf([['', '690123456789', '1']], job), new Date())
  // A refused plan makes this false, which fails the match too. Exactly one issue may be there.
  expect(planning.ok && planning.job.precheck.barcodeIssues).toMatchObject([{ elementId: '0' }])
})

it('refuses labels larger than any printer takes, which a file may hold', () => {
  const source = sourceOf([['', '', '1']])
  const planning = planJob({ ...source, label: { ...source.label, height: 3000 } }, new Date())
  // The size ends the planning itself, so there is a reason and no precheck result.
  expect(planning).toMatchObject({ ok: false, reason: expect.stringContaining('3000 毫米') })
})
