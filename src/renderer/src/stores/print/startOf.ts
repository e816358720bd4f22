import { isMultiTemplate } from '@/core/printJobs/jobLayout'
import type { LabelSource } from '@/core/printJobs/labelSource'
import { captureJobRows } from '@/core/printJobs/printSource'
import { createLabelTextOf } from '@/core/printLogs/labelTexts'
import type { StartRow } from '@/core/printLogs/startedAgain'
import type { PrintedTemplates } from './formerVersions'
import { useTemplateStore } from '../template/templateStore'

/** What a start would print, as the print records know it. */
export function startOf(source: LabelSource): PrintedTemplates & { rows: StartRow[] } {
  const { activeTemplate } = useTemplateStore()
  const { columns, elements, qtyColumnIndex, rows } = source
  const templates = isMultiTemplate(source.templates)
    ? (source.templates ?? [])
    : [{ id: activeTemplate?.id ?? '', elements }]
  const qtyColumnKey = columns[qtyColumnIndex ?? -1]?.key ?? null
  const textsOf = templates.map((each) =>
    createLabelTextOf(each.elements, { columns, qtyColumnKey }),
  )
  return {
    rows: captureJobRows(source).map(({ rowId, plannedPieces }, index) => {
      const cells = rows[index]?.cells ?? []
      return { rowId, planned: plannedPieces, texts: textsOf.map((textOf) => textOf(cells)) }
    }),
    templateIds: templates.map(({ id }) => id),
    textsOf,
  }
}
