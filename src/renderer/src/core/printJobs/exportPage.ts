import type { PageSizeMicrons } from '../printing/pageSize'
import { BarcodeCache } from '../rendering/barcodes/barcodeCache'
import { toPageSizeMicrons } from '../rendering/pageGeometry'
import { buildPrintPage } from '../rendering/printPageBuilder'
import type { LabelBitmap } from '../rendering/types'
import { renderPiece } from './batchLabels'
import { planLabels } from './planLabels'
import type { LabelSource } from './labelSource'

export interface ExportPage {
  /** Empty when there are no labels. */
  readonly html: string
  readonly pieces: number
  readonly pageSizeMicrons: PageSizeMicrons
}

const ONE_LABEL = { cols: 1, rows: 1 }

/** Every label that a print of the source would give, each on a page of its own. */
export function buildExportPage(source: LabelSource, title: string, now: Date): ExportPage {
  const plan = planLabels(source, now, { pageLayout: () => ONE_LABEL })
  const barcodeCache = new BarcodeCache<LabelBitmap>()
  const labels = plan.pagination.pieces.map((piece) => renderPiece(plan, piece, barcodeCache).html)
  const size = { widthMm: source.label.width, heightMm: source.label.height }
  return {
    html: labels.length === 0 ? '' : buildPrintPage(labels, size, { title }),
    pieces: labels.length,
    pageSizeMicrons: toPageSizeMicrons(size),
  }
}
