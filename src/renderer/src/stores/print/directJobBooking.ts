import { scene } from '@/config/scene'
import type { TemplateSnapshot } from '@/core/document/records'
import { now } from '@/core/identifiers'
import { jobTemplateReport, type JobTemplateReport } from '@/core/printJobs/jobTemplates'
import { precheckRowsOf } from '@/core/printJobs/precheckRows'
import {
  captureJobRows,
  plannedPiecesOf,
  type PrintJobRow,
  type PrintSource,
} from '@/core/printJobs/printSource'
import type { PrintTerminalResult } from '@/core/printJobs/printStateMachine'
import { assertPrinterName, type PrintLogContext } from '@/core/printLogs/printLog'
import { useAutoClearApplier, type AutoClearJob } from '../autoClear/autoClearApplier'
import { useScanCheck } from '../printFollowUp/scanCheck'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'
import { useTemplateStore } from '../template/templateStore'
import { bookJob } from './bookJob'

export type TerminalHandler = (result: PrintTerminalResult) => void

/** Fixes now what the record will say: by the job's end the project may look different. */
export function prepareTerminalHandler(
  source: PrintSource,
  activeTemplate: TemplateSnapshot,
): TerminalHandler {
  const { printConfig, sheetGeneration } = useSheetStore()
  const rows = captureJobRows(source)
  const report = jobTemplateReport(source, rows)
  const template = source.templates?.[0] ?? activeTemplate
  const facts: AutoClearJob = {
    rows,
    qtyColumnKey: printConfig.qtyColumnKey,
    multiplier: source.multiplier,
    sheetGeneration,
    columnMovesVersion: useAutoClearApplier().columnMovesVersion(),
    submissionOrder: report?.submissionOrder,
  }
  const { keepPrintLogs } = useSettingsStore()
  const logContext = keepPrintLogs ? logContextOf(source, template, rows, report) : null
  const scanned = scannedLabels(source, template.id, rows)
  return ({ status, progress: { submittedPieces }, serial }) => {
    const outcome = { status, finishedAt: now(), submittedPieces }
    const prepareScanCheck = (logId: string) => {
      if (status !== 'completed' || !serial) return
      useScanCheck().prepare(logId, { ...scanned, serial, submittedPieces })
    }
    const channel = 'direct'
    bookJob({ channel, facts, logContext, outcome, serial, isReprint: false, prepareScanCheck })
  }
}

function scannedLabels(source: PrintSource, templateId: string, rows: readonly PrintJobRow[]) {
  const { columns, elements, multiTemplateMode } = source
  const { templates } = useTemplateStore()
  return {
    columns,
    rows: precheckRowsOf(source).map(({ rowId, cells, rowNumber }, index) => ({
      id: rowId,
      cells,
      rowNumber,
      pieces: rows[index]?.plannedPieces ?? 0,
    })),
    templates: (source.templates ?? [{ id: templateId, elements }]).map((printed) => ({
      id: printed.id,
      elements: printed.elements,
      autoCompleteBarcodeCheckDigit: templates.find(({ id }) => id === printed.id)
        ?.autoCompleteBarcodeCheckDigit,
    })),
    multiTemplateMode,
  }
}

function logContextOf(
  { deviceName, label, templates }: PrintSource,
  template: TemplateSnapshot,
  rows: readonly PrintJobRow[],
  report: JobTemplateReport | null,
): PrintLogContext {
  assertPrinterName(deviceName)
  const { rangeMode, qtyColumnKey, barcodeColumnKey } = useSheetStore().printConfig
  return {
    startedAt: now(),
    templateId: template.id,
    templateName: template.name,
    ...report,
    printerName: deviceName,
    labelSize: scene.preview.labelSizeValue(label.width, label.height),
    rangeMode,
    rowIds: rows.map(({ rowId }) => rowId),
    rowQuantities: rows.map(({ plannedPieces }) => plannedPieces),
    plannedPieces: plannedPiecesOf(rows, templates),
    qtyColumnKey: qtyColumnKey ?? '',
    barcodeColumnKey: barcodeColumnKey ?? '',
    reprintOf: null,
  }
}
