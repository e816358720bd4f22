import { fillDefaults } from '@/core/document/fillDefaults'
import { parseJson } from '@/core/document/jsonRecord'
import { withAllRecords, type KnownRecords } from '@/core/document/knownRecords'
import { parseProject, readProject, type ProjectParseResult } from '@/core/document/parseProject'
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

/** What a page wants written: guards and files judge it, but it is parsed only here. */
export function documentToWrite(text: unknown, known: KnownRecords | null = null): unknown {
  assertText(text)
  const document = withAllRecords(parseJson(text), known)
  // The page then sends all of them.
  if (document === undefined) throw new FileServiceError('INVALID_ARGUMENT')
  return document
}

/**
 * The document is judged as it came: repairing it first would hide that a page lost part of it, and
 * write the loss to the disk.
 */
export function prepareForWrite(log: FailureLog, document: unknown): Promise<ProjectParseResult> {
  return mapFailure(log, 'FILE_CORRUPTED', () => {
    const { ok, errors } = validateProjectForSave(document)
    if (!ok) throw new ProjectValidationError(errors)
    return readProject(document)
  })
}

export function prepareTemplate(log: FailureLog, text: string): Promise<string> {
  return mapFailure(log, 'FILE_CORRUPTED', () => {
    try {
      // Older template files have no label of their own.
      return serializeTemplateFile(parseTemplateFile(text, fillDefaults({}).label).file)
    } catch (error) {
      if (error instanceof TemplateFileValidationError) {
        throw new FileServiceError('TEMPLATE_FILE_INVALID')
      }
      throw error
    }
  })
}
