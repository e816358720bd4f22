import { printRenderTexts } from '@/config/previewTexts'
import { rowNumberOf } from '../quantity/printRange'
import type { PrintPiece } from '../rendering/pagination'
import { renderRow } from '../rendering/renderRow'
import type { LabelBitmapCache, LabelRenderResult } from '../rendering/types'
import { piecePosition } from '../serial/rowOrigin'
import { slotAt } from './jobLayout'
import type { PlannedJob } from './planJob'
import type { LabelPlan } from './planLabels'

export interface JobLabel extends LabelRenderResult {
  /** As the user counts. */
  readonly rowNumber: number
}

/** Only the batch about to be sent is drawn: memory follows the batch, not the job. */
export function currentBatchLabels(
  job: PlannedJob,
  batchIndex: number,
  barcodeCache: LabelBitmapCache,
): JobLabel[] {
  const { batches, pieces } = job.pagination
  const batch = batches[batchIndex]
  if (!batch) throw new Error(printRenderTexts.invalidBatch)
  if (batch.endIndexExclusive > pieces.length) throw new Error(printRenderTexts.invalidPiece)
  return pieces
    .slice(batch.startIndex, batch.endIndexExclusive)
    .map((piece) => renderPiece(job, piece, barcodeCache))
}

/** Every label of a job, a preview or an export is drawn here: what one shows is what prints. */
export function renderPiece(
  job: Pick<LabelPlan, 'source' | 'layout' | 'serial' | 'origins'>,
  piece: PrintPiece,
  barcodeCache: LabelBitmapCache,
): JobLabel {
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
  const position = piecePosition(origin, piece.indexInRow)
  return { ...renderRow({ ...input, ...position }, rowNumber), rowNumber }
}
