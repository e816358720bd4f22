/*
 * Pins down which values the checks for page sizes, preview snapshots, print job reports and
 * diagnostics summaries accept. Each group starts from a valid record and changes one thing at a
 * time, so a failing case points at a single rule. Where a check has more than one message, the
 * tables also state which one is expected, which fixes the order of the checks.
 */
import { describe, expect, it } from 'vitest'
import { jobResult } from '../testing/jobResult'
import { assertDiagnosticsSummary } from './diagnosticsSummary'
import { assertPageSizeMicrons } from './pageSize'
import { isPrintJobReport } from './printJobReport'
import { assertPreviewSnapshot } from './previewSnapshot'

/**
 * Stand-alone words instead of real messages show that the snapshot check throws what its caller
 * passes in.
 */
const words = { notRecord: 'no record', invalid: 'invalid' }

/** The same record with one member left out. */
function without(record: object, key: string): Record<string, unknown> {
  // Builds a new object, so the shared valid record stays intact for the other cases.
  return Object.fromEntries(Object.entries(record).filter(([name]) => name !== key))
}

describe('a page size', () => {
  const sides = '参数 pageSizeMicrons.width / height 必须是大于 0 的整数微米值'
  // The empty list gets the second message: it is an object and passes the first test, but has no
  // width or height.
  it.each([
    [null, '参数 pageSizeMicrons 必须包含 width 和 height'],
    [[], sides],
    [{ width: 50_000, height: 0 }, sides],
    [{ width: 50_000.5, height: 30_000 }, sides],
    [{ width: '50000', height: 30_000 }, sides],
  ])('%j is refused', (value, message) => {
    expect(() => assertPageSizeMicrons(value)).toThrow(message)
  })
})

describe('a preview snapshot', () => {
  const snapshot = { sheet: {}, printConfig: {}, label: {}, template: null }

  // The entries are plain objects, so it.each hands each one over whole; the arrays in the next
  // table are spread into arguments.
  it.each([
    snapshot,
    { ...snapshot, reprintOf: null },
    { ...snapshot, template: {}, purpose: 'reprint', reprintOf: 'job' },
  ])('%j passes', (value) => {
    expect(() => assertPreviewSnapshot(value, words)).not.toThrow()
  })

  // A missing template differs from a null one: null passes above, absence is invalid. A reprint
  // needs a filled job id, and a plain print must not name one.
  it.each([
    [[], 'no record'],
    [without(snapshot, 'template'), 'invalid'],
    [{ ...snapshot, template: [] }, 'invalid'],
    [{ ...snapshot, label: 'a' }, 'invalid'],
    [{ ...snapshot, purpose: 'reprint', reprintOf: '' }, 'invalid'],
    [{ ...snapshot, purpose: 'print', reprintOf: 'job' }, 'invalid'],
    [{ ...snapshot, purpose: 'export' }, 'invalid'],
  ])('%j is refused', (value, message) => {
    expect(() => assertPreviewSnapshot(value, words)).toThrow(message)
  })
})

describe('the report of a print job', () => {
  // With two templates the planned pieces must double: 10 passes, while the unchanged count is
  // refused. The same record inside a list is refused too.
  it.each<[string, unknown, boolean]>([
    ['as it should be', jobResult, true],
    ['with one template in the list', { ...jobResult, templates: [{}] }, true],
    ['with two templates', { ...jobResult, templates: [{}, {}], plannedPieces: 10 }, true],
    ['with two templates counted once', { ...jobResult, templates: [{}, {}] }, false],
    ['without the reprinted job', without(jobResult, 'reprintOf'), false],
    ['of a reprint of nothing', { ...jobResult, purpose: 'reprint' }, false],
    ['without rows', { ...jobResult, rows: [] }, false],
    ['with more pieces than planned', { ...jobResult, submittedPieces: 6 }, false],
    [
      'with a row that has no id',
      { ...jobResult, rows: [{ rowId: '', qtyCellAtStart: '', plannedPieces: 5 }] },
      false,
    ],
    ['without a printer', { ...jobResult, printerName: '' }, false],
    ['with half a multiplier', { ...jobResult, multiplier: 1.5 }, false],
    ['as a list', [jobResult], false],
  ])('%s', (_, value, isValid) => {
    expect(isPrintJobReport(value)).toBe(isValid)
  })
})

describe('a diagnostics summary', () => {
  // Shows the permitted gaps: no file path, no rows, empty column and template names, and no
  // quantity column.
  const summary = {
    filePath: null,
    rowCount: 0,
    columnNames: ['款号', ''],
    templateCount: 1,
    currentTemplate: { name: '', elementCount: 2 },
    paperWidthMm: 45,
    paperHeightMm: 100,
    quantityColumn: null,
    barcodeColumn: { key: 'c1', name: '条码' },
  }
  const fields = '诊断摘要字段无效'
  const keys = '诊断摘要只允许包含规定的元数据字段'

  it('passes with metadata alone', () => {
    expect(() => assertDiagnosticsSummary(summary)).not.toThrow()
  })

  // The expected message tells the stages apart. A wrong set of top-level keys gives the first,
  // while an extra member inside currentTemplate is found later and counts as an invalid field.
  it.each([
    ['cell contents', { ...summary, rows: [['机密']] }, keys],
    ['a key missing', without(summary, 'filePath'), keys],
    ['a line break in a name', { ...summary, columnNames: ['a\n【软件】'] }, fields],
    ['a very long name', { ...summary, columnNames: ['a'.repeat(501)] }, fields],
    ['an empty path', { ...summary, filePath: '' }, fields],
    [
      'more of the template',
      { ...summary, currentTemplate: { name: '', elementCount: 2, elements: [] } },
      fields,
    ],
    ['a column without key', { ...summary, barcodeColumn: { key: '', name: '' } }, fields],
    ['paper without a size', { ...summary, paperWidthMm: Infinity }, fields],
  ])('is refused with %s', (_, value, message) => {
    expect(() => assertDiagnosticsSummary(value)).toThrow(message)
  })
})
