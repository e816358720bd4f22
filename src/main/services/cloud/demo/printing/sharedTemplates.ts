import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type { OpenedSharedTemplate, SharedTemplateItem } from '@bridge/cloud/contentRecords'
import type { DistributionCache } from '@main/services/cloud/caches/distributionCache'
import { buildDistributionProject } from '@main/services/cloud/caches/distributionProject'
import type { CachedSharedPackage } from '@main/services/cloud/caches/sharedRevisionFiles'
import { serializeProject } from '@/core/document/parseProject'
import { refreshState } from '../accounts/mockState'
import { currentAccount, type MockWorld } from '../mockWorld'
import { activateLocalData, cacheSharedTemplate } from './localData'

export async function listSharedTemplates(
  world: MockWorld,
): Promise<CloudResult<SharedTemplateItem[]>> {
  const account = currentAccount(world)
  if (!account) return world.identity.kind === 'local' ? ok([]) : fail('NOT_LOGGED_IN')
  const { definition, summary, localData } = account
  if (summary.role !== 'printer') return ok([])

  const items = definition.sharedTemplates.map(async (template) => {
    const cachedRevisions = (await localData?.distributionCache.cachedRevisions(template.id)) ?? []
    return {
      ...structuredClone(template),
      publisherName: summary.teamName,
      cachedRevisions,
      latestCached: cachedRevisions.includes(template.revision),
      unseen: summary.unseen.sharedTemplates > 0,
      lastOpenedRevision: null,
    }
  })
  return ok(await Promise.all(items))
}

/** Any revision is served, and a disabled template opens like an active one. */
export async function openSharedTemplate(
  world: MockWorld,
  distributionId: string,
  wantedRevision?: number,
): Promise<CloudResult<OpenedSharedTemplate>> {
  const account = currentAccount(world)
  if (!account) return fail('NOT_LOGGED_IN')
  const template = account.definition.sharedTemplates.find(({ id }) => id === distributionId)
  if (!template) return fail('NOT_FOUND')
  const { status, limits, revision: latestRevision } = template
  const revision = wantedRevision ?? latestRevision

  const { distributionCache: cache } = await activateLocalData(world, account)
  let cached = await cache.readPackage(distributionId, revision)
  if (!cached && !world.offline) {
    await cacheSharedTemplate(world, account, template, revision)
    cached = await cache.readPackage(distributionId, revision)
  }
  if (!cached) return fail('CACHE_MISSING')
  const workingCopyText = cached.workingCopyText ?? (await makeWorkingCopy(cache, cached))

  account.summary.unseen.sharedTemplates = 0
  refreshState(world)
  const access = {
    status,
    limits: { ...limits },
    isLatest: revision === latestRevision,
    latestRevision,
  }
  return ok({ ...cached, workingCopyText, access })
}

async function makeWorkingCopy(
  cache: DistributionCache,
  { manifest, templateText, datasetText }: CachedSharedPackage,
): Promise<string> {
  const project = await buildDistributionProject(manifest, templateText, datasetText, cache.userId)
  const text = serializeProject(project)
  await cache.writeWorkingCopy(manifest.distributionId, manifest.revision, text)
  return text
}
