import type { SharedRevisionUsage } from '../caches/sharedRetention'
import type { SyncFile } from './syncFile'
import type { SyncEngineOptions } from './syncOptions'

/**
 * Removes cached shared templates that are no longer wanted, but never the one that is open. The
 * service's time decides: with them go the quantities in their working copies.
 */
export async function cleanupShared(
  { files, activeShared, log }: SyncEngineOptions,
  serviceTime: string,
): Promise<void> {
  const { store, sharedCache } = files
  try {
    const file = await store.snapshot()
    const open = activeShared()
    for (const id of Object.keys(file.sharedRemoved)) {
      await sharedCache.removeDistribution(
        id,
        open?.distributionId === id ? open.revision : undefined,
      )
    }
    const revisions: SharedRevisionUsage[] = []
    for (const distributionId of Object.keys(file.sharedLocal)) {
      for (const revision of await sharedCache.revisionsOnDisk(distributionId)) {
        const isCurrent = open?.distributionId === distributionId && open.revision === revision
        const usage = { ...usageOf(file, distributionId, revision, serviceTime), isCurrent }
        if (!isWanted(usage)) revisions.push(usage)
      }
    }
    const { removed } = await sharedCache.cleanup({ revisions, now: Date.parse(serviceTime) })
    if (removed.length > 0) await store.update((next) => forgetRevisions(next, removed))
  } catch (error) {
    log.warn('清理共享模板缓存失败，下次同步再试', error)
  }
}

/**
 * Where the cache is too large, its removal would gain nothing: the next sync fetches it again, but
 * not the quantities in its working copy.
 */
const isWanted = ({ status, isLatest }: SharedRevisionUsage) => status === 'active' && isLatest

function usageOf(
  file: SyncFile,
  distributionId: string,
  revision: number,
  serviceTime: string,
): Omit<SharedRevisionUsage, 'isCurrent'> {
  const summary = file.distributions.find(({ id }) => id === distributionId)
  const record = file.sharedLocal[distributionId]?.revisions[revision]
  return {
    distributionId,
    revision,
    status: summary?.status ?? 'removed',
    isLatest: summary?.revision === revision,
    lastOpenedAt: record?.lastOpenedAt ?? record?.cachedAt ?? serviceTime,
    switchedAt: record?.switchedAt ?? null,
    disabledAt: summary?.disabledAt ?? null,
  }
}

function forgetRevisions({ sharedLocal }: SyncFile, keys: readonly string[]): void {
  for (const key of keys) {
    const [id = '', revision = ''] = key.split(':v')
    delete sharedLocal[id]?.revisions[revision]
  }
}
