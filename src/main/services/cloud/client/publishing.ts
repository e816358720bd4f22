import type { CloudTaskApi } from '@bridge/cloud/cloudApi'
import type { PublishedTask, TaskPublishRequest } from '@bridge/cloud/publishRecords'
import type { CreateTaskRequest, TaskDetail } from '@contract/index'
import type { AccountRuntime } from '../accounts/accountRuntime'
import type { ClientContext } from './cloudClientDeps'
import { assertMaySend, call, type Send } from './operations'
import { allPages, publishOnce } from './publishOnce'
import { hasTaskRevision, isAddressedTo } from './samePublication'
import { uploadProject, type ResolvedContent } from './uploadProject'

type OwnTask = CreateTaskRequest & { createdBy: string }

export function createPublishing(
  context: ClientContext,
): Pick<CloudTaskApi, 'publish' | 'publishTaskFromVersions'> {
  /** Made in this run: the last sync need not have brought them. */
  const createdIds = new Set<string>()

  async function publishTask(
    send: Send,
    { userId, files }: AccountRuntime,
    versions: ResolvedContent['versions'],
    { existingTaskId, expectedRevision, ...request }: TaskPublishRequest,
  ): Promise<TaskDetail> {
    const body = { ...request, ...versions }
    const wanted = { ...body, createdBy: userId }
    if (existingTaskId !== undefined)
      return reviseTask(send, existingTaskId, expectedRevision, wanted)
    // Read now: the next sync may bring the very task that is looked for.
    const { tasks } = await files.store.snapshot()
    const earlierIds = new Set([...createdIds, ...tasks.map(({ id }) => id)])
    const { task } = await publishOnce(
      () => send('createTask', { body }),
      () => findCreatedTask(send, wanted, earlierIds),
    )
    createdIds.add(task.id)
    return task
  }

  return {
    publish: (request) =>
      call(context, async (send, runtime) => {
        const { teamId } = runtime
        // The task of another team's link is not ours to revise.
        const isForeign = request.link !== null && request.link.teamId !== teamId
        const wanted = isForeign ? { ...request.task, existingTaskId: undefined } : request.task
        assertMaySend(runtime, wanted.existingTaskId ? 'createTaskRevision' : 'createTask')
        const { versions, link } = await uploadProject(send, teamId, request, wanted.name)
        const task = await publishTask(send, runtime, versions, wanted)
        return { task, link: { ...link, taskId: task.id } }
      }),

    publishTaskFromVersions: ({ templateVersionId, datasetVersionId, task: wanted }) =>
      call(context, async (send, runtime): Promise<PublishedTask> => {
        const versions = { templateVersionId, datasetVersionId }
        const task = await publishTask(send, runtime, versions, wanted)
        const link = { templateLinks: {}, datasetId: null, taskId: task.id }
        return { task, link: { kind: 'publisher', teamId: runtime.teamId, ...link } }
      }),
  }
}

async function findCreatedTask(
  send: Send,
  wanted: OwnTask,
  earlierIds: ReadonlySet<string>,
): Promise<{ task: TaskDetail } | null> {
  const query = { status: 'active', q: wanted.name }
  const tasks = await allPages((cursor) => send('listTasks', { query: { ...query, cursor } }))
  for (const { id, name } of tasks) {
    if (name !== wanted.name || earlierIds.has(id)) continue
    const found = await send('getTask', { params: { id } })
    const { task } = found
    const isWanted =
      hasTaskRevision(task, 1, wanted) && isAddressedTo(task.assignments, wanted.assignments)
    if (isWanted) return found
  }
  return null
}

async function reviseTask(
  send: Send,
  id: string,
  knownRevision: number | undefined,
  { name: _name, createdBy, assignments, ...content }: OwnTask,
): Promise<TaskDetail> {
  const params = { id }
  const findIf = (isWanted: (task: TaskDetail) => boolean) => async () => {
    const found = await send('getTask', { params })
    return isWanted(found.task) ? found : null
  }
  const isAddressed = (task: TaskDetail) => isAddressedTo(task.assignments, assignments)
  const expectedRevision = knownRevision ?? (await send('getTask', { params })).task.revision

  const { task } = await publishOnce(
    () => send('createTaskRevision', { params, body: { ...content, expectedRevision } }),
    findIf((found) => hasTaskRevision(found, expectedRevision + 1, { ...content, createdBy })),
  )
  if (isAddressed(task)) return task
  const readdressed = await publishOnce(
    () => send('replaceTaskAssignments', { params, body: { assignments } }),
    findIf(isAddressed),
  )
  return readdressed.task
}
