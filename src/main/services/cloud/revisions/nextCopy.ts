import { mergeRevision } from '@/core/cloudPackages/mergeRevision'
import {
  goesOnFrom,
  handedOver,
  withHandoverNote,
  withOwnQuantities,
} from '@/core/cloudPackages/handedOver'
import type { Project } from '@/core/document/records'
import { now } from '@/core/identifiers'
import { CloudRequestError } from '../http/cloudRequestError'
import type { CopyFile, CopyWork, CopyWorkReader } from './copyWork'

/** The revisions of one task or shared template that an account has on this computer. */
export interface KeptCopies {
  /** In any order. */
  readonly numbers: () => Promise<readonly number[]>
  readonly copyOf: (revision: number) => Promise<CopyFile | null>
  /** Null when it is not known any more. */
  readonly sentProject: (revision: number) => Promise<Project | null>
}

export interface KeptRevisions extends KeptCopies {
  /** Those whose work the account may go on with. */
  readonly colleagues: readonly KeptCopies[]
  readonly isOpen: (revision: number) => boolean
  /** Whether the factory may edit more than quantities. */
  readonly keepsCells: boolean
}

interface NextRevision {
  readonly revision: number
  /** As the office sent it. */
  readonly project: () => Project
}

/**
 * The working copy of a revision that its account has not worked in yet, with the work that was done
 * in an earlier one; or one in which a colleague has printed since, with his. Null when there is none
 * to merge, or when its own copy stands as it is.
 */
export async function nextCopy(
  work: CopyWorkReader,
  kept: KeptRevisions,
  next: NextRevision & { readonly copy: CopyFile | null },
): Promise<Project | null> {
  const hasOthers = kept.colleagues.length > 0 || (await earlierRevisions(kept, next)).length > 0
  if (!hasOthers || (next.copy && kept.isOpen(next.revision))) return null
  const copy = next.copy && (await work.read(next.copy))
  const own = copy?.isBegun ? copy : null
  const theirs = await colleagueWork(work, kept, next.revision, own)
  if (!theirs) return own ? null : mergedInto(work, kept, next)
  const sent = next.project()
  const { keepsCells } = kept
  const joined = withHandoverNote(mergeCopy(work, { sent, next: sent, before: theirs, keepsCells }))
  return own ? withOwnQuantities(joined, { own: dueOf(work, own), sent }) : joined
}

async function mergedInto(
  work: CopyWorkReader,
  kept: KeptRevisions,
  next: NextRevision,
): Promise<Project | null> {
  for (const revision of await earlierRevisions(kept, next)) {
    const copy = await kept.copyOf(revision)
    const own = copy && (await work.read(copy, { isOpen: kept.isOpen(revision) }))
    const before: DueWork | null =
      (await colleagueWork(work, kept, revision, own?.isBegun ? own : null)) ?? own
    if (!before) continue
    const sent = await sentProject(kept, revision)
    // Until a copy is begun, the factory may go on with the one before: its work is there.
    const isAsMade = !before.isBegun && sent !== null
    const project = isAsMade
      ? await mergedInto(work, kept, { revision, project: () => sent })
      : before.project
    if (!project) return null
    const { keepsCells } = kept
    return mergeCopy(work, {
      sent,
      next: next.project(),
      before: { ...before, project },
      keepsCells,
    })
  }
  return null
}

/** The copy of a colleague who went on from the account's own. Null: its own is the latest. */
async function colleagueWork(
  work: CopyWorkReader,
  { colleagues }: KeptRevisions,
  revision: number,
  own: CopyWork | null,
): Promise<DueWork | null> {
  let latest: CopyWork | null = null
  for (const { copyOf } of colleagues) {
    const copy = await copyOf(revision)
    const theirs = copy && (await work.read(copy))
    const earlier = (latest ?? own)?.project.printLogs ?? []
    if (theirs && goesOnFrom(theirs.project.printLogs, earlier)) latest = theirs
  }
  return latest && { ...latest, isBegun: true, isDue: true, project: dueOf(work, latest) }
}

function dueOf(work: CopyWorkReader, { project }: CopyWork): Project {
  return handedOver(project, { clearsQuantities: work.clearsQuantities() })
}

/** Whose package it is makes no difference: a revision is the same for everybody. */
async function sentProject({ colleagues, ...own }: KeptRevisions, revision: number) {
  for (const kept of [own, ...colleagues]) {
    const sent = await kept.sentProject(revision)
    if (sent) return sent
  }
  return null
}

/** The newest first. */
async function earlierRevisions(
  { colleagues, ...own }: KeptRevisions,
  { revision }: NextRevision,
): Promise<number[]> {
  const numbers = await Promise.all([own, ...colleagues].map((kept) => kept.numbers()))
  return [...new Set(numbers.flat())]
    .filter((number) => number < revision)
    .toSorted((a, b) => b - a)
}

interface DueWork extends CopyWork {
  /** Its quantities say what is left, whatever the user has set. */
  readonly isDue?: boolean
}

interface CopyMerge {
  readonly sent: Project | null
  readonly next: Project
  readonly before: Pick<DueWork, 'project' | 'isPrinting' | 'isDue'>
  readonly keepsCells: boolean
}

export function mergeCopy(
  work: CopyWorkReader,
  { sent, next, before, keepsCells }: CopyMerge,
): Project {
  // Labels that come out from now on would be missing in the new copy.
  if (before.isPrinting) throw new CloudRequestError('REVISION_PRINTING')
  return mergeRevision(
    { sent, next, copy: before.project },
    { at: now(), clearsQuantities: before.isDue || work.clearsQuantities(), keepsCells },
  )
}
