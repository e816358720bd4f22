/*
 * Writes one template with its label as a JSON file, and reads such a file back. Reading wraps the
 * template in an otherwise empty project, sends that through `migrate` and then `fillDefaults`,
 * and takes the only template out again. The result also tells what the caller may want to report:
 * a version that is too new, elements that were skipped, and a label that was borrowed.
 */
import { hasType } from './checkElement'
import { defaultPrintConfig } from './defaultPrintConfig'
import { fillDefaults } from './fillDefaults'
import { isRecord, readJson, type JsonRecord } from './jsonRecord'
import { migrate } from './migrate'
import { CURRENT_VERSION, UNKNOWN_TIME, type LabelLayout, type Template } from './records'

const TEMPLATE_FILE_TYPE = 'template'

/** One template on its way from a project to another, with the paper it was made for. */
export interface TemplateFile {
  version: string
  type: typeof TEMPLATE_FILE_TYPE
  meta: TemplateFileMeta
  label: LabelLayout
  template: Template
}

interface TemplateFileMeta {
  name: string
  /**
   * The template's own time of creation; `exportedAt` is that of the file.
   */
  createdAt: string
  exportedAt: string
  appVersion: string
}

interface TemplateFileParseResult {
  file: TemplateFile
  /**
   * Does not stop the read: the template is returned all the same.
   */
  versionTooNew: boolean
  skippedElementCount: number
  /** The file had no label of its own. */
  usedCurrentLabel: boolean
}

/**
 * Thrown when the content is JSON but no usable template file. Faults inside the template are
 * reported by `ProjectValidationError`, with their paths.
 */
export class TemplateFileValidationError extends Error {
  override readonly name = 'TemplateFileValidationError'
  readonly code = 'TEMPLATE_FILE_INVALID'

  constructor() {
    super('TEMPLATE_FILE_INVALID')
  }
}

export function createTemplateFile(
  template: Template,
  label: LabelLayout,
  appVersion: string,
  exportedAt: string = new Date().toISOString(),
): TemplateFile {
  const { name, createdAt } = template
  return {
    version: CURRENT_VERSION,
    type: TEMPLATE_FILE_TYPE,
    meta: { name, createdAt, exportedAt, appVersion },
    label,
    template,
  }
}

/**
 * `JSON.stringify` leaves out keys that are undefined, so an absent optional field stays absent in
 * the file.
 */
export function serializeTemplateFile(file: TemplateFile): string {
  return JSON.stringify(file, null, 2)
}

/**
 * Reads the template as the only one of a project, so that it obeys the same rules. Throws a
 * syntax error, a `TemplateFileValidationError` or a `ProjectValidationError`.
 */
export function parseTemplateFile(
  content: string,
  currentLabel?: LabelLayout,
): TemplateFileParseResult {
  const file: unknown = readJson(content)
  if (!isRecord(file) || file.type !== TEMPLATE_FILE_TYPE || file.template === undefined) {
    throw new TemplateFileValidationError()
  }
  // Only an absent label is replaced. One that is present but malformed, even `null`, goes on into
  // the project and is judged there.
  const usedCurrentLabel = file.label === undefined
  const label = usedCurrentLabel ? currentLabel : file.label
  if (label === undefined) throw new TemplateFileValidationError()

  const meta = toMeta(file.meta)
  // Migration has to come first, since the defaults belong to the current form of the records.
  const { data, versionTooNew } = migrate(wrapInProject(file, meta, label))
  const project = fillDefaults(data)
  const [template] = project.templates
  if (!template) throw new TemplateFileValidationError()
  // The file is spread first, so that foreign keys survive, and the values that were read then
  // replace its raw ones. Version and label come from the filled project, not from the input.
  return {
    file: {
      ...file,
      version: project.version,
      type: TEMPLATE_FILE_TYPE,
      meta,
      label: project.label,
      template,
    },
    versionTooNew,
    skippedElementCount: skippedElements(file.template),
    usedCurrentLabel,
  }
}

/**
 * Foreign keys of the file travel along. The template goes in unchecked; without a text id the
 * active id is empty, and the missing id is left for the later steps to report.
 */
function wrapInProject(file: JsonRecord, meta: TemplateFileMeta, label: unknown): JsonRecord {
  const { template } = file
  return {
    ...file,
    // Unlike a project, a template file without version is a current one.
    version: typeof file.version === 'string' ? file.version : CURRENT_VERSION,
    meta: { ...meta, updatedAt: meta.createdAt },
    label,
    templates: [template],
    activeTemplateId: isRecord(template) && typeof template.id === 'string' ? template.id : '',
    sheet: { name: '', columns: [], rows: [], frozenHeader: true },
    printConfig: defaultPrintConfig(0),
    printLogs: [],
  }
}

/**
 * Facts that are missing or no strings never make a file unreadable. With `createdAt` "2020" and
 * `exportedAt` 5, both become "2020"; without either, both become `UNKNOWN_TIME`.
 */
function toMeta(value: unknown): TemplateFileMeta {
  const meta = isRecord(value) ? value : {}
  const createdAt = textOr(meta.createdAt, UNKNOWN_TIME)
  return {
    ...meta,
    name: textOr(meta.name, ''),
    createdAt,
    exportedAt: textOr(meta.exportedAt, createdAt),
    appVersion: textOr(meta.appVersion, ''),
  }
}

function textOr(value: unknown, fallback: string): string {
  return typeof value === 'string' ? value : fallback
}

/**
 * Counts in the raw template, because the filled one has already lost these elements.
 */
function skippedElements(template: unknown): number {
  if (!isRecord(template) || !Array.isArray(template.elements)) return 0
  return template.elements.filter((element) => !hasType(element)).length
}
