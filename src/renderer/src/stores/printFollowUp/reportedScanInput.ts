import type { PrintJobReport } from '@bridge/records'
import type { JobTemplateReport } from '@/core/printJobs/jobTemplates'
import { rowNumberOf } from '@/core/quantity/printRange'
import type {
  ScanCheckInput,
  ScanCheckRow,
  ScanCheckTemplate,
} from '@/core/rendering/scanExpectations'
import { fixJobSerial, type JobSerial } from '@/core/serial/jobSerial'
import { useProjectStore } from '../project/projectStore'
import { useSheetStore } from '../sheet/sheetStore'

/** A report names its rows and templates only. Null: the project no longer has all of them. */
export function reportedScanInput(
  result: PrintJobReport,
  serial: JobSerial | null,
  report: JobTemplateReport | null,
): ScanCheckInput | null {
  const project = useProjectStore()
  const templateIds = report?.templates.map(({ id }) => id) ?? [result.templateId]
  const templates = templateIds.flatMap((id) => project.templates.find((t) => t.id === id) ?? [])
  const rows = currentRows(result)
  if (templates.length < templateIds.length || rows.length < result.rows.length) return null
  return {
    columns: useSheetStore().columns,
    rows,
    templates: report ? withOmitted(templates, rows, report) : templates,
    serial: serial ?? fixJobSerial(undefined, new Date(result.startedAt)),
    ...(report && { multiTemplateMode: report.multiTemplateMode }),
    submittedPieces: result.submittedPieces,
  }
}

function withOmitted(
  templates: readonly ScanCheckTemplate[],
  rows: readonly ScanCheckRow[],
  { submissionOrder }: JobTemplateReport,
): ScanCheckTemplate[] {
  return templates.map(({ id, elements }) => {
    const sent = new Map(
      submissionOrder.flatMap(({ templateId, rowId, pieceCount }) =>
        templateId === id ? [[rowId, pieceCount]] : [],
      ),
    )
    const omitted = rows.map((row) => [row.id, row.pieces - (sent.get(row.id) ?? 0)])
    return { id, elements, omitted: Object.fromEntries(omitted) }
  })
}

function currentRows(result: PrintJobReport): ScanCheckRow[] {
  const numbered = useSheetStore().rows.map(({ id, cells }, index) => ({
    id,
    cells: [...cells],
    rowNumber: rowNumberOf(index),
  }))
  // Of two rows with one id the first counts.
  const byId = new Map(numbered.toReversed().map((row) => [row.id, row]))
  return result.rows.flatMap(({ rowId, plannedPieces }) => {
    const row = byId.get(rowId)
    return row ? [{ ...row, pieces: plannedPieces }] : []
  })
}
