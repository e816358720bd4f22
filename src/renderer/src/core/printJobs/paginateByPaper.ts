import { appConfig } from '@/config/appConfig'
import type { LabelLayout } from '../document/records'
import { withTotals, paginate, type Pagination, type PieceRange } from '../rendering/pagination'
import type { JobLayout } from './jobLayout'
import { paperLayoutKey } from './paper'

/** A stretch of the layout's rows that print on the same paper. */
interface PaperSpan {
  readonly start: number
  /** Exclusive. */
  end: number
  readonly label: LabelLayout
  readonly templateIndexes: number[]
}

export interface PaperRun {
  readonly label: LabelLayout
  readonly templateIndexes: readonly number[]
  readonly pieces: PieceRange
  readonly pages: PieceRange
  readonly batches: PieceRange
}

export interface PaperPagination {
  readonly pagination: Pagination
  readonly runs: readonly PaperRun[]
  /** The index of its run for each page, and for each batch. */
  readonly pageRuns: readonly number[]
  readonly batchRuns: readonly number[]
}

type LaidOutRows = Pick<JobLayout, 'rows' | 'slots' | 'labels'>

export interface PaperPaginationInput extends LaidOutRows {
  readonly qtyColumnIndex: number | null
  readonly multiplier: number
  readonly batchSize?: number
  readonly pageLayout: (label: LabelLayout) => { readonly cols: number; readonly rows: number }
}

/** Each paper is paginated by itself, so that no page and no batch holds labels of two. */
export function paginateByPaper(input: PaperPaginationInput): PaperPagination {
  const { qtyColumnIndex, multiplier, batchSize } = input
  const parts: Pagination[] = []
  const runs: PaperRun[] = []
  for (const { start, end, label, templateIndexes } of rowSpans(input)) {
    const { cols, rows: rowsPerPage } = input.pageLayout(label)
    const rows = input.rows.slice(start, end)
    const part = paginate({ rows, qtyColumnIndex, multiplier, cols, rowsPerPage, batchSize })
    const before = runs.at(-1)
    const pieces = rangeAfter(before?.pieces, part.totalPieces)
    const pages = rangeAfter(before?.pages, part.totalPages)
    const batches = rangeAfter(before?.batches, part.totalBatches)
    runs.push({ label, templateIndexes, pieces, pages, batches })
    parts.push(start === 0 ? part : shifted(part, start, pieces.startIndex))
  }
  return {
    pagination: joined(parts),
    runs,
    pageRuns: parts.flatMap(({ pages }, runIndex) => pages.map(() => runIndex)),
    batchRuns: parts.flatMap(({ batches }, runIndex) => batches.map(() => runIndex)),
  }
}

export function rowSpans({ rows, slots, labels }: LaidOutRows): PaperSpan[] {
  const [firstLabel] = labels
  if (!firstLabel) throw new Error('At least one label is required')
  if (!slots?.length) {
    return [{ start: 0, end: slots ? 0 : rows.length, label: firstLabel, templateIndexes: [0] }]
  }
  const spans: PaperSpan[] = []
  slots.forEach(({ templateIndex }, index) => {
    const label = labels[templateIndex] ?? firstLabel
    const span = spans.at(-1)
    if (span && paperLayoutKey(span.label) === paperLayoutKey(label)) {
      span.end = index + 1
      if (!span.templateIndexes.includes(templateIndex)) span.templateIndexes.push(templateIndex)
    } else {
      spans.push({ start: index, end: index + 1, label, templateIndexes: [templateIndex] })
    }
  })
  return spans
}

export function normalizeBatchSize(requested?: number): number {
  const { min, max } = appConfig.printBatchSizeRange
  const isUsable =
    requested !== undefined && Number.isInteger(requested) && requested >= min && requested <= max
  return isUsable ? requested : appConfig.printBatchSize
}

function rangeAfter(before: PieceRange | undefined, count: number): PieceRange {
  return offset({ startIndex: 0, endIndexExclusive: count }, before?.endIndexExclusive ?? 0)
}

function offset({ startIndex, endIndexExclusive }: PieceRange, by: number): PieceRange {
  return { startIndex: startIndex + by, endIndexExclusive: endIndexExclusive + by }
}

function shifted(part: Pagination, rowsBefore: number, piecesBefore: number): Pagination {
  return {
    ...part,
    pieces: part.pieces.map((piece) => ({ ...piece, rowIndex: piece.rowIndex + rowsBefore })),
    pages: part.pages.map((page) => offset(page, piecesBefore)),
    batches: part.batches.map((batch) => offset(batch, piecesBefore)),
  }
}

function joined(parts: readonly Pagination[]): Pagination {
  if (parts[0] && parts.length === 1) return parts[0]
  const pieces = parts.flatMap((part) => part.pieces)
  const pages = parts.flatMap((part) => part.pages)
  const batches = parts.flatMap((part) => part.batches)
  return {
    ...withTotals({ pieces, pages, batches }),
    skippedRowIds: parts.flatMap((part) => part.skippedRowIds),
    abnormalRowIds: parts.flatMap((part) => part.abnormalRowIds),
  }
}
