/*
 * Rebuilds a project from the package of a shared template, without the working copy in it. One
 * way starts from a distribution and revision and finds the package first, in the cache or by
 * download; the other takes a package already at hand. Both end in the same building step.
 */
import type { Project } from '@/core/document/records'
import type { AccountRuntime } from '../accounts/accountRuntime'
import { buildDistributionProject } from '../caches/distributionProject'
import type { CachedSharedPackage } from '../caches/sharedRevisionFiles'
import { findRevision } from './cachedRevision'

/** A revision of a shared template as the office sent it; fetched again where that is needed. */
export async function sentRevision(
  runtime: AccountRuntime,
  distributionId: string,
  revision: number,
): Promise<Project | null> {
  const { files, engine, needsLogin } = runtime
  // When away, no download is offered and the cache has to do.
  const isAway = needsLogin || engine.status.connection === 'offline'
  // The caller means this very revision, so no list of other cached ones is handed over.
  const cached = await findRevision({
    target: revision,
    read: () => files.sharedCache.readPackage(distributionId, revision),
    download: isAway ? null : () => engine.downloads.ensureSharedCached(distributionId, revision),
    cachedRevisions: null,
  })
  return buildSharedProject(runtime, cached)
}

/** Null when a file of it is missing. */
export async function buildSharedProject(
  { files, userId }: Pick<AccountRuntime, 'files' | 'userId'>,
  cached: CachedSharedPackage,
): Promise<Project | null> {
  const { manifest, templateText, datasetText, extraTemplateTexts } = cached
  const assets = await files.sharedCache.readAssets(manifest)
  // Missing assets pass through as null, while an invalid package throws; openShared tells the two
  // apart.
  return (
    assets &&
    buildDistributionProject(
      manifest,
      templateText,
      datasetText,
      userId,
      assets,
      extraTemplateTexts,
    )
  )
}
