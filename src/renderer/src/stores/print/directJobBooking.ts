import type { PrintJobReport } from '@bridge/records'
import type { TemplateSnapshot } from '@/core/document/records'
import { openingReport } from '@/core/printJobs/jobReport'
import { precheckRowsOf } from '@/core/printJobs/precheckRows'
import type { PrintJobRow, PrintSource } from '@/core/printJobs/printSource'
import { readJobSerial } from '@/core/serial/jobSerial'
import { useAutoClearApplier } from '../autoClear/autoClearApplier'
import { useScanCheck } from '../printFollowUp/scanCheck'
import { useProjectStore } from '../project/projectStore'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'
import { bookJob } from './bookJob'

export interface DirectJob {
  readonly opening: PrintJobReport
  readonly book: (report: PrintJobReport) => void
}

/** The labels are scanned against the job's own copies: the project may have changed since. */
export function prepareDirectJob(source: PrintSource, activeTemplate: TemplateSnapshot): DirectJob {
  const opening = openingReport(source, activeTemplate, {
    printConfig: useSheetStore().printConfig,
    loadId: useProjectStore().loadId,
    columnMovesVersion: useAutoClearApplier().columnMovesVersion(),
    keepsLog: useSettingsStore().keepPrintLogs,
  })
  const scanned = scannedLabels(source, opening.templateId, opening.rows)
  return {
    opening,
    book(report) {
      bookJob(report, 'direct', (logId) => {
        const serial = readJobSerial(report.serial)
        if (report.status !== 'completed' || !serial) return
        const { submittedPieces } = report
        useScanCheck().prepare(logId, { ...scanned, serial, submittedPieces })
      })
    },
  }
}

function scannedLabels(source: PrintSource, templateId: string, rows: readonly PrintJobRow[]) {
  const { columns, elements, multiTemplateMode } = source
  return {
    columns,
    rows: precheckRowsOf(source).map(({ rowId, cells, rowNumber }, index) => ({
      id: rowId,
      cells,
      rowNumber,
      pieces: rows[index]?.plannedPieces ?? 0,
    })),
    templates: source.templates ?? [{ id: templateId, elements }],
    multiTemplateMode,
  }
}
