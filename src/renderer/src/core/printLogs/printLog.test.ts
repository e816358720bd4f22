/*
 * Checks how a print record is turned into one for the office, how it is held against today's
 * sheet and templates, and how row codes are kept. `logOf` builds the record for the first two,
 * with a chosen count of sent pieces.
 */
import { describe, expect, it } from 'vitest'
import type { PrintLog } from '../document/records'
import { buildPrintRecord } from './cloudRecord'
import { orderSegments } from './multiTemplatePlan'
import { resolve } from './reprintResolution'
import { snapshotBatchSheetRows } from './rowSnapshots'

const templates = ['T1', 'T2'].map((id) => {
  return { id, name: id, updatedAt: '2026-01-01T00:00:00Z', elements: [] }
})
/**
 * B is left out, since `orderSegments` refuses a row without pieces; the record still lists it
 * with quantity 0.
 */
const rows = [
  { rowId: 'A', plannedPieces: 2 },
  { rowId: 'C', plannedPieces: 1 },
]

/**
 * Without a mode there is one template and 2 + 1 = 3 planned pieces; with a mode, two templates
 * make 6.
 */
function logOf(submittedPieces: number, mode?: 'row' | 'template'): PrintLog {
  return {
    id: 'log',
    startedAt: '2026-02-01T00:00:00Z',
    finishedAt: '2026-02-01T00:01:00Z',
    status: 'stopped',
    templateId: 'T1',
    templateName: 'T1',
    ...(mode && { templates, submissionOrder: orderSegments({ rows, templates, mode }) }),
    printerName: 'P'.repeat(200),
    labelSize: '',
    rangeMode: 'all',
    rowIds: ['A', 'B', 'C'],
    rowQuantities: [2, 0, 1],
    plannedPieces: mode ? 6 : 3,
    submittedPieces,
    qtyColumnKey: '',
    barcodeColumnKey: '',
    reprintOf: null,
  }
}

const ofTask = {
  kind: 'task',
  taskId: 'k',
  taskRevision: 1,
  templateVersionId: 't',
  datasetVersionId: 'd',
  clientAppVersion: '1',
} as const

// In the first case all 3 pieces are new. In the second only 2 are, so one repeats. Without
// `newPieces` the record cannot tell, and counts as a reprint.
it.each([
  { name: 'what had not been sent', newPieces: [[2, 0, 1]], isReprint: false },
  { name: 'that and repeated labels', newPieces: [[1, 0, 1]], isReprint: true },
  { name: 'labels of an older version', newPieces: undefined, isReprint: true },
])('a reprint is one to the office unless it sends only new labels: $name', (example) => {
  const { newPieces, isReprint } = example
  const record = buildPrintRecord({ ...logOf(3), reprintOf: 'first', newPieces }, ofTask)
  const reprintOf = isReprint ? 'first' : null
  expect(record).toMatchObject({ id: 'log', isReprint, reprintOf, submittedPieces: 3 })
})

describe('a record', () => {
  // By row, 3 pieces are A with T1 (2) and A with T2 (1): A has 3 of 4. By template, 4 are A (2)
  // and C (1) with T1, then A with T2 (1): 3 of 4 and 1 of 2.
  it.each([
    { sent: 2, mode: undefined, shares: '2/2 0/0 0/1' },
    { sent: 3, mode: 'row', shares: '3/4 0/0 0/2' },
    { sent: 5, mode: 'row', shares: '4/4 0/0 1/2' },
    { sent: 4, mode: 'template', shares: '3/4 0/0 1/2' },
  ] as const)('of $sent pieces by $mode gives its rows $shares', ({ sent, mode, shares }) => {
    const log = logOf(sent, mode)
    const record = buildPrintRecord(log, ofTask)
    const given = record.rows.map(({ submitted, planned }) => `${submitted}/${planned}`)
    expect(given.join(' ')).toBe(shares)
    expect(record.printerName).toHaveLength(120)
  })

  it('tells what has become of its rows and templates', () => {
    const changed = templates.map((template) => ({
      ...template,
      updatedAt: '2026-03-01T00:00:00Z',
    }))
    const log = logOf(6, 'row')
    // The job began in February, so templates of January are the same and those of March modified.
    // Once T2 is gone, that outweighs the change of T1.
    const statuses = [templates, changed, changed.slice(0, 1)].map(
      (now) => resolve(log, [], now).templateStatus,
    )
    expect(statuses).toEqual(['same', 'modified', 'deleted'])
    // C is third in the record but first in the sheet: index 0 is from the sheet, quantity 1 from
    // the record.
    expect(resolve(log, [{ id: 'C' }], templates)).toMatchObject({
      items: [{ rowIndex: null }, { rowIndex: null }, { rowIndex: 0, originalQty: 1 }],
      missingRowIds: ['A', 'B'],
    })
  })

  it('keeps style code, SKU and barcode of the rows that the sheet has', () => {
    const columns = [
      { key: 'A', name: ' 款号（新）' },
      { key: 'B', name: 'sku编码' },
    ]
    const sheetRows = [{ id: 'A', cells: ['K1', 'S1'] }]
    // The row that is gone keeps its place, with empty codes. Column B serves as both SKU and
    // barcode.
    expect(snapshotBatchSheetRows(columns, sheetRows, ['gone', 'A'], 'B')).toEqual([
      { rowId: 'gone', styleCode: '', sku: '' },
      { rowId: 'A', styleCode: 'K1', sku: 'S1', rowNumber: 2, barcodeValue: 'S1' },
    ])
  })
})
