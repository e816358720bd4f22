import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type { CachedTaskPackage } from '@bridge/cloud/contentRecords'
import type { TaskDetail } from '@contract/index'
import { currentAccount, delay, type MockWorld } from '../mockWorld'
import { cacheTask } from './localData'

export async function listTasks(world: MockWorld): Promise<CloudResult<TaskDetail[]>> {
  const account = currentAccount(world)
  return account ? ok(structuredClone(account.definition.tasks)) : fail('NOT_LOGGED_IN')
}

/** Any revision is served, also one that was never published. */
export async function openTask(
  world: MockWorld,
  taskId: string,
  revision?: number,
): Promise<CloudResult<CachedTaskPackage>> {
  const account = currentAccount(world)
  if (!account) return fail('NOT_LOGGED_IN')
  const { tasks, session } = account.definition
  const task = tasks.find(({ id }) => id === taskId)
  if (!task) return fail('NOT_FOUND')
  if (task.status === 'revoked') return fail('TASK_REVOKED')

  const wanted = revision ?? task.revision
  const read = () => world.taskCache.readPackage(session.team.id, session.user.id, taskId, wanted)
  let cached = await read()
  if (!cached && !world.offline) {
    await delay(world)
    await cacheTask(world, account, task, wanted)
    cached = await read()
  }
  return cached ? ok(cached) : fail('CACHE_MISSING')
}
