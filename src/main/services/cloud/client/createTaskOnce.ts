import type { CloudErrorCode } from '@bridge/cloud/cloudResult'
import type { CreateTaskRequest, TaskDetail } from '@contract/index'
import { CloudRequestError, errorCodeOf } from '../http/cloudRequestError'
import type { Send } from './operations'
import type { Publication } from './publication'
import { allPages, publishOnce } from './publishOnce'

const GONE: CloudErrorCode[] = ['TASK_REVOKED', 'NOT_FOUND']

/**
 * A request that reaches the service twice makes two tasks, and the factory would print both. So all
 * but one of those that carry this publication's id are revoked.
 */
export async function createTaskOnce(
  send: Send,
  publication: Publication,
  body: CreateTaskRequest,
  earlierIds: ReadonlySet<string>,
): Promise<TaskDetail> {
  // What went unanswered before may have come in with a sync.
  const skippedIds = publication.hasFailed ? new Set<string>() : earlierIds

  /** In an order that is the same for whoever looks: two must not revoke each other's. */
  async function findCreated(answered?: TaskDetail): Promise<TaskDetail[]> {
    const created: TaskDetail[] = []
    for (const id of await activeIdsOf(send, body.name)) {
      if (skippedIds.has(id)) continue
      const task = id === answered?.id ? answered : await readTask(send, id)
      if (publication.isIn(...task.revisions)) created.push(task)
    }
    return created.toSorted((a, b) => (a.id < b.id ? -1 : 1))
  }

  async function keepOne([kept, ...repeated]: TaskDetail[]): Promise<TaskDetail | undefined> {
    for (const { id } of repeated) await revokeRepeated(send, id)
    return kept
  }

  if (publication.hasFailed && (await keepOne(await findCreated().catch(noneIfForbidden))))
    throw new CloudRequestError('ALREADY_PUBLISHED')
  const task = await publishOnce(
    async () => (await send('createTask', { body })).task,
    async () => (await findCreated())[0] ?? null,
  )
  const created = await findCreated(task)
    .catch(noneIfForbidden)
    .catch(() => {
      throw new CloudRequestError('MAYBE_PUBLISHED')
    })
  return (await keepOne(created)) ?? task
}

/** Whoever may publish but see no tasks can only trust the line. */
function noneIfForbidden(error: unknown): [] {
  if (errorCodeOf(error) === 'FORBIDDEN') return []
  throw error
}

async function activeIdsOf(send: Send, name: string): Promise<string[]> {
  const query = { status: 'active', q: name }
  const tasks = await allPages((cursor) => send('listTasks', { query: { ...query, cursor } }))
  return tasks.filter((task) => task.name === name).map(({ id }) => id)
}

export async function readTask(send: Send, id: string): Promise<TaskDetail> {
  return (await send('getTask', { params: { id } })).task
}

export async function revokeRepeated(send: Send, id: string): Promise<void> {
  try {
    await send('revokeTask', { params: { id }, body: {} })
  } catch (error) {
    if (!GONE.includes(errorCodeOf(error))) throw new CloudRequestError('PUBLISHED_TWICE')
  }
}
