import { parseProject } from '@/core/document/parseProject'
import { loadBarcodeEncoder } from '@/core/rendering/barcodes/symbolEncoder'
import { buildExportPage, type ExportPage } from '@/core/rendering/exportPage'
import { serialInputForConfig } from '@/core/serial/serialConfig'
import { loadEmbeddedFonts } from '@/start/embeddedFontFaces'

export interface RenderedProject extends ExportPage {
  /** What the project's repair has to say. */
  readonly warnings: readonly string[]
}

/** The labels of the active template for all rows, as the next print would number them. */
export default async function renderProject(projectText: string): Promise<RenderedProject> {
  await Promise.all([loadEmbeddedFonts(), loadBarcodeEncoder()])
  const { project, warnings } = parseProject(projectText)
  const { sheet, templates, activeTemplateId, printConfig } = project
  const template = templates.find(({ id }) => id === activeTemplateId)
  const qtyColumnIndex = sheet.columns.findIndex(({ key }) => key === printConfig.qtyColumnKey)
  const page = buildExportPage(
    {
      rows: sheet.rows,
      columns: sheet.columns,
      elements: template?.elements ?? [],
      label: template?.label ?? project.label,
      qtyColumnIndex: qtyColumnIndex === -1 ? null : qtyColumnIndex,
      multiplier: printConfig.multiplier,
      serial: serialInputForConfig(printConfig),
      title: project.meta.name,
    },
    new Date(),
  )
  return { ...page, warnings }
}
