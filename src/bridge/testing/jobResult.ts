import type { PrintJobReport } from '../records'

/** The report of a stopped job of five labels. */
export const jobResult: PrintJobReport = {
  jobId: 'job',
  startedAt: '2026-01-02T03:04:05.678Z',
  finishedAt: '2026-01-02T03:05:05.678Z',
  printerName: 'TSC',
  templateId: 't1',
  templateName: '吊牌',
  labelSize: '50 × 30 mm',
  qtyColumnKey: '',
  barcodeColumnKey: '',
  purpose: 'print',
  reprintOf: null,
  status: 'stopped',
  rangeMode: 'rows',
  multiplier: 1,
  plannedPieces: 5,
  submittedPieces: 0,
  rows: [
    { rowId: 'r1', qtyCellAtStart: '3', plannedPieces: 3 },
    { rowId: 'r2', qtyCellAtStart: '', plannedPieces: 2 },
  ],
}
