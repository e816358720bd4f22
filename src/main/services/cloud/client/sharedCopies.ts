import { isDeepStrictEqual } from 'node:util'
import type { CachedDistributionManifest } from '@bridge/cloud/contentRecords'
import { letterColumns } from '@/core/document/letterColumns'
import { parseProject } from '@/core/document/parseProject'
import { projectText } from '@/core/document/projectText'
import type { Project } from '@/core/document/records'
import type { AccountRuntime } from '../accounts/accountRuntime'
import type { CachedSharedPackage } from '../caches/sharedRevisionFiles'
import { CloudRequestError } from '../http/cloudRequestError'
import { policyFor } from '../printerPolicy'
import { copyFileOf, type CopyFile } from '../revisions/copyWork'
import { carryOver, nextCopy, type KeptRevisions } from '../revisions/nextCopy'
import { contentStateOf } from './activeContent'
import type { ClientContext } from './cloudClientDeps'
import { factsFor } from './cloudState'
import { buildSharedProject, sentRevision } from './sentRevision'

type SharedRevision = Pick<CachedDistributionManifest, 'distributionId' | 'revision'>

export type CarryCopy = (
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
  const next = await nextCopy(context.copyWork, keptRevisions(context, runtime, manifest), {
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
export async function carriedCopy(
  context: ClientContext,
  copy: CopyFile & { readonly revision: number },
  { distributionId, revision }: SharedRevision,
): Promise<string> {
  const runtime = context.kept.requireCurrent()
  const next = await sentRevision(runtime, distributionId, revision)
  if (!next) throw new CloudRequestError('CACHE_MISSING')
  const sent = await sentRevision(runtime, distributionId, copy.revision).catch(() => null)
  const before = await context.copyWork.read(copy, { isOpen: true })
  const keepsCells = await canEditCells(context, runtime, { distributionId, revision })
  return projectText(carryOver(context.copyWork, { sent, next, before, keepsCells }))
}

function keptRevisions(
  context: ClientContext,
  runtime: AccountRuntime,
  manifest: SharedRevision,
): KeptRevisions {
  const { sharedCache } = runtime.files
  const { distributionId } = manifest
  return {
    numbers: () => sharedCache.revisionsOnDisk(distributionId),
    copyOf: async (revision) =>
      copyFileOf(await sharedCache.readWorkingCopy(distributionId, revision)),
    async sentProject(revision) {
      const cached = await sharedCache.readPackage(distributionId, revision)
      return cached && buildSharedProject(runtime, cached)
    },
    isOpen: (revision) =>
      isDeepStrictEqual(context.content.of(runtime), { kind: 'shared', distributionId, revision }),
    keepsCells: () => canEditCells(context, runtime, manifest),
  }
}

async function canEditCells(
  context: ClientContext,
  { files }: AccountRuntime,
  { distributionId, revision }: SharedRevision,
): Promise<boolean> {
  const content = { kind: 'shared', distributionId, revision } as const
  const state = contentStateOf(await files.store.snapshot(), content)
  return policyFor(await factsFor(context), state).canEditCells === true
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
