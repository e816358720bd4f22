import { dirname } from 'node:path'
import { DistributionCache } from '../caches/distributionCache'
import { TaskCache } from '../caches/taskCache'
import { PrintQueue } from '../queue/printQueue'
import { SyncStore } from '../sync/syncStore'
import type { AccountStore } from './accountStore'
import { PermissionCache } from './permissionCache'

/** What an account keeps in its own folder. It stays when the account signs out. */
export interface AccountFiles {
  userPath: string
  store: SyncStore
  queue: PrintQueue
  sharedQueue: PrintQueue
  /** One for all accounts. */
  taskCache: TaskCache
  sharedCache: DistributionCache
  permissionCache: PermissionCache
}

export type AccountFilesOf = (owner: { teamId: string; userId: string }) => AccountFiles

/**
 * An account gets the same objects at each of its logins. They hold their files in memory, and a
 * sync that outlives a logout would write its old state over that of the next login.
 */
export function createAccountFiles(accounts: AccountStore): AccountFilesOf {
  const { log, now } = accounts.options
  const dataFolder = dirname(accounts.cloudRoot)
  const taskCache = new TaskCache(dataFolder)
  const opened = new Map<string, AccountFiles>()

  return (owner) => {
    const userPath = accounts.userCacheRoot(owner)
    const files = opened.get(userPath) ?? {
      userPath,
      store: new SyncStore(userPath, log),
      queue: new PrintQueue(userPath, { now }),
      sharedQueue: new PrintQueue(userPath, { now, source: 'distribution' }),
      taskCache,
      sharedCache: new DistributionCache(dataFolder, owner.teamId, owner.userId),
      permissionCache: new PermissionCache(userPath, owner),
    }
    opened.set(userPath, files)
    return files
  }
}

/** A queue that cannot be read counts as empty. */
export async function pendingRecordsOf({ queue, sharedQueue }: AccountFiles): Promise<number> {
  const counts = await Promise.all(
    [queue, sharedQueue].map((each) => each.pendingCount().catch(() => 0)),
  )
  return counts.reduce((sum, count) => sum + count)
}
