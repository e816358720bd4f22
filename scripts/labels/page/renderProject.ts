import { parseProject } from '@/core/document/parseProject'
import { buildExportPage, type ExportPage } from '@/core/printJobs/exportPage'
import { labelSourceOf } from '@/core/printJobs/labelSource'

export interface RenderedProject extends ExportPage {
  /** What the project's repair has to say. */
  readonly warnings: readonly string[]
}

/** The labels of the active template for all rows, as the next print would number them. */
export default async function renderProject(projectText: string): Promise<RenderedProject> {
  const { project, warnings } = parseProject(projectText)
  const { sheet, templates, activeTemplateId, printConfig } = project
  const template = templates.find(({ id }) => id === activeTemplateId)
  const design = { elements: template?.elements ?? [], label: template?.label ?? project.label }
  const source = labelSourceOf(sheet, { ...printConfig, rangeMode: 'all' }, design)
  return { ...(await buildExportPage(source, project.meta.name, new Date())), warnings }
}
