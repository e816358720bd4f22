import { describe, expect, it } from 'vitest'
import { fillDefaults } from '../document/fillDefaults'
import { isScanCheckLogResult } from './scanCheckLog'
import { buildScanCheckBatch, type ScanCheckInput } from './scanExpectations'
import { checkScannedValue } from './scanVerdict'

const SKU = { mode: 'column', columnKey: 'A', columnName: 'SKU' }

function templateOf(id: string, ...barcodes: { symbology: string; source: object }[]) {
  const elements = barcodes.map(({ symbology, source }, index) => ({
    id: `${id}${index}`,
    type: 'barcode',
    source,
    barcode: { symbology },
  }))
  const project = fillDefaults({ templates: [{ id, elements }], activeTemplateId: id })
  return project.templates[0]!
}

function jobOf(change: Partial<ScanCheckInput> = {}): ScanCheckInput {
  return {
    columns: [{ key: 'A', name: 'SKU', width: 65, isBlank: false }],
    rows: [
      { id: 'r', cells: ['690123456789'], rowNumber: 2, pieces: 2 },
      { id: 's', cells: [''], rowNumber: 3, pieces: 1 },
    ],
    templates: [templateOf('T', { symbology: 'ean13', source: SKU })],
    serial: { version: 1, today: '2024-02-28', pieceOffset: 0, rowOffset: 0 },
    ...change,
  }
}

it('expects what was printed: with its check digit, without blank barcodes', () => {
  // Beside a template that completes check digits, this one was printed with them all the same.
  const template = templateOf('T', { symbology: 'ean13', source: SKU })
  const templates = [{ ...template, autoCompleteBarcodeCheckDigit: false }]
  expect(buildScanCheckBatch(jobOf({ templates }))).toEqual({
    pieces: [0, 1].map((index) => ({
      key: `T\0r\0${index}`,
      rowId: 'r',
      rowNumber: 2,
      pieceNumber: index + 1,
      templateId: 'T',
      values: [{ value: '6901234567892', symbology: 'ean13' }],
    })),
    symbologies: ['ean13'],
  })
})

describe('a stopped job of two templates', () => {
  const templates = ['A', 'B'].map((id) => templateOf(id, { symbology: 'code128', source: SKU }))
  const rows = [
    { id: 'r', cells: ['R-1'], rowNumber: 2, pieces: 2 },
    { id: 's', cells: ['S-1'], rowNumber: 3, pieces: 1 },
  ]
  it.each([
    { multiTemplateMode: 'row', printed: ['A R-1', 'A R-1', 'B R-1'] },
    { multiTemplateMode: 'template', printed: ['A R-1', 'A R-1', 'A S-1'] },
  ] as const)('printed $printed in order of $multiTemplateMode', ({ printed, ...mode }) => {
    const { pieces } = buildScanCheckBatch(jobOf({ templates, rows, submittedPieces: 3, ...mode }))
    expect(pieces.map(({ templateId, values }) => `${templateId} ${values[0]?.value}`)).toEqual(
      printed,
    )
  })
})

it('matches equal barcodes one after the other, then calls them duplicates', () => {
  const batch = buildScanCheckBatch(jobOf())
  const [first, second] = batch.pieces
  const scan = (...keys: (string | undefined)[]) =>
    checkScannedValue(batch, '6901234567892', new Set(keys.filter((key) => key !== undefined)))
  expect(scan()).toEqual({ kind: 'matched', piece: first, duplicate: false })
  expect(scan(first?.key)).toEqual({ kind: 'matched', piece: second, duplicate: false })
  expect(scan(first?.key, second?.key)).toEqual({ kind: 'matched', piece: first, duplicate: true })
})

describe('a scanned text', () => {
  const gs1 = { mode: 'static', value: '(01)06901234567892(10)A1(21)7' }
  const upc = { mode: 'static', value: '036000291452' }
  const ean = { mode: 'static', value: '0036000291452' }
  const cases = [
    { symbology: 'gs1128', source: gs1, scanned: '(01)06901234567892(10)A1(21)7', kind: 'matched' },
    { symbology: 'gs1128', source: gs1, scanned: '010690123456789210A1217', kind: 'matched' },
    { symbology: 'gs1128', source: gs1, scanned: '010690123456789210A1\x1d217', kind: 'matched' },
    { symbology: 'gs1128', source: gs1, scanned: '(10)B2', kind: 'not-in-batch' },
    { symbology: 'gs1128', source: gs1, scanned: '010690123456788510B2', kind: 'not-in-batch' },
    { symbology: 'gs1128', source: gs1, scanned: '10B2\x1d17251231', kind: 'not-in-batch' },
    { symbology: 'gs1128', source: gs1, scanned: '010690123456788410B2', kind: 'invalid-format' },
    { symbology: 'gs1128', source: gs1, scanned: '10B2\x1d172512', kind: 'invalid-format' },
    { symbology: 'gs1128', source: gs1, scanned: '6901234567892', kind: 'invalid-format' },
    {
      symbology: 'code128',
      source: { mode: 'static', value: '(10)A' },
      scanned: '10A',
      kind: 'not-in-batch',
    },
    { symbology: 'ean13', source: SKU, scanned: '690123456789', kind: 'invalid-format' },
    { symbology: 'ean13', source: ean, scanned: '036000291452', kind: 'matched' },
    { symbology: 'ean13', source: ean, scanned: '012345678905', kind: 'not-in-batch' },
    { symbology: 'upca', source: upc, scanned: '0036000291452', kind: 'matched' },
    { symbology: 'upca', source: upc, scanned: '0012345678905', kind: 'not-in-batch' },
    { symbology: 'upca', source: upc, scanned: '6901234567892', kind: 'invalid-format' },
    { symbology: 'ean13', source: SKU, scanned: '6901234567885', kind: 'not-in-batch' },
    { symbology: 'ean13', source: SKU, scanned: '', kind: 'invalid-format' },
  ]
  it.each(cases)('$scanned is $kind for $symbology', ({ symbology, source, scanned, kind }) => {
    const batch = buildScanCheckBatch(
      jobOf({ templates: [templateOf('T', { symbology, source })] }),
    )
    expect(checkScannedValue(batch, scanned, new Set()).kind).toBe(kind)
  })
})

describe('a stored summary', () => {
  const time = '2024-02-28T08:00:00.000Z'
  const failure = { value: 'x', reason: 'duplicate', scannedAt: time }
  const sound = { checkedPieces: 2, passedPieces: 1, lastCheckedAt: time, failures: [failure] }
  it.each([
    { value: sound, isSound: true },
    { value: { ...sound, note: 1 }, isSound: true },
    { value: null, isSound: false },
    { value: { ...sound, checkedPieces: -1 }, isSound: false },
    { value: { ...sound, lastCheckedAt: '昨天' }, isSound: false },
    { value: { ...sound, failures: [{ ...failure, reason: 'lost' }] }, isSound: false },
  ])('$value', ({ value, isSound }) => {
    expect(isScanCheckLogResult(value)).toBe(isSound)
  })
})
