import type {
  LabelElement,
  LabelLayout,
  MultiTemplateMode,
  SheetColumn,
  SheetRow,
  TemplateSnapshot,
} from '../document/records'
import type { PrintOutput } from '../printing/printMethod'
import { countOfCells } from '../quantity/rowCount'
import { checkJobSize, type TooManyPiecesError } from '../rendering/jobSize'
import type { SerialInput } from '../serial/jobSerial'
import type { PrecheckInput } from './precheck'

export type JobRow = Pick<SheetRow, 'id' | 'cells'>

export interface JobTemplate extends Readonly<TemplateSnapshot> {
  readonly elements: readonly LabelElement[]
  /** The job's label holds for a template without its own. */
  readonly label?: LabelLayout
}

/** Everything a job starts from. All of it is the job's own copy: edits meanwhile do not reach it. */
export interface PrintSource {
  /** Those in the print range, in sheet order, also the ones that give no label. */
  readonly rows: readonly JobRow[]
  readonly rowNumbers: readonly number[]
  readonly columns: readonly SheetColumn[]
  /** Of a job with one template. */
  readonly elements: readonly LabelElement[]
  readonly label: LabelLayout
  /** Null when none is chosen, -1 when the chosen one is gone. */
  readonly qtyColumnIndex: number | null
  readonly multiplier: number
  readonly deviceName: string
  readonly batchSize?: number
  /** Absent counts as "legacy". */
  readonly method?: PrintOutput
  readonly pageTitle: string
  readonly serial: SerialInput
  /** Counts when there are two or more. */
  readonly templates?: readonly JobTemplate[]
  readonly multiTemplateMode?: MultiTemplateMode
  readonly precheckInput: Omit<PrecheckInput, 'totalPieces' | 'barcodeRows' | 'requiredFieldIssues'>
}

export interface PrintJobRow {
  rowId: string
  qtyCellAtStart: string
  /** For one template. */
  plannedPieces: number
}

type CountedSource = Pick<PrintSource, 'rows' | 'qtyColumnIndex' | 'multiplier'>

export function captureJobRows(source: CountedSource): PrintJobRow[] {
  const index = source.qtyColumnIndex === -1 ? null : source.qtyColumnIndex
  return source.rows.map(({ id, cells }) => ({
    rowId: id,
    qtyCellAtStart: index === null ? '' : (cells[index] ?? ''),
    plannedPieces: countOfCells(cells, index, source.multiplier).count,
  }))
}

/** With all templates together. */
export function plannedPiecesOf(
  rows: readonly PrintJobRow[],
  templates: readonly unknown[] | undefined,
): number {
  const templateCount = Math.max(1, templates?.length ?? 1)
  return rows.reduce((sum, { plannedPieces }) => sum + plannedPieces, 0) * templateCount
}

/** Ask before anything is planned: pagination sees one paper at a time. */
export function checkSourceSize(
  source: CountedSource & { readonly templates?: readonly unknown[] },
): TooManyPiecesError | null {
  return checkJobSize(plannedPiecesOf(captureJobRows(source), source.templates))
}
