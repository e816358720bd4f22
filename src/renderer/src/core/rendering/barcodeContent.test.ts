import { describe, expect, it } from 'vitest'
import { scene } from '@/config/scene'
import { validateBarcode } from './barcodeContent'
import { validateBarcodeSize } from './barcodeSize'

const texts = scene.barcode.validation

describe('completes a missing check digit', () => {
  it.each([
    { symbology: 'ean13', value: '690123456789', completedValue: '6901234567892' },
    { symbology: 'upca', value: '03600029145', completedValue: '036000291452' },
    { symbology: 'itf14', value: '1540014128876', completedValue: '15400141288763' },
  ] as const)('$symbology $value', ({ symbology, value, completedValue }) => {
    expect(validateBarcode(symbology, value)).toEqual({
      valid: true,
      completedValue,
      autoCompleted: true,
      reason: null,
    })
    expect(validateBarcode(symbology, completedValue)).toEqual({
      valid: true,
      completedValue,
      autoCompleted: false,
      reason: null,
    })
    const strict = { autoCompleteCheckDigit: false }
    expect(validateBarcode(symbology, value, strict).reason).toBe(
      texts.checkDigitRequired(symbology, completedValue.length),
    )
  })
})

describe('the reason against a content', () => {
  it.each([
    { symbology: 'code128', value: '', reason: texts.empty('code128') },
    { symbology: 'code128', value: 'é', reason: null },
    { symbology: 'ean13', value: '69012345678９', reason: texts.digitsOnly('ean13') },
    { symbology: 'ean13', value: '690123456789 ', reason: texts.digitsOnly('ean13') },
    { symbology: 'ean13', value: '69012345678', reason: texts.exactLength('ean13', 12, 13) },
    { symbology: 'ean13', value: '6901234567891', reason: texts.checkDigitMismatch('ean13', 2) },
    { symbology: 'code39', value: 'ABC-12 $/+%.', reason: null },
    { symbology: 'code39', value: 'abc', reason: texts.code39Characters },
    { symbology: 'gs1128', value: '(01)06901234567892(10)ABC 123', reason: null },
    { symbology: 'gs1128', value: '01)06901234567892', reason: texts.gs1Start },
    { symbology: 'gs1128', value: '(01)06901234567892 ', reason: texts.gs1Ascii },
    { symbology: 'gs1128', value: '(10)批号', reason: texts.gs1Ascii },
    { symbology: 'gs1128', value: '(1)123', reason: texts.gs1Group },
    { symbology: 'gs1128', value: '(01)', reason: texts.gs1Group },
    { symbology: 'gs1128', value: '(01)12)3', reason: texts.gs1Group },
    { symbology: 'gs1128', value: '(01)0690123456789', reason: texts.gs1FixedLength('01', 14) },
    { symbology: 'gs1128', value: '(01)06901234567891', reason: texts.gs1CheckDigit('01', 2) },
    { symbology: 'gs1128', value: `(10)${'A'.repeat(46)}`, reason: null },
    { symbology: 'gs1128', value: `(10)${'A'.repeat(47)}`, reason: texts.gs1TooLong(48) },
    { symbology: 'datamatrix', value: '1'.repeat(3116), reason: null },
    {
      symbology: 'datamatrix',
      value: '1'.repeat(3117),
      reason: texts.dataMatrixTooLong(3116, '位数字'),
    },
    {
      symbology: 'datamatrix',
      value: 'A'.repeat(2336),
      reason: texts.dataMatrixTooLong(2335, '个半角字符'),
    },
    { symbology: 'datamatrix', value: '衣'.repeat(518), reason: null },
    {
      symbology: 'datamatrix',
      value: '衣'.repeat(519),
      reason: texts.dataMatrixTooLong(1556, '字节'),
    },
  ] as const)('$symbology $value', ({ symbology, value, reason }) => {
    expect(validateBarcode(symbology, value)).toMatchObject({
      valid: reason === null,
      completedValue: value,
      reason,
    })
  })
})

describe('the size of an EAN-13', () => {
  const sound = { moduleWidthDot: 3, quietZoneModules: 11, heightMm: 18.28 }
  it.each([
    { change: {}, tooNarrow: false, tooShort: false, reasons: [] },
    { change: { heightMm: 18.22 }, tooNarrow: false, tooShort: false, reasons: [] },
    {
      change: { heightMm: 18.2 },
      tooNarrow: false,
      tooShort: true,
      reasons: ['EAN-13 高度太低，条高至少需要 18.28 毫米'],
    },
    {
      change: { moduleWidthDot: 2, quietZoneModules: 10, tooNarrow: true, tooShort: true },
      tooNarrow: true,
      tooShort: true,
      reasons: [
        'EAN-13 模块宽度太窄，至少需要 3 个打印点',
        'EAN-13 静区太窄，单侧至少需要 11 个模块',
        'EAN-13 所在的元素框太窄，请加宽后再打印',
        'EAN-13 所在的元素框太矮，请加高后再打印',
      ],
    },
  ])('with $change', ({ change, ...expected }) => {
    expect(validateBarcodeSize({ symbology: 'ean13', ...sound, ...change })).toEqual({
      valid: expected.reasons.length === 0,
      ...expected,
    })
  })
})
