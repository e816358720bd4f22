import type { PrintJobReport } from '@bridge/records'
import type { JobTemplateReport } from '@/core/printJobs/jobTemplates'
import { rowNumberOf } from '@/core/quantity/printRange'
import type { ScanCheckInput, ScanCheckRow } from '@/core/rendering/scanExpectations'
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
    templates,
    serial: serial ?? fixJobSerial(undefined, new Date(result.startedAt)),
    ...(report && { multiTemplateMode: report.multiTemplateMode }),
    submittedPieces: result.submittedPieces,
  }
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
