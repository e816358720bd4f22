import { scene } from '@/config/scene'
import type {
  PrintConfig,
  PrintedJob,
  PrintRowSnapshot,
  TemplateSnapshot,
} from '../document/records'
import { now } from '../identifiers'
import { labelTextsOf } from '../printLogs/labelTexts'
import { assertPrinterName } from '../printLogs/printLog'
import { snapshotBatchSheetRows } from '../printLogs/rowSnapshots'
import { handOut } from '../printLogs/submittedPieces'
import { nextSerialStart, usedPlaces } from '../serial/jobNumbering'
import { fixJobSerial, readJobSerial } from '../serial/jobSerial'
import { placeBehind, rangesOf, withRanges, type UsedNumbers } from '../serial/printedNumbers'
import { readRunningNumbers, runningNumbersOf, type RunningNumber } from '../serial/runningNumbers'
import { readSerialContinuation, readUsedNumbers } from '../serial/serialConfig'
import { isMultiTemplate } from './jobLayout'
import { jobTemplateReport, readJobTemplateReport, usedPiecesByRow } from './jobTemplates'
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
  /** Of the project that was printed. */
  loadId?: string
  /** How often columns of that project had moved when it was taken for the job. */
  columnMovesVersion?: number
  /** False while the user keeps no records. */
  keepsLog?: boolean
  /** What its labels count by. Read with `readRunningNumbers`. */
  runningNumbers?: unknown
  /** Its numbers go on from those of the job before. */
  continuesNumbers?: boolean
  /** As the project had it when the job began. */
  numberSeries?: number
  labelTexts?: string[]
  newPieces?: number[][]
}

export type PrintJobOutcome = Pick<
  PrintJobReport,
  'status' | 'finishedAt' | 'submittedPieces' | 'doubtfulPieces'
>

export interface JobFacts extends Pick<
  PrintJobReport,
  'loadId' | 'columnMovesVersion' | 'keepsLog'
> {
  readonly printConfig: PrintConfig
  readonly purpose?: PrintJobReport['purpose']
  readonly reprintOf?: string | null
  readonly reprinted?: ReprintedLabels
}

/** What a reprint, which has a sheet of its own, keeps of the user's. */
export interface ReprintedLabels {
  readonly qtyColumnKey: string | null
  /** For each template and row the labels that have not been out before. */
  readonly newPieces: number[][]
}

/** Fixes now what the record will say: by the job's end the project may look different. */
export function openingReport(
  source: PrintSource,
  template: TemplateSnapshot,
  { printConfig, purpose = 'print', reprintOf = null, reprinted, ...facts }: JobFacts,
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
    runningNumbers: runningNumbersIn(source),
    continuesNumbers: readSerialContinuation(printConfig).enabled,
    numberSeries: readUsedNumbers(printConfig).series,
    rowSnapshots: snapshotsOf(source, printConfig.barcodeColumnKey ?? ''),
    labelTexts: labelTextsOf(printedTemplates(source), {
      ...source,
      qtyColumnKey: (reprinted ?? printConfig).qtyColumnKey,
    }),
    ...(reprinted && { newPieces: reprinted.newPieces }),
  }
}

function runningNumbersIn(source: PrintSource): RunningNumber[] {
  const elements = printedTemplates(source).flatMap((template) => template.elements)
  return runningNumbersOf({ ...source, elements }, fixJobSerial(source.serial, new Date()))
}

function printedTemplates(source: PrintSource): readonly Pick<PrintSource, 'elements'>[] {
  const { templates } = source
  return templates && isMultiTemplate(templates) ? templates : [source]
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

/**
 * Null when the job used up none. The rest of a stopped job has its numbers from a reprint. The
 * number of a label that may be out is used: another one with it would be there twice.
 */
export function numbersUsedBy(report: PrintJobReport): UsedNumbers | null {
  const { submittedPieces, doubtfulPieces = 0, numberSeries: series = 0 } = report
  const serial = readJobSerial(report.serial)
  const sentPieces = submittedPieces + doubtfulPieces
  if (!serial || sentPieces <= 0) return null
  const order = readJobTemplateReport(report)?.submissionOrder
  const usedByRow = order && usedPiecesByRow(order, sentPieces)
  const take = handOut(sentPieces)
  const usedPerRow = report.rows.map(({ rowId, plannedPieces }) =>
    usedByRow ? (usedByRow.get(rowId) ?? 0) : take(plannedPieces),
  )
  const plannedPerRow = report.rows.map(({ plannedPieces }) => plannedPieces)
  const rows = report.rows.map(({ rowId: id }) => ({ id }))
  const places = usedPlaces(serial, rows, plannedPerRow, usedPerRow)
  const usedPieces = usedPerRow.reduce((sum, pieces) => sum + pieces, 0)
  const added = places.filter((_, rowIndex) => hasNewLabels(report, rowIndex))
  const next = serial.rows
    ? placeBehind(added.flat())
    : nextSerialStart(serial, plannedPerRow, usedPieces)
  const numbers = readRunningNumbers(report.runningNumbers)
  const counts = (wanted: RunningNumber['increment']) =>
    numbers.some(({ increment }) => increment === wanted)
  return {
    // The oldest: what is only repeated never says where a job begins.
    series: added.length > 0 ? series : 0,
    next: {
      pieceIndex: counts('piece') ? next.pieceIndex : serial.pieceOffset,
      rowIndex: counts('row') ? next.rowIndex : serial.rowOffset,
    },
    printed: withRanges(
      [],
      numbers.flatMap((number) => rangesOf(number, places)),
    ),
  }
}

/** Labels that a reprint repeats take no number from the next job. */
function hasNewLabels({ newPieces }: PrintJobReport, rowIndex: number): boolean {
  return newPieces?.some((ofTemplate) => (ofTemplate[rowIndex] ?? 0) > 0) ?? true
}
