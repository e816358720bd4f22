import { isDeepStrictEqual } from 'node:util'
import type { CachedDistributionManifest } from '@bridge/cloud/contentRecords'
import { letterColumns } from '@/core/document/letterColumns'
import { parseProject } from '@/core/document/parseProject'
import { projectText } from '@/core/document/projectText'
import type { Project } from '@/core/document/records'
import type { AccountRuntime } from '../accounts/accountRuntime'
import type { CachedSharedPackage } from '../caches/sharedRevisionFiles'
import { CloudRequestError } from '../http/cloudRequestError'
import { copyFileOf, type CopyFile } from '../revisions/copyWork'
import { mergeCopy, nextCopy, type KeptCopies, type KeptRevisions } from '../revisions/nextCopy'
import type { ClientContext } from './cloudClientDeps'
import { colleaguesOf, type Colleague } from './colleagues'
import { contentPolicy } from './contentPolicy'
import { buildSharedProject, sentRevision } from './sentRevision'

type SharedRevision = Pick<CachedDistributionManifest, 'distributionId' | 'revision'>

export type MergeCopy = (
  copy: CopyFile & { readonly revision: number },
  next: SharedRevision,
) => Promise<string>

/** One that is there keeps what the print operator saved in it. */
export async function workingCopyOf(
  context: ClientContext,
  runtime: AccountRuntime,
  cached: CachedSharedPackage,
): Promise<string> {
  const { manifest, workingCopyText: saved } = cached
  const { distributionId, revision } = manifest
  const sent = await buildSharedProject(runtime, cached)
  if (!sent) throw new CloudRequestError('CACHE_MISSING')
  const kept = await keptRevisions(context, runtime, manifest)
  const next = await nextCopy(context.copyWork, kept, {
    revision,
    copy: copyFileOf(cached),
    project: () => sent,
  })
  const text =
    next || saved === null
      ? projectText(next ?? sent)
      : (withSentDesign(parseProject(saved).project, sent) ?? saved)
  if (text !== saved) {
    await runtime.files.sharedCache.writeWorkingCopy(distributionId, revision, text)
  }
  return text
}

/** For a copy outside the cache: the next one, with its work. The page has settled what is unsaved. */
export async function mergedCopy(
  context: ClientContext,
  copy: CopyFile & { readonly revision: number },
  { distributionId, revision }: SharedRevision,
): Promise<string> {
  const runtime = context.kept.requireCurrent()
  const next = await sentRevision(runtime, distributionId, revision)
  if (!next) throw new CloudRequestError('CACHE_MISSING')
  const sent = await sentRevision(runtime, distributionId, copy.revision).catch(() => null)
  const before = await context.copyWork.read(copy, { isOpen: true })
  const content = { kind: 'shared', distributionId, revision } as const
  const { canEditCells: keepsCells = false } = await contentPolicy(context, runtime, content)
  return projectText(mergeCopy(context.copyWork, { sent, next, before, keepsCells }))
}

async function keptRevisions(
  context: ClientContext,
  runtime: AccountRuntime,
  { distributionId, revision }: SharedRevision,
): Promise<KeptRevisions> {
  const content = { kind: 'shared', distributionId, revision } as const
  const { canEditQty, canEditCells = false } = await contentPolicy(context, runtime, content)
  return {
    ...keptCopies(runtime, distributionId),
    colleagues: (canEditQty ? colleaguesOf(context, runtime) : []).map((colleague) =>
      keptCopies(colleague, distributionId),
    ),
    isOpen: (number) =>
      isDeepStrictEqual(context.content.of(runtime), { ...content, revision: number }),
    keepsCells: canEditCells,
  }
}

function keptCopies(
  owner: Pick<Colleague, 'files' | 'userId'>,
  distributionId: string,
): KeptCopies {
  const { sharedCache } = owner.files
  return {
    numbers: () => sharedCache.revisionsOnDisk(distributionId),
    copyOf: async (revision) =>
      copyFileOf(await sharedCache.readWorkingCopy(distributionId, revision)),
    async sentProject(revision) {
      const cached = await sharedCache.readPackage(distributionId, revision)
      return cached && buildSharedProject(owner, cached)
    },
  }
}

/**
 * Its design is the office's, whatever was written into the file. All else in it is the user's. Null
 * when it has that design.
 */
export function withSentDesign(copy: Project, sent: Project): string | null {
  // The page saves columns under their letters, whatever the package calls them.
  const project = letterColumns(copy)
  const { templates } = letterColumns(sent)
  return isDeepStrictEqual(project.templates, templates)
    ? null
    : JSON.stringify({ ...project, templates })
}
