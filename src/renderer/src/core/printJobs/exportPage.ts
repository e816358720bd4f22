import { scene } from '@/config/scene'
import type { PageSizeMicrons } from '../printing/pageSize'
import { BarcodeCache } from '../rendering/barcodes/barcodeCache'
import { loadLabelTools } from '../rendering/labelTools'
import { toPageSizeMicrons } from '../rendering/pageGeometry'
import { buildPrintPage } from '../rendering/printPageBuilder'
import type { LabelBitmap } from '../rendering/types'
import { runInSlices } from '../slices'
import { findCutCodes } from './barcodePrecheck'
import { renderPiece, type JobLabel } from './batchLabels'
import { cutContentText, findCutTexts } from './cutContent'
import { findEmptyRows } from './emptyRows'
import { jobRemarks } from './jobRemarks'
import { findingsText } from './labelFindings'
import { planLabels } from './planLabels'
import type { LabelSource } from './labelSource'
import { requiredIssuesFor } from './requiredFields'

export interface ExportPage {
  /** Empty when there are no labels. */
  readonly html: string
  readonly pieces: number
  readonly pageSizeMicrons: PageSizeMicrons
  /** What the files lack, for the user. */
  readonly remarks: readonly string[]
}

const ONE_LABEL = { cols: 1, rows: 1 }

interface DrawingOptions {
  /** Hears from 0 to 1 how many labels are drawn. */
  readonly onProgress?: (fraction: number) => void
  /** Asked before each label: once it answers false, the others are left out. */
  readonly isWanted?: () => boolean
}

/** Every label that a print of the source would give, each on a page of its own. */
export async function buildExportPage(
  source: LabelSource,
  title: string,
  now: Date,
  { onProgress, isWanted = () => true }: DrawingOptions = {},
): Promise<ExportPage> {
  await loadLabelTools()
  const plan = planLabels(source, now, { pageLayout: () => ONE_LABEL })
  const barcodeCache = new BarcodeCache<LabelBitmap>()
  const { pieces } = plan.pagination
  const labels: JobLabel[] = []
  await runInSlices(drawLabels())
  const size = { widthMm: source.label.width, heightMm: source.label.height }
  const drawn = labels.map(({ html }) => html)
  const cut = await runInSlices(findCutTexts(plan))
  const cutCodes = await runInSlices(findCutCodes(plan))
  const findings = findingsText(labels, cut)
  const { templates } = plan.layout
  const emptyFields = requiredIssuesFor(templates, plan.checkedRows)
  const named = new Set<string | undefined>(emptyFields.map(({ rowId }) => rowId))
  const emptyRows = findEmptyRows(source, templates, (index) => !named.has(source.rows[index]?.id))
  return {
    html: drawn.length === 0 ? '' : buildPrintPage(drawn, size, { title }),
    pieces: labels.length,
    pageSizeMicrons: toPageSizeMicrons(size),
    remarks: [
      ...(cut.length > 0 ? [cutContentText(cut)] : []),
      ...cutCodes,
      ...(findings ? [findings] : []),
      ...(emptyFields.length > 0 ? [scene.requiredFields.exported(emptyFields)] : []),
      ...(emptyRows ? [scene.controlBar.emptyRows(emptyRows)] : []),
      ...jobRemarks(source, plan.pagination, scene.export.unreadableQuantities),
    ],
  }

  function* drawLabels(): Generator<void> {
    for (const piece of pieces) {
      if (!isWanted()) return
      labels.push(renderPiece(plan, piece, barcodeCache))
      onProgress?.(labels.length / pieces.length)
      yield
    }
  }
}
