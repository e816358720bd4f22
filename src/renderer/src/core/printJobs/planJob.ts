/*
 * Turns a print source into a job that can run, or into a single reason why there can be none.
 * Cheap refusals come first: piece count, mixed paper, row width and label size. Only then are the
 * labels paginated, each run matched with its page and the result put through the precheck. What
 * the precheck finds does not refuse the job here but travels inside it. Once a job is planned,
 * its neighbouring batches tell when the paper has to change.
 */
import { appConfig } from '@/config/appConfig'
import { previewTexts } from '@/config/previewTexts'
import { printableTexts } from '@/config/printableTexts'
import { scene } from '@/config/scene'
import type { LabelLayout } from '../document/records'
import type { PrintOutput } from '../printing/printMethod'
import { checkLayoutWidth, type PageGeometry } from '../rendering/pageGeometry'
import { buildBarcodePrecheckRows } from './barcodePrecheck'
import { jobRemarks } from './jobRemarks'
import { jobLayout, paperSizes, type JobLayout } from './jobLayout'
import { normalizeBatchSize, type PaperRun } from './paginateByPaper'
import { distinctPaperCount, printPageGeometry } from './paper'
import { planLabels, type LabelPlan } from './planLabels'
import { precheck, type PrecheckResult } from './precheck'
import { checkSourceSize, type PrintSource } from './printSource'
import type { PrintPlan } from './printStateMachine'
import { requiredIssuesFor } from './requiredFields'

/** The part of a job that prints on one paper. */
export interface JobRun {
  readonly label: LabelLayout
  /** Null for single labels. */
  readonly page: PageGeometry | null
  readonly pageWidthMm: number
  readonly pageHeightMm: number
  /**
   * In the order of the run's template indexes; an index without a template gives an empty name.
   */
  readonly templateNames: readonly string[]
}

/** The paper that a paused job waits for. */
export interface PaperChange {
  readonly templateNames: readonly string[]
  readonly widthMm: number
  readonly heightMm: number
}

/**
 * The plan's runs are left out, and its batchRuns, which are indexes into them, are replaced by
 * the runs themselves.
 */
export interface PlannedJob extends Omit<LabelPlan, 'runs' | 'batchRuns'> {
  readonly source: PrintSource
  /** One for each batch. */
  readonly batchRuns: readonly (JobRun | undefined)[]
  readonly plan: PrintPlan
  readonly precheck: PrecheckResult
}

type JobPlanning = { ok: true; job: PlannedJob } | { ok: false; reason: string }

/** Needs the barcode encoder: the precheck measures every barcode. */
export function planJob(source: PrintSource, now: Date): JobPlanning {
  // planLabels expects a source whose size has been checked. All templates count: rows that give
  // 40 labels make 120 with three templates.
  const tooManyPieces = checkSourceSize(source)
  if (tooManyPieces) return { ok: false, reason: tooManyPieces.message }
  const { output } = source.settings
  const layout = jobLayout(source)
  // The first reason found hides the later ones, so the user gets one at a time.
  const reason =
    mixedPaperReason(source, layout) ?? tooWideReason(output, layout) ?? tooLargeReason(layout)
  if (reason !== null) return { ok: false, reason }

  const { runs, batchRuns, ...labels } = planLabels(source, now, {
    batchSize: normalizeBatchSize(source.batchSize),
    // A single label has no page geometry and counts as a grid of one by one.
    pageLayout: (label) => printPageGeometry(label, output) ?? { cols: 1, rows: 1 },
  })
  const jobRuns = runs.map((run) => jobRunOf(run, output, layout))
  const { pagination } = labels
  // The end is exclusive: a batch from 10 to 15 has 5 pieces. The state machine refuses a plan
  // whose batches do not add up to totalPieces.
  const batches = pagination.batches.map(({ startIndex, endIndexExclusive }) => ({
    pieceCount: endIndexExclusive - startIndex,
  }))
  const job = {
    ...labels,
    source,
    batchRuns: batchRuns.map((runIndex) => jobRuns[runIndex]),
    plan: {
      totalPieces: pagination.totalPieces,
      batches,
      remarks: jobRemarks(source, pagination),
    },
    precheck: precheckJob(source, labels),
  }
  return { ok: true, job }
}

/** Null when the next batch goes on paper of the same size, or when there is none. */
export function paperChangeAfter({ batchRuns }: PlannedJob, index: number): PaperChange | null {
  // After the last batch, next is undefined, which ends in null below.
  const [run, next] = [batchRuns[index], batchRuns[index + 1]]
  if (!run || !next) return null
  const { templateNames, pageWidthMm: widthMm, pageHeightMm: heightMm } = next
  // The sizes of whole pages are compared, not templates or margins. Turning 50 × 30 into 30 × 50
  // is a change.
  const isSameSize = run.pageWidthMm === widthMm && run.pageHeightMm === heightMm
  return isSameSize ? null : { templateNames, widthMm, heightMm }
}

function mixedPaperReason(source: PrintSource, layout: JobLayout): string | null {
  // Only the mode "template" may use several papers in one job.
  const isMixed = source.multiTemplateMode !== 'template' && distinctPaperCount(layout.labels) > 1
  return isMixed ? previewTexts.rowModeMixedPaper(paperSizes(layout)) : null
}

export function tooWideReason(
  output: PrintOutput,
  { labels }: Pick<JobLayout, 'labels'>,
): string | null {
  for (const label of labels) {
    const page = printPageGeometry(label, output)
    const { ok, rowWidthMm, maxWidthMm } = checkLayoutWidth(label)
    // A single label has no page and is not refused here, however wide; the precheck only warns of
    // it.
    if (page && !ok) return scene.multiUp.rowTooWide(page.cols, rowWidthMm, maxWidthMm)
  }
  return null
}

/** No dialog makes such a template, but a file may hold one. */
export function tooLargeReason({ labels }: Pick<JobLayout, 'labels'>): string | null {
  const { maxHeightMm } = appConfig.labelSize
  // One limit holds for both sides, and a side of exactly that length still passes.
  const tooLarge = labels.find(({ width, height }) => Math.max(width, height) > maxHeightMm)
  return tooLarge
    ? printableTexts.labelTooLarge(tooLarge.width, tooLarge.height, maxHeightMm)
    : null
}

export function jobRunOf(
  run: Pick<PaperRun, 'label' | 'templateIndexes'>,
  output: PrintOutput,
  { templates }: Pick<JobLayout, 'templates'>,
): JobRun {
  const { label, templateIndexes } = run
  const page = printPageGeometry(label, output)
  return {
    label,
    page,
    pageWidthMm: page?.widthMm ?? label.width,
    pageHeightMm: page?.heightMm ?? label.height,
    templateNames: templateIndexes.map((index) => templates[index]?.name ?? ''),
  }
}

function precheckJob(
  { precheckInput: input }: PrintSource,
  labels: Omit<LabelPlan, 'runs' | 'batchRuns'>,
): PrecheckResult {
  const { layout, pagination, checkedRows } = labels
  // The widest label decides: an input of 50 mm with labels of 50 and 80 mm is checked as 80.
  return precheck({
    ...input,
    labelWidth: Math.max(input.labelWidth, ...layout.labels.map(({ width }) => width)),
    totalPieces: pagination.totalPieces,
    barcodeRows: buildBarcodePrecheckRows(labels),
    requiredFieldIssues: requiredIssuesFor(layout.templates, checkedRows),
  })
}
