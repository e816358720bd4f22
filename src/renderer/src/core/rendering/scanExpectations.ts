import type { BarcodeSymbology, LabelElement, SheetColumn } from '../document/records'
import { rowOriginsFor } from '../serial/jobNumbering'
import type { JobSerial } from '../serial/jobSerial'
import { piecePosition, type RowOrigin } from '../serial/rowOrigin'
import type { StoredRow } from '../sheet/data/storedRow'
import { validateBarcode } from './barcodeContent'
import { barcodeValue } from './barcodeValue'
import type { VariableContext } from './variableSource'

export interface ScanCheckInput {
  readonly columns: readonly SheetColumn[]
  /** In job order. */
  readonly rows: readonly ScanCheckRow[]
  readonly templates: readonly ScanCheckTemplate[]
  readonly serial: JobSerial
  /** Whether a job of several templates printed row by row, as usual, or template by template. */
  readonly multiTemplateMode?: 'row' | 'template'
  /** Absent when the whole job was sent to the printer. */
  readonly submittedPieces?: number
}

export interface ScanCheckRow extends Pick<StoredRow, 'id' | 'cells'> {
  /** As the user counts: the first data row is 2. */
  readonly rowNumber: number
  /** Planned for one template. */
  readonly pieces: number
}

interface ScanCheckTemplate {
  readonly id: string
  readonly elements: readonly LabelElement[]
}

export interface ExpectedScanValue {
  readonly value: string
  readonly symbology: BarcodeSymbology
}

export interface ScanCheckPiece {
  readonly key: string
  readonly rowId: string
  readonly rowNumber: number
  /** From 1, within its row and template. */
  readonly pieceNumber: number
  readonly templateId: string
  readonly values: readonly ExpectedScanValue[]
}

export interface ScanCheckBatch {
  /** In print order. */
  readonly pieces: readonly ScanCheckPiece[]
  readonly symbologies: readonly BarcodeSymbology[]
}

/** The pieces that reached the printer and carry a barcode, with what a scanner must read. */
export function buildScanCheckBatch(input: ScanCheckInput): ScanCheckBatch {
  const pieces = submittedPieces(input).filter(({ values }) => values.length > 0)
  const symbologies = pieces.flatMap(({ values }) => values.map(({ symbology }) => symbology))
  return { pieces, symbologies: [...new Set(symbologies)] }
}

/** A stopped job's unsent pieces are not even looked at. */
function submittedPieces(input: ScanCheckInput): ScanCheckPiece[] {
  const limit = Math.max(0, Math.floor(input.submittedPieces ?? Infinity))
  const pieces: ScanCheckPiece[] = []
  for (const piece of allPieces(input)) {
    if (pieces.length >= limit) break
    pieces.push(piece)
  }
  return pieces
}

function* allPieces(input: ScanCheckInput): Generator<ScanCheckPiece> {
  const { rows, serial } = input
  const origins = rowOriginsFor(serial, rows, rows.map(safePieces))
  const sources = rows.flatMap((row, index) => {
    const origin = origins[index]
    return origin ? [{ row, origin }] : []
  })
  for (const { row, origin, template } of inPrintOrder(sources, input)) {
    for (let index = 0; index < safePieces(row); index += 1) {
      yield {
        key: [template.id, row.id, index].join('\0'),
        rowId: row.id,
        rowNumber: row.rowNumber,
        pieceNumber: index + 1,
        templateId: template.id,
        values: expectedValues(template, pieceContext(input, row, origin, index)),
      }
    }
  }
}

interface NumberedRow {
  readonly row: ScanCheckRow
  readonly origin: RowOrigin
}

function inPrintOrder(
  rows: readonly NumberedRow[],
  { templates, multiTemplateMode }: ScanCheckInput,
): (NumberedRow & { template: ScanCheckTemplate })[] {
  return multiTemplateMode === 'template'
    ? templates.flatMap((template) => rows.map((row) => ({ ...row, template })))
    : rows.flatMap((row) => templates.map((template) => ({ ...row, template })))
}

function safePieces({ pieces }: ScanCheckRow): number {
  return Number.isSafeInteger(pieces) && pieces > 0 ? pieces : 0
}

function pieceContext(
  { columns, serial }: ScanCheckInput,
  row: ScanCheckRow,
  origin: RowOrigin,
  indexInRow: number,
): VariableContext {
  const { today, batchText } = serial
  return {
    row,
    columns,
    today,
    ...piecePosition(origin, indexInRow),
    ...(batchText !== undefined && { batchText }),
  }
}

/** As printed: no barcode leaves without its check digit. Equal barcodes count once. */
function expectedValues(
  { elements }: ScanCheckTemplate,
  context: VariableContext,
): ExpectedScanValue[] {
  const values = new Map<string, ExpectedScanValue>()
  for (const element of elements) {
    if (element.type !== 'barcode' || !element.visible || !element.barcode) continue
    const content = barcodeValue(element, context)
    if (content === '') continue
    const { symbology = 'code128' } = element.barcode
    const { completedValue } = validateBarcode(symbology, content)
    const key = `${symbology}\0${completedValue}`
    if (!values.has(key)) values.set(key, { value: completedValue, symbology })
  }
  return [...values.values()]
}
