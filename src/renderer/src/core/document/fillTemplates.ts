/*
 * Fills the templates of a project and supplies a blank one where the list is missing or empty.
 * The project's label and barcode format serve as fallbacks for templates that lack their own.
 * Elements are filled before the barcode format is inferred from them. Repairs are reported
 * through the notes list that the caller passes in, which is appended to in place.
 */
import { appConfig } from '@/config/appConfig'
import { inferBarcodeFormat, isBarcodeFormat } from './barcodeFormat'
import { hasType } from './checkElement'
import { fillElement } from './fillElement'
import { fillLabel } from './fillLabel'
import { isRecord, type JsonRecord } from './jsonRecord'
import { assertCount, mergeDefaults } from './recordFill'
import { LABEL_DEFAULTS, UNKNOWN_TIME, type BarcodeFormat } from './records'
import { repairNotes } from './repairNotes'

export const DEFAULT_TEMPLATE_ID = 'tpl_default'
const BLANK_TEMPLATE_NAME = '空白模板'

interface ProjectParts {
  /** The project's filled label. */
  label: unknown
  /** As the file holds it: older files name their barcode format only there. */
  printConfig: unknown
}

export function fillTemplates(templates: unknown, parts: ProjectParts, notes: string[]): unknown {
  if (templates === undefined) notes.push(repairNotes.templatesMissing)
  else if (!Array.isArray(templates)) return templates
  else if (templates.length === 0) notes.push(repairNotes.templatesEmpty)

  // The label may still be something else than a record, as the fill does not refuse it.
  const label = isRecord(parts.label) ? parts.label : LABEL_DEFAULTS
  if (!Array.isArray(templates) || templates.length === 0) {
    return [defaultTemplate(UNKNOWN_TIME, label)]
  }
  // Templates and elements share one limit: two templates with 3 and 0 elements count as 5. So a
  // long list of empty templates is bounded too.
  const elementCount = templates.reduce<number>((sum, template) => sum + countElements(template), 0)
  assertCount('templates', templates.length + elementCount, appConfig.maxFileElements)
  const fallbackFormat = projectFormat(parts.printConfig)
  return templates.map((template: unknown, index) =>
    isRecord(template)
      ? fillTemplate(template, `templates[${index}]`, { label, fallbackFormat }, notes)
      : template,
  )
}

function countElements(template: unknown): number {
  return isRecord(template) && Array.isArray(template.elements) ? template.elements.length : 0
}

/**
 * The label is copied, so that the template does not share the project's record. Without a label
 * the field is absent rather than undefined.
 */
export function defaultTemplate(time: string, label?: object) {
  return {
    id: DEFAULT_TEMPLATE_ID,
    name: BLANK_TEMPLATE_NAME,
    createdAt: time,
    updatedAt: time,
    ...(label && { label: { ...label } }),
    autoCompleteBarcodeCheckDigit: true,
    elements: [],
  }
}

function fillTemplate(
  template: JsonRecord,
  path: string,
  { label, fallbackFormat }: { label: object; fallbackFormat: BarcodeFormat },
  notes: string[],
): JsonRecord {
  const filled = mergeDefaults(template, {
    name: BLANK_TEMPLATE_NAME,
    createdAt: UNKNOWN_TIME,
    updatedAt: UNKNOWN_TIME,
    label,
    autoCompleteBarcodeCheckDigit: true,
    elements: [],
  })
  // Runs after the merge, so that a label taken over from the project goes through the same steps
  // as the template's own.
  filled.label = fillLabel(filled.label)
  if (!Array.isArray(filled.elements)) return filled

  assertCount(`${path}.elements`, filled.elements.length, appConfig.maxTemplateElements)
  const elements = fillElements(filled.elements, path, notes)
  filled.elements = elements
  // A format that the file names is kept, even an invalid one; only a missing one is inferred.
  if (filled.barcodeFormat === undefined) {
    filled.barcodeFormat = inferBarcodeFormat({ elements }, fallbackFormat)
  }
  return filled
}

/**
 * Drops what has no usable type. The index in the note counts the dropped ones too, so it is the
 * place in the file: if the first and third of three are dropped, the notes name 0 and 2.
 */
function fillElements(elements: unknown[], path: string, notes: string[]): JsonRecord[] {
  return elements.flatMap((element, index) => {
    if (hasType(element)) return [fillElement(element, notes)]
    notes.push(repairNotes.elementDropped(`${path}.elements[${index}]`))
    return []
  })
}

function projectFormat(printConfig: unknown): BarcodeFormat {
  return isRecord(printConfig) && isBarcodeFormat(printConfig.barcodeFormat)
    ? printConfig.barcodeFormat
    : 'CODE128'
}
