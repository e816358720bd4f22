import type {
  LabelElement,
  LabelLayout,
  MultiTemplateMode,
  PrintConfig,
  SheetColumn,
  Template,
  TemplateSnapshot,
} from '../document/records'
import { isInPrintRange, rowNumberOf } from '../quantity/printRange'
import { qtyColumnIndexOf } from '../quantity/rowCount'
import type { SerialInput } from '../serial/jobSerial'
import { serialInputForConfig } from '../serial/serialConfig'
import type { StoredRow } from '../sheet/data/storedRow'

export type JobRow = Pick<StoredRow, 'id' | 'cells'>

interface TemplateContent extends Pick<Template, 'autoCompleteBarcodeCheckDigit'> {
  readonly elements: readonly LabelElement[]
}

export interface JobTemplate extends Readonly<TemplateSnapshot>, TemplateContent {
  /** The job's label holds for a template without its own. */
  readonly label?: LabelLayout
}

/** What labels are drawn with. The content is that of a job with one template. */
export interface LabelDesign extends TemplateContent {
  readonly label: LabelLayout
  /** Counts when there are two or more. */
  readonly templates?: readonly JobTemplate[]
  readonly multiTemplateMode?: MultiTemplateMode
}

/**
 * What labels are drawn from, on the screen, in files and on paper. Edits replace these records and
 * never change them, so that none reaches a source that was made before.
 */
export interface LabelSource extends LabelDesign {
  /** Those in the print range, in sheet order, also the ones that give no label. */
  readonly rows: readonly JobRow[]
  readonly rowNumbers: readonly number[]
  readonly columns: readonly SheetColumn[]
  /** Null when none is chosen; -1 when the chosen one is gone, and then nothing prints. */
  readonly qtyColumnIndex: number | null
  readonly multiplier: number
  readonly serial: SerialInput
}

interface PrintedSheet {
  readonly rows: readonly StoredRow[]
  readonly columns: readonly SheetColumn[]
  /** Where the sheet holds only some rows of the user's: their numbers in his. */
  readonly rowNumbers?: readonly number[] | null
}

/** The one way from a sheet to its labels: whoever shows or prints them gets the same. */
export function labelSourceOf(
  { rows, columns, rowNumbers }: PrintedSheet,
  printConfig: PrintConfig,
  design: LabelDesign,
): LabelSource {
  const rowIndexes = [...rows.keys()].filter((index) =>
    isInPrintRange(printConfig, index, rows[index]),
  )
  return {
    ...design,
    rows: rowIndexes.flatMap((index) => rows[index] ?? []),
    rowNumbers: rowIndexes.map((index) => rowNumbers?.[index] ?? rowNumberOf(index)),
    columns,
    qtyColumnIndex: qtyColumnIndexOf(columns, printConfig.qtyColumnKey),
    multiplier: printConfig.multiplier,
    serial: serialInputForConfig(printConfig),
  }
}
