/*
 * Pins how elements are made, normalised, patched and converted between the two kinds of code. The
 * cases share one plain text element, of which each names only the fields that matter to it.
 * Expected sizes and messages are written out as numbers, so a change to the print rules or the
 * default sizes can show up here.
 */
import { describe, expect, it } from 'vitest'
import type { LabelElement } from '../document/records'
import { convertCodeElement } from './convertCodeElement'
import { barcodeStyle, qrcodeStyle, sourceFor } from './elementStyles'
import { assertSupportedType, normalizeElement, patchElement } from './normalizeElement'

const element = (own: Partial<LabelElement>): LabelElement => ({
  id: 'e',
  type: 'text',
  name: '名称',
  x: 0,
  y: 0,
  width: 10,
  height: 10,
  rotation: 0,
  zIndex: 0,
  locked: false,
  visible: true,
  source: sourceFor('text'),
  ...own,
})

it.each([
  { kind: 'field', init: {}, source: { mode: 'column', columnKey: '', columnName: '' } },
  { kind: 'text', init: { value: '甲' }, source: { mode: 'static', value: '甲' } },
  {
    kind: 'barcode',
    init: { value: '甲', columnBinding: { columnKey: 'B', columnName: 'SKU' } },
    source: { mode: 'column', columnKey: 'B', columnName: 'SKU' },
  },
] as const)('a new $kind from $init shows $source', ({ kind, init, source }) => {
  const affixes = { prefix: '', suffix: '', emptyBehavior: 'blank' }
  expect(sourceFor(kind, init)).toEqual({ ...affixes, ...source })
})

describe('normalising', () => {
  // The shorter side counts, but not below 5: a height of 3 gives 5, while 20 × 30 gives 20.
  it.each([
    { width: 12, height: 3, side: 5 },
    { width: 20, height: 30, side: 20 },
  ])('makes a QR code of $width × $height mm $side mm wide', ({ width, height, side }) => {
    const qrcode = normalizeElement(element({ type: 'qrcode', width, height }))
    expect(qrcode).toMatchObject({ width: side, height: side })
  })

  // The barcode cases keep the type text, because a barcode record is checked on an element of any
  // type. A qrcode record is checked only on a QR code, so those cases name the type.
  it.each([
    [{ barcode: { ...barcodeStyle(), moduleWidth: 2.5 } }, '条码 moduleWidth 必须是 1 到 6 的整数'],
    [{ barcode: { ...barcodeStyle(), moduleWidth: 7 } }, '条码 moduleWidth 必须是 1 到 6 的整数'],
    [
      { type: 'qrcode', qrcode: { ...qrcodeStyle(), moduleWidth: 1 } },
      '二维码 moduleWidth 必须是 2 到 10 的整数',
    ],
    [
      { type: 'qrcode', qrcode: { ...qrcodeStyle(), quietModules: 1 } },
      '二维码 quietModules 必须是 2 到 10 的整数',
    ],
  ] as const)('refuses %j', (own, message) => {
    expect(() => normalizeElement(element(own))).toThrow(new RangeError(message))
  })
})

it('refuses a kind that it cannot draw', () => {
  expect(() => assertSupportedType('sticker')).toThrow('V1 不支持元素类型：sticker')
})

it('changes only the fields that a patch names', () => {
  const source = sourceFor('text', { columnBinding: { columnKey: 'B', columnName: 'SKU' } })
  const before = element({ source, barcode: barcodeStyle() })
  // 1.005 has no exact binary form and lies just below the half, so simply rounding a hundredfold
  // would give 1 and not 1.01. The column fields of the source must outlive the change to static.
  const after = patchElement(before, {
    x: 1.005,
    source: { mode: 'static', value: '甲' },
    barcode: { barHeight: 9 },
  })
  expect(after).toEqual({
    ...before,
    x: 1.01,
    source: { ...source, mode: 'static', value: '甲' },
    barcode: { ...barcodeStyle(), barHeight: 9 },
  })
})

describe('converting', () => {
  it('makes a QR code a barcode that fits the label', () => {
    const qrcode = element({ type: 'qrcode', name: '二维码 12', x: 30, width: 18, height: 18 })
    // From x 30 only 10 mm are left on the label of 40, but the element was 18 wide and does not
    // get narrower. The name follows the kind, as 12 is a plain number.
    expect(convertCodeElement({ ...qrcode, qrcode: qrcodeStyle() }, 'barcode', 40)).toEqual({
      ...qrcode,
      type: 'barcode',
      name: '条码 12',
      width: 18,
      height: 16,
      barcode: barcodeStyle(),
    })
  })

  it('makes a barcode a square QR code and keeps a name that the user gave', () => {
    const barcode = element({ type: 'barcode', name: '条码 12b', width: 35, height: 16 })
    // The side is the smaller of 35 and 16. As 12b is not a number, the name stays. A barcode
    // record left behind would fail the comparison.
    expect(convertCodeElement({ ...barcode, barcode: barcodeStyle() }, 'qrcode')).toEqual({
      ...barcode,
      type: 'qrcode',
      width: 16,
      height: 16,
      qrcode: { moduleWidth: 4, ecLevel: 'M', quietModules: 4 },
    })
  })
})
