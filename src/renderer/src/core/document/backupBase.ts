import type { Project } from './records'

type Backup = Project & { basedOn?: unknown }

/** A backup knows the version of the file that its user has seen: somebody may save another. */
export function basedOn(sha256: string | null, project: Project): Backup {
  return { ...project, basedOn: sha256 ?? undefined }
}

export function withoutBase({ basedOn: base, ...project }: Backup) {
  return { project, base: typeof base === 'string' ? base : null }
}
