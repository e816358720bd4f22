import { scene } from '@/config/scene'
import type { BindingStatus } from '@/core/document/columnBinding'
import { compareTemplateLabels, type LabelComparison } from '@/core/document/labelFields'
import type { LabelLayout, SheetColumn } from '@/core/document/records'
import {
  createTemplateFile,
  parseTemplateFile,
  serializeTemplateFile,
  type TemplateFile,
} from '@/core/document/templateFile'
import { uniqueTemplateName } from '@/core/document/uniqueTemplateName'
import { clone, newId } from '@/core/identifiers'
import { checkBindings, withPresentColumns } from '@/core/templates/bindingCheck'
import type { TemplateDocument } from './templateDocument'

/** What an import would bring, for the user to check. */
export interface TemplateImportPreview {
  readonly file: TemplateFile
  readonly labelComparison: LabelComparison
  readonly versionTooNew: boolean
  readonly skippedElementCount: number
  readonly bindings: readonly ImportedBinding[]
}

/** Says whose label layout the imported template gets. */
export type TemplateLabelChoice = 'current' | 'imported'

interface ImportedBinding {
  readonly elementId: string
  readonly elementName: string
  readonly originalColumnName: string
  /** In the sheet it is imported to. */
  readonly columnKey: string
  readonly status: BindingStatus
}

/** Taking the active template out as a file, and others in. */
export function fileActions({ activeTemplate, commit }: TemplateDocument) {
  /** The text of the file; null without an active template. */
  function exportActiveTemplate(projectLabel: LabelLayout, appVersion: string): string | null {
    const template = activeTemplate.value
    if (!template) return null
    const label = template.label ?? projectLabel
    return serializeTemplateFile(createTemplateFile(template, label, appVersion))
  }

  /** The label that the template received; null when nothing was imported. */
  function importTemplate(
    { file, labelComparison }: TemplateImportPreview,
    choice: TemplateLabelChoice = 'current',
  ): LabelLayout | null {
    const label = clone(choice === 'imported' ? file.label : labelComparison.current)
    const isCommitted = commit(scene.templateImport.confirm, (draft) => {
      const id = newId('template')
      const name = uniqueTemplateName(file.template.name, draft.templates)
      draft.add({ ...clone(file.template), id, name, label })
      draft.activeTemplateId = id
    })
    return isCommitted ? clone(label) : null
  }

  return { exportActiveTemplate, inspectTemplateImport, importTemplate }
}

/** Throws what the reader of template files throws. */
function inspectTemplateImport(
  text: string,
  currentLabel: LabelLayout,
  columns: readonly SheetColumn[],
): TemplateImportPreview {
  const { file, versionTooNew, skippedElementCount } = parseTemplateFile(text, currentLabel)
  const { template } = file
  const { results } = checkBindings(template.elements, columns)
  return {
    // The keys of another sheet mean nothing here.
    file: {
      ...file,
      template: {
        ...template,
        elements: template.elements.map((element) => withPresentColumns(element, columns)),
      },
    },
    labelComparison: compareTemplateLabels(currentLabel, file.label),
    versionTooNew,
    skippedElementCount,
    bindings: results.map(({ element, binding, result }) => ({
      elementId: element.id,
      elementName: element.name,
      originalColumnName: binding.columnName,
      columnKey: result.resolvedColumnKey ?? binding.columnKey,
      status: result.status,
    })),
  }
}
