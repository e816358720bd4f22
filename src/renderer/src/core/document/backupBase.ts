import type { Project } from './records'

type Based<Document> = Document & { basedOn?: unknown }

/** A backup knows the version of the file that its user has seen: somebody may save another. */
export function basedOn<Document extends object>(
  sha256: string | null,
  project: Document,
): Based<Document> {
  return { ...project, basedOn: sha256 ?? undefined }
}

export function withoutBase({ basedOn: base, ...project }: Based<Project>) {
  return { project, base: typeof base === 'string' ? base : null }
}
