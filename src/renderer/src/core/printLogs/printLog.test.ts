import { describe, expect, it } from 'vitest'
import type { PrintLog } from '../document/records'
import { buildPrintRecords } from './cloudRecord'
import { buildMultiTemplatePrintPlan } from './multiTemplatePlan'
import { resolve } from './reprintResolution'
import { snapshotBatchSheetRows } from './rowSnapshots'

const templates = ['T1', 'T2'].map((id) => {
  return { id, name: id, updatedAt: '2026-01-01T00:00:00Z', elements: [] }
})
const NO_SHEET = { columns: [], qtyColumnKey: null }
const rows = [
  { rowId: 'A', plannedPieces: 2 },
  { rowId: 'C', plannedPieces: 1 },
]

function logOf(submittedPieces: number, mode?: 'row' | 'template'): PrintLog {
  const plan = mode && buildMultiTemplatePrintPlan({ rows, templates, mode, batchSize: 1 })
  return {
    id: 'log',
    startedAt: '2026-02-01T00:00:00Z',
    finishedAt: '2026-02-01T00:01:00Z',
    status: 'stopped',
    templateId: 'T1',
    templateName: 'T1',
    ...(plan && { templates, submissionOrder: plan.submissionOrder }),
    printerName: 'P'.repeat(200),
    labelSize: '',
    rangeMode: 'all',
    rowIds: ['A', 'B', 'C'],
    rowQuantities: [2, 0, 1],
    plannedPieces: plan?.totalPieces ?? 3,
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

it.each([
  { name: 'repeated labels', newPieces: [[0, 0, 0]], sent: 3, records: ['reprint 3: 2/2 0/0 1/1'] },
  {
    name: 'labels of an older version',
    newPieces: undefined,
    sent: 3,
    records: ['reprint 3: 2/2 0/0 1/1'],
  },
  {
    name: 'what had not been sent',
    newPieces: [[2, 0, 1]],
    sent: 2,
    records: ['print 2: 2/2 0/0 0/1'],
  },
  {
    name: 'both',
    newPieces: [[1, 0, 1]],
    sent: 2,
    records: ['print 1: 1/1 0/0 0/1', 'reprint 1: 1/1 0/0 0/0'],
  },
  {
    name: 'a stopped job that was begun anew',
    reprintOf: null,
    newPieces: [[0, 0, 1]],
    sent: 3,
    records: ['print 1: 0/0 0/0 1/1', 'reprint 2: 2/2 0/0 0/0'],
  },
])('the office counts of repeated labels what had not been out: $name', (example) => {
  const { newPieces, sent, records, reprintOf = 'first' } = example
  const log = { ...logOf(sent), reprintOf, newPieces }
  const built = buildPrintRecords(log, ofTask)
  expect(
    built.map(({ isReprint, submittedPieces, ...record }) => {
      const shares = record.rows.map(({ submitted, planned }) => `${submitted}/${planned}`)
      return `${isReprint ? 'reprint' : 'print'} ${submittedPieces}: ${shares.join(' ')}`
    }),
  ).toEqual(records)
  expect(new Set(built.map(({ id }) => id)).size).toBe(records.length)
})

describe('a record', () => {
  it.each([
    { sent: 2, mode: undefined, shares: '2/2 0/0 0/1' },
    { sent: 3, mode: 'row', shares: '3/4 0/0 0/2' },
    { sent: 5, mode: 'row', shares: '4/4 0/0 1/2' },
    { sent: 4, mode: 'template', shares: '3/4 0/0 1/2' },
  ] as const)('of $sent pieces by $mode gives its rows $shares', ({ sent, mode, shares }) => {
    const log = logOf(sent, mode)
    const [record] = buildPrintRecords(log, ofTask)
    const given = record?.rows.map(({ submitted, planned }) => `${submitted}/${planned}`)
    expect(given?.join(' ')).toBe(shares)
    expect(record?.printerName).toHaveLength(120)
  })

  it('tells what has become of its rows and templates', () => {
    const changed = templates.map((template) => ({
      ...template,
      updatedAt: '2026-03-01T00:00:00Z',
    }))
    const log = logOf(6, 'row')
    const statuses = [templates, changed, changed.slice(0, 1)].map(
      (now) => resolve(log, { ...NO_SHEET, rows: [] }, now).templateStatus,
    )
    expect(statuses).toEqual(['same', 'modified', 'deleted'])
    expect(resolve(log, { ...NO_SHEET, rows: [{ id: 'C', cells: [] }] }, templates)).toMatchObject({
      items: [{ found: false }, { found: false }, { rowIndex: 0, originalQty: 1 }],
      missingRowIds: ['A', 'B'],
    })
  })

  it('keeps style code, SKU and barcode of the rows that the sheet has', () => {
    const columns = [
      { key: 'A', name: ' 款号（新）' },
      { key: 'B', name: 'sku编码' },
    ]
    const sheetRows = [{ id: 'A', cells: ['K1', 'S1'] }]
    expect(snapshotBatchSheetRows(columns, sheetRows, ['gone', 'A'], 'B')).toEqual([
      { rowId: 'gone', styleCode: '', sku: '' },
      { rowId: 'A', styleCode: 'K1', sku: 'S1', rowNumber: 2, barcodeValue: 'S1' },
    ])
  })
})
