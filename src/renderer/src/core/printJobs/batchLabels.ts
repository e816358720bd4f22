import { printRenderTexts } from '@/config/previewTexts'
import { rowNumberOf } from '../quantity/printRange'
import type { PrintPiece } from '../rendering/pagination'
import { renderRow } from '../rendering/renderRow'
import type { LabelBitmapCache, LabelRenderResult } from '../rendering/types'
import { piecePosition } from '../serial/rowOrigin'
import { slotAt } from './jobLayout'
import type { PlannedJob } from './planJob'
import type { PrintSource } from './printSource'

export interface RenderableJob extends Pick<PlannedJob, 'layout' | 'serial' | 'origins'> {
  readonly source: Pick<PrintSource, 'rows' | 'rowNumbers' | 'columns'>
}

/** Only the batch about to be sent is drawn: memory follows the batch, not the job. */
export function currentBatchLabels(
  job: PlannedJob,
  batchIndex: number,
  barcodeCache: LabelBitmapCache,
): string[] {
  const { batches, pieces } = job.pagination
  const batch = batches[batchIndex]
  if (!batch) throw new Error(printRenderTexts.invalidBatch)
  if (batch.endIndexExclusive > pieces.length) throw new Error(printRenderTexts.invalidPiece)
  return pieces
    .slice(batch.startIndex, batch.endIndexExclusive)
    .map((piece) => renderPiece(job, piece, barcodeCache).html)
}

/** The preview draws with this too: what it shows is what prints. */
export function renderPiece(
  job: RenderableJob,
  piece: PrintPiece,
  barcodeCache: LabelBitmapCache,
): LabelRenderResult {
  const { source, layout, serial } = job
  const { sourceIndex, templateIndex } = slotAt(layout, piece.rowIndex)
  const row = source.rows[sourceIndex]
  const origin = job.origins[sourceIndex]
  const elements = layout.templates[templateIndex]?.elements
  const label = layout.labels[templateIndex]
  if (!row || !origin || !elements || !label) throw new Error(printRenderTexts.missingRow)
  const { today, batchText } = serial
  const input = { elements, row, columns: source.columns, label, barcodeCache, today, batchText }
  const rowNumber = source.rowNumbers[sourceIndex] ?? rowNumberOf(sourceIndex)
  return renderRow({ ...input, ...piecePosition(origin, piece.indexInRow) }, rowNumber)
}
