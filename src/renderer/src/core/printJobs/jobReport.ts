import { scene } from '@/config/scene'
import type {
  PrintConfig,
  PrintedJob,
  PrintRowSnapshot,
  TemplateSnapshot,
} from '../document/records'
import { now } from '../identifiers'
import { assertPrinterName } from '../printLogs/printLog'
import { snapshotBatchSheetRows } from '../printLogs/rowSnapshots'
import { jobTemplateReport } from './jobTemplates'
import { captureJobRows, plannedPiecesOf, type PrintJobRow, type PrintSource } from './printSource'

/**
 * All that a print job is booked by. The report that opens a job tells it as if it had been stopped
 * before its first label.
 */
export interface PrintJobReport extends PrintedJob {
  jobId: string
  purpose: 'print' | 'reprint'
  multiplier: number
  /** Behind those, sent without an answer: nobody knows whether they are out. */
  doubtfulPieces?: number
  rows: PrintJobRow[]
  /** The opening of the project that was printed. */
  loadId?: string
  /** How often columns of that project had moved when it was taken for the job. */
  columnMovesVersion?: number
  /** False while the user keeps no records. */
  keepsLog?: boolean
  /** A reprint's labels that have not been out before, for each template and row. */
  newPieces?: number[][]
  /** This reprint goes on with a stopped job, for which the sheet still asks. */
  isRest?: boolean
  /** This reprint is for product data that has changed behind its labels. */
  isUpdate?: boolean
}

export type PrintJobOutcome = Pick<
  PrintJobReport,
  'status' | 'finishedAt' | 'submittedPieces' | 'doubtfulPieces'
>

export interface JobFacts extends Pick<
  PrintJobReport,
  'loadId' | 'columnMovesVersion' | 'keepsLog' | 'newPieces' | 'isRest' | 'isUpdate'
> {
  readonly printConfig: PrintConfig
  readonly purpose?: PrintJobReport['purpose']
  readonly reprintOf?: string | null
}

/** Fixes now what the record will say: by the job's end the project may look different. */
export function openingReport(
  source: PrintSource,
  template: TemplateSnapshot,
  { printConfig, purpose = 'print', reprintOf = null, ...facts }: JobFacts,
): PrintJobReport {
  const rows = captureJobRows(source)
  const { id: templateId, name: templateName } = source.templates?.[0] ?? template
  const startedAt = now()
  assertPrinterName(source.deviceName)
  return {
    ...jobTemplateReport(source, rows),
    ...facts,
    jobId: crypto.randomUUID(),
    purpose,
    reprintOf,
    status: 'stopped',
    startedAt,
    finishedAt: startedAt,
    printerName: source.deviceName,
    templateId,
    templateName,
    labelSize: scene.preview.labelSizeValue(source.label.width, source.label.height),
    rangeMode: printConfig.rangeMode,
    qtyColumnKey: printConfig.qtyColumnKey ?? '',
    barcodeColumnKey: printConfig.barcodeColumnKey ?? '',
    multiplier: source.multiplier,
    submittedPieces: 0,
    plannedPieces: plannedPiecesOf(rows, source.templates),
    rows,
    rowSnapshots: snapshotsOf(source, printConfig.barcodeColumnKey ?? ''),
  }
}

/** A source holds only the rows that print: their numbers stand beside them. */
function snapshotsOf(
  { columns, rows, rowNumbers }: PrintSource,
  barcodeColumnKey: string,
): PrintRowSnapshot[] {
  const rowIds = rows.map(({ id }) => id)
  return snapshotBatchSheetRows(columns, rows, rowIds, barcodeColumnKey).map((snapshot, index) => ({
    ...snapshot,
    rowNumber: rowNumbers[index] ?? snapshot.rowNumber,
  }))
}
