import { describe, expect, it } from 'vitest'
import { measureBarcode, measureStretchedBarcode } from './barcode'
import { BarcodeContentError } from './barcodeContentError'
import { measureQRCode, renderQRCode } from './qrcode'
import { loadBarcodeEncoder } from './symbolEncoder'

await loadBarcodeEncoder()

describe('a barcode of a fixed module width', () => {
  it.each([
    {
      name: 'EAN-13 with a quiet zone of 11 modules and guard bars between its digits',
      options: { content: '690123456789', symbology: 'ean13', moduleWidth: 3, heightMm: 18.28 },
      metrics: { quietZoneDot: 33, guardDot: 15, widthDot: 351, heightDot: 179, widthMm: 43.875 },
    },
    {
      name: 'EAN-13 whose guard bars end with the others when it has no text',
      options: {
        content: '690123456789',
        symbology: 'ean13',
        moduleWidth: 3,
        heightMm: 18.28,
        showText: false,
      },
      metrics: { guardDot: 0, textBlockDot: 0, heightDot: 146 },
    },
    {
      name: 'ITF-14 with wide bars of 3 modules between two bearers',
      options: { content: '1540014128876', symbology: 'itf14', moduleWidth: 4, heightMm: 32 },
      metrics: { moduleCount: 135, quietZoneDot: 40, bearerDot: 8, widthDot: 620, heightDot: 305 },
    },
    {
      name: 'Data Matrix whatever the bar height',
      options: { content: '123456', symbology: 'datamatrix', moduleWidth: 3, heightMm: 0 },
      metrics: { moduleCount: 10, quietZoneDot: 16, widthDot: 62, heightDot: 95 },
    },
  ] as const)('$name', ({ options, metrics }) => {
    expect(measureBarcode(options)).toMatchObject(metrics)
  })
})

describe('a barcode stretched to its box', () => {
  it.each([
    {
      name: 'Code 128 fills the box with modules of a fraction of a dot',
      options: { content: 'AB-12', boxWidthMm: 40, boxHeightMm: 12 },
      metrics: { moduleCount: 90, quietZoneDot: 16, moduleDot: 3.2, widthDot: 320, heightDot: 96 },
    },
    {
      name: 'Code 128 outgrows a box that is too narrow and too low',
      options: { content: 'AB-12', boxWidthMm: 10, boxHeightMm: 2 },
      metrics: { tooNarrow: true, tooShort: true, moduleDot: 1, widthDot: 122, heightDot: 34 },
    },
    {
      name: 'EAN-13 has its narrowest bars in a box that is one dot wider than they need',
      options: { content: '690123456789', symbology: 'ean13', boxWidthMm: 44, boxHeightMm: 25 },
      metrics: { tooNarrow: false, moduleDot: 3, widthDot: 352 },
    },
    {
      name: 'Data Matrix keeps whole dots',
      options: { content: '123456', symbology: 'datamatrix', boxWidthMm: 20, boxHeightMm: 20 },
      metrics: { moduleDot: 9, quietZoneDot: 16, widthDot: 122, heightDot: 155 },
    },
    {
      name: 'Data Matrix keeps a quiet zone of one module',
      options: {
        content: '123456',
        symbology: 'datamatrix',
        boxWidthMm: 20,
        boxHeightMm: 20,
        quietZoneMm: 0,
        showText: false,
      },
      metrics: { moduleDot: 13, quietZoneDot: 13, widthDot: 156, heightDot: 156 },
    },
    {
      name: 'Data Matrix outgrows a box that is too small',
      options: {
        content: '123456',
        symbology: 'datamatrix',
        boxWidthMm: 4,
        boxHeightMm: 4,
        showText: false,
      },
      metrics: { tooNarrow: true, tooShort: true, moduleDot: 1, widthDot: 42, heightDot: 42 },
    },
  ] as const)('$name', ({ options, metrics }) => {
    expect(measureStretchedBarcode(options)).toMatchObject(metrics)
  })
})

describe('refuses', () => {
  it.each([
    { symbology: 'code128', content: '羽绒服', rule: '含有条码无法表示的字符' },
    { symbology: 'code128', content: 'café', rule: '含有条码无法表示的字符' },
    { symbology: 'ean13', content: '6901234567893', rule: '最后一位必须是正确的校验位' },
    { symbology: 'ean13', content: '6901234567892 12', rule: '最后一位必须是正确的校验位' },
    { symbology: 'itf14', content: '1 5400141288763', rule: '最后一位必须是正确的校验位' },
    { symbology: 'code39', content: 'abc', rule: '这几个符号' },
    { symbology: 'gs1128', content: '(9999)A', rule: '例如 (01)06901234567892' },
    { symbology: 'datamatrix', content: 'A'.repeat(4000), rule: '含有无法表示的字符' },
  ] as const)('$content as $symbology', ({ symbology, content, rule }) => {
    const measure = () => measureBarcode({ content, symbology, moduleWidth: 2, heightMm: 12 })
    expect(measure).toThrow(BarcodeContentError)
    expect(measure).toThrow(rule)
  })

  it.each([
    { moduleWidth: 2.5, heightMm: 12, reason: '必须是整数个打印点' },
    { moduleWidth: 7, heightMm: 12, reason: '1–6 个打印点之间' },
    { moduleWidth: 2, heightMm: 7.9, reason: '条码高度不得小于 8mm' },
  ])('a module of $moduleWidth dots, $heightMm mm high', ({ reason, ...size }) => {
    expect(() => measureBarcode({ content: 'A', ...size })).toThrow(reason)
  })
})

describe('a QR Code', () => {
  const options = { content: 'TESTQR123', moduleWidth: 4, ecLevel: 'M', quietModules: 4 } as const

  it('is as large as its modules and quiet zones', () => {
    expect(measureQRCode(options)).toEqual({ moduleCount: 21, sizeDot: 116, sizeMm: 14.5 })
  })

  it('is measured as large as it is drawn, whatever was measured before', () => {
    const parts = ['0123456', 'SKU-$%', 'https', '羽绒', 'é', '👕', '\n']
    const contents = parts.flatMap((first, index) =>
      parts.map((second, other) => first.repeat(index + 2) + second.repeat(other + 3)),
    )
    const measured = contents.map((content) => measureQRCode({ ...options, content })?.sizeDot)
    expect(measured).toEqual(
      contents.map((content) => renderQRCode({ ...options, content })?.sizeDot),
    )
  })

  it.each([
    { change: { moduleWidth: 3.5 }, reason: '必须是整数个打印点' },
    { change: { moduleWidth: 11 }, reason: '2–10 个打印点之间' },
    { change: { quietModules: 1 }, reason: '不小于 2 的整数模块数' },
  ])('refuses $change', ({ change, reason }) => {
    expect(() => measureQRCode({ ...options, ...change })).toThrow(reason)
  })
})
