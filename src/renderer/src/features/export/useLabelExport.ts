/*
 * Turns the active template and the sheet into an HTML page, then has the bridge write it as PDF
 * or PNG. Problems found beforehand end as "blocked", a changed project as "canceled", and
 * unexpected errors are logged and end as "failed", so the caller reads a status and needs no
 * catch. One percent ref covers both stages: drawing up to 40, writing from there to 100.
 */
import { ref } from 'vue'
import type { ExportDpi, ExportResult } from '@bridge/records'
import { scene } from '@/config/scene'
import { buildExportPage, type ExportPage } from '@/core/printJobs/exportPage'
import type { PrintRange } from '@/core/quantity/printRange'
import { TooManyPiecesError } from '@/core/rendering/jobSize'
import { UnprintableRowError } from '@/core/rendering/renderRow'
import { writeLog } from '@/stores/pageLog'
import { sheetLabels } from '@/stores/print/sheetLabels'
import { sameProject } from '@/stores/project/projectLife'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { qtyColumnNotNumeric } from '@/utils/errorMessages'

export type ExportFormat = 'pdf' | 'png'

interface LabelExportOptions {
  readonly format: ExportFormat
  /** Absent: the print range. */
  readonly range?: PrintRange
  /** Only pictures have one. */
  readonly dpi?: ExportDpi
  /**
   * Absent: the project's name, or a default text if that is blank.
   */
  readonly fileName?: string
}

export interface LabelExportResult extends Omit<ExportResult, 'status'> {
  /** Blocked: nothing was sent. */
  readonly status: ExportResult['status'] | 'blocked'
  /** Null when the user cancelled. */
  readonly message: string | null
  /** What saved labels lack. */
  readonly remarks: readonly string[]
}

const texts = scene.export

/** The drawing's share of the bar: writing the files takes longer. */
const DRAWING_PERCENT = 40

/** Writes the labels that a print would give into files. Nothing is recorded, no number is used up. */
export function useLabelExport() {
  const project = useProjectStore()
  const sheet = useSheetStore()
  const templates = useTemplateStore()
  const percent = ref(0)

  async function exportLabels(options: LabelExportOptions): Promise<LabelExportResult> {
    const template = templates.activeTemplate
    if (!template) return unsaved('blocked', texts.noTemplate)
    const { lostQtyColumnKey } = sheet
    // Checked before any drawing: with the quantity column lost, the number of labels per row is
    // unknown.
    if (lostQtyColumnKey !== null) return unsaved('blocked', qtyColumnNotNumeric(lostQtyColumnKey))
    const { elements } = template
    // Taken before the first await, so that it stands for the project from which the export
    // started.
    const isWanted = sameProject()
    // Half drawn, 0.5, shows as 20 percent.
    const onProgress = (drawn: number) => (percent.value = drawn * DRAWING_PERCENT)
    percent.value = 0
    const source = sheetLabels({ elements, label: project.label }, options.range)
    try {
      const drawing = { onProgress, isWanted }
      const page = await buildExportPage(source, scene.previewTitle, new Date(), drawing)
      // Drawing takes time, and a page of the replaced project must not be sent.
      if (!isWanted()) return unsaved('canceled', null)
      if (page.pieces === 0) return unsaved('blocked', texts.nothingToExport)
      return resultOf(await send(page, options), options.format, page.remarks)
    } catch (error) {
      // These two carry a text meant for the user, such as the row and what is wrong with it;
      // other errors get a general text and a log entry.
      if (error instanceof TooManyPiecesError || error instanceof UnprintableRowError) {
        return unsaved('blocked', error.message)
      }
      writeLog('error', '导出标签失败', error)
      return unsaved('failed', texts.failed)
    }
  }

  async function send({ html, pageSizeMicrons }: ExportPage, options: LabelExportOptions) {
    const { name } = project
    const fileName = options.fileName ?? (name.trim() === '' ? texts.defaultFileName : name)
    const stopListening = api.export.onProgress((written) => {
      // Maps the writer's 0 to 100 onto the rest of the bar: 50 gives 40 + 50 * 60 / 100 = 70.
      percent.value = DRAWING_PERCENT + (written * (100 - DRAWING_PERCENT)) / 100
    })
    try {
      // The await matters: a bare return of the promise would run the finally block at once and
      // end the progress while files are still being written.
      return await (options.format === 'pdf'
        ? api.export.pdf(html, pageSizeMicrons, fileName)
        : api.export.png(html, pageSizeMicrons, options.dpi ?? 203, fileName))
    } finally {
      // Also runs after a failure; otherwise the listener of this export would go on moving the
      // bar during the next.
      stopListening()
    }
  }

  return { exportLabels, percent }
}

function resultOf(
  answer: ExportResult,
  format: ExportFormat,
  remarks: readonly string[],
): LabelExportResult {
  const { status, pieces } = answer
  // A cancelled dialog is the user's own choice and needs no message.
  if (status !== 'saved') return unsaved(status, status === 'canceled' ? null : texts.failed)
  const message = format === 'pdf' ? texts.savedPdf(pieces) : texts.savedPng(pieces)
  return { ...answer, message, remarks }
}

function unsaved(status: LabelExportResult['status'], message: string | null): LabelExportResult {
  // All results without files share this shape, with no path, no pieces and no remarks.
  return { status, path: null, pieces: 0, message, remarks: [] }
}
