/*
 * Builds one print document with a page for each piece that the chosen rows ask for. `paginate`
 * turns quantities into pieces, each row gets the origin of its serial numbers, and each piece is
 * rendered at its position within its row. Rows, origins and row numbers belong together by index,
 * so their order must not change on the way.
 */
import type { PageSizeMicrons } from '@/core/printing/pageSize'
import type { LabelElement, LabelLayout, SheetColumn, SheetRow } from '../document/records'
import { rowNumberOf } from '../quantity/printRange'
import { piecesPerRow, rowOriginsFor } from '../serial/jobNumbering'
import { fixJobSerial, type SerialInput } from '../serial/jobSerial'
import { piecePosition } from '../serial/rowOrigin'
import { toPageSizeMicrons } from './pageGeometry'
import { paginate } from './pagination'
import { buildPrintPage } from './printPageBuilder'
import { renderRow } from './renderRow'
import type { LabelBitmap } from './types'

export interface ExportSource {
  /** The chosen rows in sheet order. */
  readonly rows: readonly Pick<SheetRow, 'id' | 'cells'>[]
  /** As the user counts them. Absent: the rows are the whole sheet. */
  readonly rowNumbers?: readonly number[]
  readonly columns: readonly SheetColumn[]
  readonly elements: readonly LabelElement[]
  readonly label: Pick<LabelLayout, 'width' | 'height'>
  readonly qtyColumnIndex: number | null
  readonly multiplier: number
  readonly serial: SerialInput
  readonly title: string
}

export interface ExportPage {
  /** Empty when there are no labels. */
  readonly html: string
  readonly pieces: number
  /**
   * Follows from the label's size alone, so it is filled in even without labels.
   */
  readonly pageSizeMicrons: PageSizeMicrons
}

/** Every label that a print of the rows would give, each on a page of its own. */
export function buildExportPage(source: ExportSource, now: Date): ExportPage {
  const labels = renderPieces(source, now)
  const size = { widthMm: source.label.width, heightMm: source.label.height }
  return {
    html: labels.length === 0 ? '' : buildPrintPage(labels, size, { title: source.title }),
    pieces: labels.length,
    pageSizeMicrons: toPageSizeMicrons(size),
  }
}

function renderPieces(source: ExportSource, now: Date): string[] {
  const { rows, columns, elements, label } = source
  const { pieces } = paginate(source)
  // Fixed once for the job: all labels share one day and batch text, even if rendering runs past
  // midnight.
  const { today, batchText, ...numbering } = fixJobSerial(source.serial, now)
  // Numbers may go on from row to row, so the origins need the piece counts of the rows.
  const origins = rowOriginsFor(numbering, rows, piecesPerRow(pieces, rows.length))
  // One cache for the whole export lets equal barcodes on different pieces share a bitmap.
  const barcodeCache = new Map<string, LabelBitmap>()
  return pieces.map(({ rowIndex, indexInRow }) => {
    const row = rows[rowIndex]
    const origin = origins[rowIndex]
    if (!row || !origin) throw new Error('Missing source row')
    const position = piecePosition(origin, indexInRow)
    const input = { elements, row, columns, label, barcodeCache, today, batchText, ...position }
    // For a selection the user's own count holds, not the place among the chosen rows.
    return renderRow(input, source.rowNumbers?.[rowIndex] ?? rowNumberOf(rowIndex)).html
  })
}
