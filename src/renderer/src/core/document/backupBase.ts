import type { Project } from './records'

/** Older versions signed theirs. */
type Backup = Project & { basedOn?: unknown; backupBy?: unknown; backupAuthor?: unknown }

/** A backup knows the version of the file that its user has seen: somebody may save another. */
export function basedOn<Document extends object>(sha256: string | null, project: Document) {
  return { ...project, basedOn: sha256 ?? undefined }
}

export function withoutBase(backup: Backup) {
  const { basedOn: base, backupBy: _, backupAuthor: __, ...project } = backup
  return { project, base: typeof base === 'string' ? base : null }
}
