import { createEmptyProject } from '@/core/document/fillDefaults'
import { readJson } from '@/core/document/jsonRecord'
import {
  parseProject,
  readProject,
  serializeProject,
  type ProjectParseResult,
} from '@/core/document/parseProject'
import {
  parseTemplateFile,
  serializeTemplateFile,
  TemplateFileValidationError,
} from '@/core/document/templateFile'
import { ProjectValidationError, validateProjectForSave } from '@/core/document/validateProject'
import { FileServiceError, mapFailure, type FailureLog } from './fileErrors'
import { assertText } from './paths'

export function prepare(log: FailureLog, text: string): Promise<ProjectParseResult> {
  return mapFailure(log, 'FILE_CORRUPTED', () => parseProject(text))
}

/**
 * The text is judged as it came: repairing it first would hide that a page lost part of the
 * document, and write the loss to the disk.
 */
export function prepareForWrite(log: FailureLog, text: unknown): Promise<ProjectParseResult> {
  return mapFailure(log, 'FILE_CORRUPTED', () => {
    assertText(text)
    const parsed: unknown = readJson(text)
    const { ok, errors } = validateProjectForSave(parsed)
    if (!ok) throw new ProjectValidationError(errors)
    return readProject(parsed)
  })
}

/** The only form in which projects are written: migrated, repaired and laid out by us. */
export async function formatProjectForWrite(log: FailureLog, text: unknown): Promise<string> {
  const { project } = await prepareForWrite(log, text)
  return serializeProject(project)
}

export function prepareTemplate(log: FailureLog, text: string): Promise<string> {
  return mapFailure(log, 'FILE_CORRUPTED', () => {
    try {
      // Older template files have no label of their own.
      return serializeTemplateFile(parseTemplateFile(text, createEmptyProject().label).file)
    } catch (error) {
      if (error instanceof TemplateFileValidationError) {
        throw new FileServiceError('TEMPLATE_FILE_INVALID')
      }
      throw error
    }
  })
}
