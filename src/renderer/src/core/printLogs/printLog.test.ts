import { describe, expect, it } from 'vitest'
import type { PrintLog } from '../document/records'
import { buildPrintRecord } from './cloudRecord'
import { buildMultiTemplatePrintPlan } from './multiTemplatePlan'
import { resolve } from './reprintResolution'
import { snapshotBatchSheetRows } from './rowSnapshots'

const templates = ['T1', 'T2'].map((id) => ({ id, name: id, updatedAt: '2026-01-01T00:00:00Z' }))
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

describe('a record', () => {
  it.each([
    { sent: 2, mode: undefined, shares: '2/2 0/0 0/1', unsubmitted: ['C'] },
    { sent: 3, mode: 'row', shares: '3/4 0/0 0/2', unsubmitted: ['A', 'C'] },
    { sent: 5, mode: 'row', shares: '4/4 0/0 1/2', unsubmitted: ['C'] },
    { sent: 4, mode: 'template', shares: '3/4 0/0 1/2', unsubmitted: ['A', 'C'] },
  ] as const)(
    'of $sent pieces by $mode gives its rows $shares',
    ({ sent, mode, shares, unsubmitted }) => {
      const log = logOf(sent, mode)
      const versions = { templateVersionId: 't', datasetVersionId: 'd', clientAppVersion: '1' }
      const record = buildPrintRecord(log, {
        kind: 'task',
        taskId: 'k',
        taskRevision: 1,
        ...versions,
      })
      expect(record.rows.map(({ submitted, planned }) => `${submitted}/${planned}`).join(' ')).toBe(
        shares,
      )
      expect(record.printerName).toHaveLength(120)
      expect(resolve(log, [], templates).unsubmittedRowIds).toEqual(unsubmitted)
    },
  )

  it('tells what has become of its rows and templates', () => {
    const changed = templates.map((template) => ({
      ...template,
      updatedAt: '2026-03-01T00:00:00Z',
    }))
    const log = logOf(6, 'row')
    const statuses = [templates, changed, changed.slice(0, 1)].map(
      (now) => resolve(log, [], now).templateStatus,
    )
    expect(statuses).toEqual(['same', 'modified', 'deleted'])
    expect(resolve(log, [{ id: 'C' }], templates)).toMatchObject({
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
