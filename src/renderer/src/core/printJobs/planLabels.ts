import type { Pagination } from '../rendering/pagination'
import { rowOriginsFor } from '../serial/jobNumbering'
import { fixJobSerial, type JobSerial } from '../serial/jobSerial'
import type { RowOrigin } from '../serial/rowOrigin'
import { jobLayout, slotAt, type JobLayout } from './jobLayout'
import { paginateByPaper, type PaperPagination, type PaperPaginationInput } from './paginateByPaper'
import { precheckRowsOf, type PrecheckRows } from './precheckRows'
import type { LabelSource } from './labelSource'

/** Every label that a source gives, in print order, with all that it is drawn from. */
export interface LabelPlan extends PaperPagination {
  readonly source: LabelSource
  readonly layout: JobLayout
  readonly serial: JobSerial
  /** One for each row of the source. */
  readonly origins: readonly RowOrigin[]
  readonly checkedRows: PrecheckRows
}

/** For a source whose size has been checked. How labels share pages is for their destination to say. */
export function planLabels(
  source: LabelSource,
  now: Date,
  pages: Pick<PaperPaginationInput, 'pageLayout' | 'batchSize'>,
): LabelPlan {
  const { qtyColumnIndex, multiplier, columns } = source
  const layout = jobLayout(source)
  const paginated = paginateByPaper({ ...layout, qtyColumnIndex, multiplier, ...pages })
  const counts = piecesPerSourceRow(layout, paginated.pagination, source.rows.length)
  const printableRowIndexes = new Set(counts.flatMap((count, index) => (count > 0 ? index : [])))
  return {
    ...paginated,
    source,
    layout,
    ...fixSerial(source, counts, now),
    checkedRows: { rows: precheckRowsOf(source), printableRowIndexes, columns },
  }
}

/** For one template. The n-th label of a row has the same serial in all. */
function piecesPerSourceRow(
  layout: Pick<JobLayout, 'slots'>,
  { pieces }: Pick<Pagination, 'pieces'>,
  sourceRowCount: number,
): number[] {
  const counts = Array.from({ length: sourceRowCount }, () => 0)
  for (const { rowIndex, indexInRow } of pieces) {
    const { sourceIndex } = slotAt(layout, rowIndex)
    counts[sourceIndex] = Math.max(counts[sourceIndex] ?? 0, indexInRow + 1)
  }
  return counts
}

function fixSerial({ serial: input, rows }: LabelSource, counts: readonly number[], now: Date) {
  const fixed = fixJobSerial(input, now)
  const origins = rowOriginsFor(fixed, rows, counts)
  // The record of a reprint keeps the origins of its own rows, so that it can be reprinted in turn.
  return { serial: fixed.rows ? { ...fixed, rows: origins } : fixed, origins }
}
