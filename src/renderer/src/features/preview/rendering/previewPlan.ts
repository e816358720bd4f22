import type { LabelLayout } from '@/core/document/records'
import type { RenderableJob } from '@/core/printJobs/batchLabels'
import { jobLayout } from '@/core/printJobs/jobLayout'
import { paginateByPaper } from '@/core/printJobs/paginateByPaper'
import { fixSerial, piecesPerSourceRow } from '@/core/printJobs/planJob'
import { precheckRowsOf, type PrecheckRows } from '@/core/printJobs/precheckRows'
import type { PrintSource } from '@/core/printJobs/printSource'
import {
  buildRequiredFieldIssues,
  requiredIssuesFor,
  type RequiredFieldIssue,
} from '@/core/printJobs/requiredFields'
import { computePageGeometry, type PageGeometry } from '@/core/rendering/pageGeometry'
import type { Pagination } from '@/core/rendering/pagination'

export type PreviewSource = Omit<PrintSource, 'deviceName' | 'pageTitle' | 'precheckInput'>

export interface PreviewPlan extends RenderableJob {
  readonly pagination: Pagination
  /** One for each page. */
  readonly pageGeometries: readonly PageGeometry[]
  readonly maxPageWidthMm: number
  readonly checkedRows: PrecheckRows
  readonly requiredIssues: readonly RequiredFieldIssue[]
  /** For each template, the ids of the rows that leave one of its required fields blank. */
  readonly requiredMissing: readonly ReadonlySet<string>[]
}

/**
 * The pages of a job whose size has been checked. They are whole sheets, also where the printer
 * will get them row by row.
 */
export function planPreview(source: PreviewSource, now: Date): PreviewPlan {
  const layout = jobLayout(source)
  // Templates that take turns make a run of every row: they share their few geometries.
  const geometries = new Map(layout.labels.map((label) => [label, computePageGeometry(label)]))
  const geometryOf = (label: LabelLayout) => geometries.get(label) ?? computePageGeometry(label)
  const { qtyColumnIndex, multiplier, columns } = source
  const { pagination, runs } = paginateByPaper({
    ...layout,
    qtyColumnIndex,
    multiplier,
    pageLayout: geometryOf,
  })
  const counts = piecesPerSourceRow(layout, pagination, source.rows.length)
  const printableRowIndexes = new Set(counts.flatMap((count, index) => (count > 0 ? index : [])))
  const checkedRows = { rows: precheckRowsOf(source), printableRowIndexes, columns }
  return {
    source,
    layout,
    ...fixSerial(source, counts, now),
    pagination,
    pageGeometries: runs.flatMap(({ label, pages }) =>
      Array<PageGeometry>(pages.endIndexExclusive - pages.startIndex).fill(geometryOf(label)),
    ),
    maxPageWidthMm: Math.max(...[...geometries.values()].map(({ widthMm }) => widthMm)),
    checkedRows,
    requiredIssues: requiredIssuesFor(layout.templates, checkedRows),
    requiredMissing: layout.templates.map(({ elements }) => {
      const issues = buildRequiredFieldIssues({ ...checkedRows, elements })
      return new Set(issues.map(({ rowId }) => rowId))
    }),
  }
}
