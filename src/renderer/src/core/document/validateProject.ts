/*
 * Collects messages about what is wrong with an unknown value. Both entry points share one list of
 * errors: checkProject fills it first, and the check for saving then adds rules about the chosen
 * template and the shape of the sheet. Those later rules look only at parts that have the expected
 * kind.
 */
import { checkProject } from './checkProject'
import { forEachEntry } from './fieldRules'
import { normalizeFrozenColumnCount } from './frozenColumns'
import { isRecord, type JsonRecord } from './jsonRecord'

interface ProjectValidationResult {
  ok: boolean
  errors: string[]
}

export class ProjectValidationError extends Error {
  override readonly name = 'ProjectValidationError'
  readonly errors: readonly string[]

  constructor(errors: readonly string[]) {
    super(errors.join('\n'))
    // A copy, so later changes to the caller's array do not reach the error.
    this.errors = [...errors]
  }
}

/** Judges the structure and says everything that is wrong at once; it never repairs. */
export function validateProject(data: unknown): ProjectValidationResult {
  const errors: string[] = []
  return { ok: checkProject(data, errors), errors }
}

/** The structure, and what must hold before a document is written. */
export function validateProjectForSave(data: unknown): ProjectValidationResult {
  const { errors } = validateProject(data)
  if (isRecord(data)) {
    checkTemplateChoice(data, errors)
    if (isRecord(data.sheet)) checkSheetShape(data.sheet, errors)
  }
  // Counted anew, because the two checks above may have added errors after the structure was
  // judged.
  return { ok: errors.length === 0, errors }
}

function checkTemplateChoice(data: JsonRecord, errors: string[]): void {
  const templates: unknown[] = Array.isArray(data.templates) ? data.templates : []
  // Templates that are no array count as empty here. A message with this beginning that is already
  // there is not repeated.
  if (templates.length === 0 && !errors.some((error) => error.startsWith('templates 至少需要'))) {
    errors.push('templates 至少需要一个模板')
  }
  const isChosen = (template: unknown) =>
    isRecord(template) && template.id === data.activeTemplateId
  if (typeof data.activeTemplateId === 'string' && !templates.some(isChosen)) {
    errors.push('activeTemplateId 必须指向 templates 中真实存在的模板')
  }
}

function checkSheetShape(sheet: JsonRecord, errors: string[]): void {
  const { columns, rows, frozenColumnCount } = sheet
  if (!Array.isArray(columns) || !Array.isArray(rows)) return
  forEachEntry(rows, 'sheet.rows', errors, (row, path) => {
    if (isRecord(row) && Array.isArray(row.cells) && row.cells.length !== columns.length) {
      errors.push(`${path}.cells 长度必须与 columns 长度一致`)
    }
  })
  // An absent count is fine. Any other must come back from normalising unchanged; NaN equals
  // nothing and so is reported.
  if (
    frozenColumnCount !== undefined &&
    frozenColumnCount !== normalizeFrozenColumnCount(frozenColumnCount, columns.length)
  ) {
    errors.push('sheet.frozenColumnCount 必须是 0 到列数之间的整数')
  }
}
