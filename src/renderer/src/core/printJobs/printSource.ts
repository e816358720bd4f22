import type { PrintSettings } from '../printing/printSettings'
import { countOfCells } from '../quantity/rowCount'
import { checkJobSize, type TooManyPiecesError } from '../rendering/jobSize'
import type { LabelSource } from './labelSource'
import type { PrecheckInput } from './precheck'

/** Everything a job starts from. */
export interface PrintSource extends LabelSource {
  readonly deviceName: string
  readonly batchSize?: number
  readonly settings: PrintSettings
  readonly pageTitle: string
  readonly precheckInput: Omit<PrecheckInput, 'totalPieces' | 'barcodeRows' | 'requiredFieldIssues'>
}

export interface PrintJobRow {
  rowId: string
  qtyCellAtStart: string
  /** The labels that the row gives with one template. */
  plannedPieces: number
}

type CountedSource = Pick<LabelSource, 'rows' | 'qtyColumnIndex' | 'multiplier'>

export function captureJobRows({ rows, qtyColumnIndex, multiplier }: CountedSource): PrintJobRow[] {
  return rows.map(({ id, cells }) => ({
    rowId: id,
    qtyCellAtStart: cells[qtyColumnIndex ?? -1] ?? '',
    plannedPieces: countOfCells(cells, qtyColumnIndex, multiplier).count,
  }))
}

/** The labels that the rows give with all templates together. */
export function plannedPiecesOf(
  rows: readonly PrintJobRow[],
  templates: readonly unknown[] = [],
): number {
  const ofOne = rows.reduce((sum, { plannedPieces }) => sum + plannedPieces, 0)
  return ofOne * Math.max(1, templates.length)
}

/** Ask before anything is planned: pagination sees one paper at a time. */
export function checkSourceSize(
  source: CountedSource & Pick<LabelSource, 'templates'>,
): TooManyPiecesError | null {
  return checkJobSize(plannedPiecesOf(captureJobRows(source), source.templates))
}
