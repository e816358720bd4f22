import type { PrintLog } from '@/core/document/records'

/** The record of a job that printed two labels of row a and three of row b. */
export function loggedJob(more: Partial<PrintLog> = {}): PrintLog {
  return {
    id: 'log',
    startedAt: '2026-10-11T23:29:00.000Z',
    finishedAt: '2026-10-11T23:30:00.000Z',
    status: 'completed',
    templateId: 'tag',
    templateName: '吊牌',
    printerName: 'TSC',
    labelSize: '50 × 30 mm',
    rangeMode: 'all',
    rowIds: ['a', 'b'],
    rowQuantities: [2, 3],
    plannedPieces: 5,
    submittedPieces: 5,
    qtyColumnKey: 'C',
    barcodeColumnKey: 'A',
    reprintOf: null,
    ...more,
  }
}
