import { fillDefaults } from './fillDefaults'
import { readJson } from './jsonRecord'
import { migrate } from './migrate'
import type { Project } from './records'
import { templateRecoveryFor, warningsFor, type TemplateRecovery } from './repairNotes'

export interface ProjectParseResult {
  project: Project
  /** Written by a newer version of the program: read as far as it is understood. */
  versionTooNew: boolean
  /** For the user. */
  warnings: string[]
  templateRecovery: TemplateRecovery
}

/** The one way from a text to a project. Throws a syntax error or a `ProjectValidationError`. */
export function parseProject(content: string): ProjectParseResult {
  return readProject(readJson(content))
}

/** Reads what was parsed before. */
export function readProject(parsed: unknown): ProjectParseResult {
  const { data, versionTooNew } = migrate(parsed)
  const notes: string[] = []
  const project = fillDefaults(data, notes)
  return {
    project,
    versionTooNew,
    warnings: warningsFor(notes),
    templateRecovery: templateRecoveryFor(notes),
  }
}

/**
 * The text of a project file. Only a project that comes from `parseProject` gives the bytes, and
 * so the digest, that the file will have.
 */
export function serializeProject(project: Project): string {
  return JSON.stringify(project, null, 2)
}
