import { carryWork } from '@/core/cloudPackages/carryWork'
import type { Project } from '@/core/document/records'
import { now } from '@/core/identifiers'
import { CloudRequestError } from '../http/cloudRequestError'
import type { CopyFile, CopyWork, CopyWorkReader } from './copyWork'

/** The revisions of one task or shared template that an account has on this computer. */
export interface KeptRevisions {
  /** In any order. */
  readonly numbers: () => Promise<readonly number[]>
  readonly copyOf: (revision: number) => Promise<CopyFile | null>
  /** Null when it is not known any more. */
  readonly sentProject: (revision: number) => Promise<Project | null>
  readonly isOpen: (revision: number) => boolean
  /** Whether the factory may edit more than quantities. */
  readonly keepsCells: () => Promise<boolean>
}

interface NextRevision {
  readonly revision: number
  /** As the office sent it. */
  readonly project: () => Project
}

/**
 * The working copy of a revision that nobody has worked in yet, with the work that was done in an
 * earlier one. Null when there is none to carry, or when its own copy stands as it is.
 */
export async function nextCopy(
  work: CopyWorkReader,
  kept: KeptRevisions,
  next: NextRevision & { readonly copy: CopyFile | null },
): Promise<Project | null> {
  if ((await earlierRevisions(kept, next)).length === 0) return null
  if (next.copy && (kept.isOpen(next.revision) || (await work.read(next.copy)).isBegun)) return null
  return carriedTo(work, kept, next)
}

async function carriedTo(
  work: CopyWorkReader,
  kept: KeptRevisions,
  next: NextRevision,
): Promise<Project | null> {
  for (const revision of await earlierRevisions(kept, next)) {
    const copy = await kept.copyOf(revision)
    if (!copy) continue
    const sent = await kept.sentProject(revision)
    const before = await work.read(copy, { isOpen: kept.isOpen(revision) })
    // Until a copy is begun, the factory may go on with the one before: its work is there.
    const isAsMade = !before.isBegun && sent !== null
    const project = isAsMade
      ? await carriedTo(work, kept, { revision, project: () => sent })
      : before.project
    if (!project) return null
    const keepsCells = await kept.keepsCells()
    return carryOver(work, {
      sent,
      next: next.project(),
      before: { ...before, project },
      keepsCells,
    })
  }
  return null
}

/** The newest first. */
async function earlierRevisions(
  { numbers }: KeptRevisions,
  { revision }: NextRevision,
): Promise<number[]> {
  return (await numbers()).filter((number) => number < revision).toSorted((a, b) => b - a)
}

interface CarriedOver {
  readonly sent: Project | null
  readonly next: Project
  readonly before: Pick<CopyWork, 'project' | 'isPrinting'>
  readonly keepsCells: boolean
}

export function carryOver(
  work: CopyWorkReader,
  { sent, next, before, keepsCells }: CarriedOver,
): Project {
  // Labels that come out from now on would be missing in the new copy.
  if (before.isPrinting) throw new CloudRequestError('REVISION_PRINTING')
  return carryWork(
    { sent, next, copy: before.project },
    { at: now(), clearsQuantities: work.clearsQuantities(), keepsCells },
  )
}
