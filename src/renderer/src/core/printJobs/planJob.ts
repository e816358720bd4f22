import { previewTexts } from '@/config/previewTexts'
import { scene } from '@/config/scene'
import type { LabelLayout } from '../document/records'
import { checkLayoutWidth, type PageGeometry } from '../rendering/pageGeometry'
import type { Pagination } from '../rendering/pagination'
import { piecesPerRow, rowOriginsFor } from '../serial/jobNumbering'
import { fixJobSerial, type JobSerial } from '../serial/jobSerial'
import type { RowOrigin } from '../serial/rowOrigin'
import { buildBarcodePrecheckRows } from './barcodePrecheck'
import { jobLayout, paperSizes, slotAt, type JobLayout } from './jobLayout'
import { normalizeBatchSize, paginateByPaper, type PaperRun } from './paginateByPaper'
import { distinctPaperCount, printSheetGeometry } from './paper'
import { precheck, type PrecheckResult } from './precheck'
import { precheckRowsOf } from './precheckRows'
import { checkSourceSize, type PrintSource } from './printSource'
import type { PrintPlan } from './printStateMachine'
import { requiredIssuesFor } from './requiredFields'

/** The part of a job that prints on one paper. */
export interface JobRun {
  readonly label: LabelLayout
  /** Null for single labels. */
  readonly sheet: PageGeometry | null
  readonly pageWidthMm: number
  readonly pageHeightMm: number
  readonly templateNames: readonly string[]
}

/** The paper that a paused job waits for. */
export interface PaperChange {
  readonly templateNames: readonly string[]
  readonly widthMm: number
  readonly heightMm: number
}

export interface PlannedJob {
  readonly source: PrintSource
  readonly layout: JobLayout
  readonly pagination: Pagination
  /** One for each batch. */
  readonly batchRuns: readonly (JobRun | undefined)[]
  readonly serial: JobSerial
  /** One for each row of the source. */
  readonly origins: readonly RowOrigin[]
  readonly plan: PrintPlan
  readonly precheck: PrecheckResult
}

export type JobPlanning = { ok: true; job: PlannedJob } | { ok: false; reason: string }

/** Needs the barcode encoder: the precheck measures every barcode. */
export function planJob(source: PrintSource, now: Date): JobPlanning {
  const tooManyPieces = checkSourceSize(source)
  if (tooManyPieces) return { ok: false, reason: tooManyPieces.message }
  const layout = jobLayout(source)
  const reason = mixedPaperReason(source, layout) ?? tooWideReason(source, layout)
  if (reason !== null) return { ok: false, reason }

  const { pagination, runs, batchRuns } = paginateByPaper({
    ...layout,
    qtyColumnIndex: source.qtyColumnIndex,
    multiplier: source.multiplier,
    batchSize: normalizeBatchSize(source.batchSize),
    pageLayout: (label) => printSheetGeometry(label, source.method) ?? { cols: 1, rows: 1 },
  })
  const jobRuns = runs.map((run) => jobRunOf(run, source, layout))
  const counts = piecesPerSourceRow(layout, pagination, source.rows.length)
  const { serial, origins } = fixSerial(source, counts, now)
  const batches = pagination.batches.map(({ startIndex, endIndexExclusive }) => ({
    pieceCount: endIndexExclusive - startIndex,
  }))
  const job = {
    source,
    layout,
    pagination,
    batchRuns: batchRuns.map((runIndex) => jobRuns[runIndex]),
    serial,
    origins,
    plan: { totalPieces: pagination.totalPieces, batches, serial },
    precheck: precheckJob(source, layout, counts, pagination.totalPieces),
  }
  return { ok: true, job }
}

/** Null when the next batch goes on paper of the same size, or when there is none. */
export function paperChangeAfter({ batchRuns }: PlannedJob, index: number): PaperChange | null {
  const [run, next] = [batchRuns[index], batchRuns[index + 1]]
  if (!run || !next) return null
  const { templateNames, pageWidthMm: widthMm, pageHeightMm: heightMm } = next
  const isSameSize = run.pageWidthMm === widthMm && run.pageHeightMm === heightMm
  return isSameSize ? null : { templateNames, widthMm, heightMm }
}

/** Every template prints a row equally often, and its n-th label has the same serial in all. */
export function piecesPerSourceRow(
  layout: Pick<JobLayout, 'rows' | 'slots'>,
  { pieces }: Pick<Pagination, 'pieces'>,
  sourceRowCount: number,
): number[] {
  const counts = Array.from({ length: sourceRowCount }, () => 0)
  piecesPerRow(pieces, layout.rows.length).forEach((count, layoutRowIndex) => {
    const { sourceIndex, templateIndex } = slotAt(layout, layoutRowIndex)
    if (templateIndex === 0) counts[sourceIndex] = count
  })
  return counts
}

function mixedPaperReason(source: PrintSource, layout: JobLayout): string | null {
  const isMixed = source.multiTemplateMode !== 'template' && distinctPaperCount(layout.labels) > 1
  return isMixed ? previewTexts.rowModeMixedPaper(paperSizes(layout)) : null
}

export function tooWideReason(
  { method }: Pick<PrintSource, 'method'>,
  { labels }: Pick<JobLayout, 'labels'>,
): string | null {
  for (const label of labels) {
    const sheet = printSheetGeometry(label, method)
    const { ok, rowWidthMm, maxWidthMm } = checkLayoutWidth(label)
    if (sheet && !ok) return scene.multiUp.rowTooWide(sheet.cols, rowWidthMm, maxWidthMm)
  }
  return null
}

export function jobRunOf(
  run: Pick<PaperRun, 'label' | 'templateIndexes'>,
  { method }: Pick<PrintSource, 'method'>,
  { templates }: Pick<JobLayout, 'templates'>,
): JobRun {
  const { label, templateIndexes } = run
  const sheet = printSheetGeometry(label, method)
  return {
    label,
    sheet,
    pageWidthMm: sheet?.widthMm ?? label.width,
    pageHeightMm: sheet?.heightMm ?? label.height,
    templateNames: templateIndexes.map((index) => templates[index]?.name ?? ''),
  }
}

export function fixSerial(
  source: Pick<PrintSource, 'serial' | 'rows'>,
  counts: readonly number[],
  now: Date,
) {
  const fixed = fixJobSerial(source.serial, now)
  const origins = rowOriginsFor(fixed, source.rows, counts)
  // The record of a reprint keeps the origins of its own rows, so that it can be reprinted in turn.
  return { serial: fixed.rows ? { ...fixed, rows: origins } : fixed, origins }
}

function precheckJob(
  source: PrintSource,
  { templates, labels }: JobLayout,
  counts: readonly number[],
  totalPieces: number,
): PrecheckResult {
  const { precheckInput: input, columns } = source
  const printableRowIndexes = new Set(counts.flatMap((count, index) => (count > 0 ? index : [])))
  const rows = { rows: precheckRowsOf(source), printableRowIndexes, columns }
  return precheck({
    ...input,
    labelWidth: Math.max(input.labelWidth, ...labels.map(({ width }) => width)),
    totalPieces,
    barcodeRows: templates.flatMap(({ elements }) =>
      buildBarcodePrecheckRows({ ...rows, elements, settings: input.barcodeValidation }),
    ),
    requiredFieldIssues: requiredIssuesFor(templates, rows),
  })
}
