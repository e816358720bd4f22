import type { ExportDpi, ExportResult } from '@bridge/records'
import { scene } from '@/config/scene'
import type { PrintConfig, Template } from '@/core/document/records'
import { rowNumberOf } from '@/core/quantity/printRange'
import { loadBarcodeEncoder } from '@/core/rendering/barcodes/symbolEncoder'
import { buildExportPage, type ExportPage, type ExportSource } from '@/core/rendering/exportPage'
import { TooManyPiecesError } from '@/core/rendering/jobSize'
import { UnprintableRowError } from '@/core/rendering/renderRow'
import { writeLog } from '@/stores/pageLog'
import { usePrintStore } from '@/stores/print/printStore'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { errorLogDetail } from '@/utils/errorMessages'

export type ExportFormat = 'pdf' | 'png'

export interface LabelExportOptions {
  readonly format: ExportFormat
  /** Absent: the print range. */
  readonly range?: Pick<PrintConfig, 'rangeMode' | 'rangeStart' | 'rangeEnd'>
  /** Of pictures only. */
  readonly dpi?: ExportDpi
  readonly fileName?: string
}

export interface LabelExportResult extends Omit<ExportResult, 'status'> {
  /** Blocked: nothing was sent. */
  readonly status: ExportResult['status'] | 'blocked'
  /** Null when the user cancelled. */
  readonly message: string | null
}

const texts = scene.export

/** Writes the labels that a print would give into files. Nothing is recorded, no number is used up. */
export function useLabelExport() {
  const print = usePrintStore()
  const project = useProjectStore()
  const sheet = useSheetStore()
  const templates = useTemplateStore()

  async function exportLabels(options: LabelExportOptions): Promise<LabelExportResult> {
    const template = templates.activeTemplate
    if (!template) return unsaved('blocked', texts.noTemplate)
    const source = createSource(template, options)
    try {
      await loadBarcodeEncoder()
      const page = buildExportPage(source, new Date())
      if (page.pieces === 0) return unsaved('blocked', texts.nothingToExport)
      return resultOf(await send(page, options), options.format)
    } catch (error) {
      if (error instanceof TooManyPiecesError || error instanceof UnprintableRowError) {
        return unsaved('blocked', error.message)
      }
      writeLog('error', '导出标签失败', errorLogDetail(error))
      return unsaved('failed', texts.failed)
    }
  }

  function createSource({ elements }: Template, { range }: LabelExportOptions): ExportSource {
    const rowIndexes = print.rowIndexesInRange({ ...sheet.printConfig, ...range })
    const rows = rowIndexes.flatMap((index) => sheet.rows[index] ?? [])
    return {
      rows: rows.map(({ id, cells }) => ({ id, cells: [...cells] })),
      rowNumbers: rowIndexes.map(rowNumberOf),
      columns: sheet.columns,
      elements,
      label: project.label,
      qtyColumnIndex: sheet.qtyColumnIndex,
      multiplier: sheet.printConfig.multiplier,
      serial: print.jobSerialInput(),
      title: scene.previewTitle,
    }
  }

  function send({ html, pageSizeMicrons }: ExportPage, options: LabelExportOptions) {
    const { name } = project.meta
    const fileName = options.fileName ?? (name.trim() === '' ? texts.defaultFileName : name)
    return options.format === 'pdf'
      ? api.export.pdf(html, pageSizeMicrons, fileName)
      : api.export.png(html, pageSizeMicrons, options.dpi ?? 203, fileName)
  }

  return { exportLabels }
}

function resultOf(answer: ExportResult, format: ExportFormat): LabelExportResult {
  const { status, pieces } = answer
  if (status !== 'saved') return unsaved(status, status === 'canceled' ? null : texts.failed)
  return { ...answer, message: format === 'pdf' ? texts.savedPdf(pieces) : texts.savedPng(pieces) }
}

function unsaved(status: LabelExportResult['status'], message: string | null): LabelExportResult {
  return { status, path: null, pieces: 0, message }
}
