/*
 * Prepares what a logged-in account needs on disk to print: its two record queues and its task and
 * shared template packages. The queues and the distribution cache are created once and kept on the
 * account, while task packages go to the cache of the whole world. Package writing turns a summary
 * and an order, made of session, revision and app version, into the input for the matching cache.
 */
import type { SharedTemplateSummary, TaskDetail } from '@contract/index'
import { DistributionCache } from '@main/services/cloud/caches/distributionCache'
import { PrintQueue } from '@main/services/cloud/queue/printQueue'
import type { LocalData, MockLoggedAccount, MockWorld } from '../mockWorld'
import { sharedPackage, taskPackage, type PackageOrder } from './mockPackages'

/** Opens the account's queues and, online, writes all its packages afresh. Working copies stay. */
export async function activateLocalData(
  world: MockWorld,
  account: MockLoggedAccount,
): Promise<LocalData> {
  // Counting reads the local queues, so it also happens offline, where the package writing below
  // is skipped.
  await countPendingRecords(world, account)
  if (!world.offline) {
    await cacheVisibleTasks(world, account)
    for (const summary of account.definition.sharedTemplates)
      await cacheSharedTemplate(world, account, summary)
  }
  return localDataOf(world, account)
}

export function localDataOf({ options }: MockWorld, account: MockLoggedAccount): LocalData {
  // The first call stores the objects on the account and later calls return the same ones.
  // Queuing, counting and syncing thus work on the same queue objects.
  if (account.localData) return account.localData
  const { team, user } = account.definition.session
  const distributionCache = new DistributionCache(options.userDataPath, team.id, user.id)
  const { userRoot } = distributionCache
  // Both queues share the user's folder; the source option is what sets the second apart.
  account.localData = {
    taskQueue: new PrintQueue(userRoot),
    sharedQueue: new PrintQueue(userRoot, { source: 'distribution' }),
    distributionCache,
  }
  return account.localData
}

export async function countPendingRecords(
  world: MockWorld,
  account: MockLoggedAccount,
): Promise<void> {
  const { taskQueue, sharedQueue } = localDataOf(world, account)
  const [ofTasks, ofShared] = await Promise.all([
    taskQueue.pendingCount(),
    sharedQueue.pendingCount(),
  ])
  // The sum replaces the earlier number, so counting again does no harm: 2 task records and 1
  // shared record give 3 each time.
  account.summary.pendingRecords = ofTasks + ofShared
}

export async function cacheVisibleTasks(
  world: MockWorld,
  account: MockLoggedAccount,
): Promise<void> {
  // Packages are written one after another, and a failed write ends the loop with the remaining
  // tasks not yet written.
  for (const task of account.definition.tasks) await cacheTask(world, account, task)
}

/**
 * The revision defaults to the task's own, but a caller may ask for a package of another one.
 */
export async function cacheTask(
  world: MockWorld,
  account: MockLoggedAccount,
  task: TaskDetail,
  revision = task.revision,
): Promise<void> {
  // A revoked task gets no new package; one written earlier is not touched here.
  if (task.status === 'revoked') return
  await world.taskCache.writePackage(taskPackage(task, orderOf(world, account, revision)))
}

export async function cacheSharedTemplate(
  world: MockWorld,
  account: MockLoggedAccount,
  summary: SharedTemplateSummary,
  revision = summary.revision,
): Promise<void> {
  const { distributionCache } = localDataOf(world, account)
  await distributionCache.writePackage(sharedPackage(summary, orderOf(world, account, revision)))
}

function orderOf(
  { options }: MockWorld,
  { definition }: MockLoggedAccount,
  revision: number,
): PackageOrder {
  return { session: definition.session, revision, appVersion: options.appVersion }
}
