import { isMultiTemplate } from '@/core/printJobs/jobLayout'
import type { LabelSource } from '@/core/printJobs/labelSource'
import { captureJobRows } from '@/core/printJobs/printSource'
import { createLabelTextOf } from '@/core/printLogs/labelTexts'
import type { StartRow } from '@/core/printLogs/startedAgain'
import { useTemplateStore } from '../template/templateStore'

export interface PlannedLabels {
  readonly rows: readonly StartRow[]
  readonly templateIds: readonly string[]
  /** For each template. */
  readonly textsOf: (cells: readonly string[]) => string[]
}

/** What a start would print, as the print records know it. */
export function startOf(source: LabelSource): PlannedLabels {
  const { activeTemplate } = useTemplateStore()
  const { columns, elements, qtyColumnIndex, rows } = source
  const templates = isMultiTemplate(source.templates)
    ? (source.templates ?? [])
    : [{ id: activeTemplate?.id ?? '', elements }]
  const qtyColumnKey = columns[qtyColumnIndex ?? -1]?.key ?? null
  const textOf = templates.map((each) =>
    createLabelTextOf(each.elements, { columns, qtyColumnKey }),
  )
  const textsOf = (cells: readonly string[]) => textOf.map((each) => each(cells))
  return {
    rows: captureJobRows(source).map(({ rowId, plannedPieces }, index) => {
      return { rowId, planned: plannedPieces, texts: textsOf(rows[index]?.cells ?? []) }
    }),
    templateIds: templates.map(({ id }) => id),
    textsOf,
  }
}
