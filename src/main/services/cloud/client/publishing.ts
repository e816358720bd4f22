import { isDeepStrictEqual } from 'node:util'
import type { CloudTaskApi } from '@bridge/cloud/cloudApi'
import type { PublishedTask, TaskPublishRequest } from '@bridge/cloud/publishRecords'
import type {
  CreateTaskRequest,
  TaskAssignmentInput,
  TaskDetail,
  TaskSummary,
} from '@contract/index'
import type { AccountRuntime } from '../accounts/accountRuntime'
import type { ClientContext } from './cloudClientDeps'
import { call, type Send } from './operations'
import { publishOnce } from './publishOnce'
import { uploadProject, type ResolvedContent } from './uploadProject'

export function createPublishing(
  context: ClientContext,
): Pick<CloudTaskApi, 'publish' | 'publishTaskFromVersions'> {
  return {
    publish: (request) =>
      call(context, async (send, runtime) => {
        const { teamId } = runtime
        const { versions, link } = await uploadProject(send, teamId, request)
        // The task of another team's link is not ours to revise.
        const isForeign = request.link !== null && request.link.teamId !== teamId
        const wanted = isForeign ? { ...request.task, existingTaskId: undefined } : request.task
        const task = await publishTaskWithVersions(send, runtime, versions, wanted)
        return { task, link: { ...link, taskId: task.id } }
      }),

    publishTaskFromVersions: ({ templateVersionId, datasetVersionId, task: wanted }) =>
      call(context, async (send, runtime): Promise<PublishedTask> => {
        const versions = { templateVersionId, datasetVersionId }
        const task = await publishTaskWithVersions(send, runtime, versions, wanted)
        const link = { templateLinks: {}, datasetId: null, taskId: task.id }
        return { task, link: { kind: 'publisher', teamId: runtime.teamId, ...link } }
      }),
  }
}

async function publishTaskWithVersions(
  send: Send,
  { files }: AccountRuntime,
  versions: ResolvedContent['versions'],
  request: TaskPublishRequest,
): Promise<TaskDetail> {
  const { name, qtyMode, printConfig, plannedPieces, note, assignments, existingTaskId } = request
  const content = { qtyMode, printConfig, plannedPieces, note, ...versions }
  if (existingTaskId === undefined) {
    const body = { name, ...content, assignments }
    // Read now: the next sync may bring the very task that is looked for.
    const { tasks } = await files.store.snapshot()
    const created = await publishOnce(
      () => send('createTask', { body }),
      () => findNewTask(send, body, tasks),
    )
    return created.task
  }

  const params = { id: existingTaskId }
  const expectedRevision =
    request.expectedRevision ?? (await send('getTask', { params })).task.revision
  const { task } = await send('createTaskRevision', {
    params,
    body: { ...content, expectedRevision },
  })
  if (sameAssignments(task, assignments)) return task
  return (await send('replaceTaskAssignments', { params, body: { assignments } })).task
}

async function findNewTask(
  send: Send,
  { name, templateVersionId, datasetVersionId }: CreateTaskRequest,
  earlierTasks: readonly TaskSummary[],
): Promise<{ task: TaskDetail } | null> {
  const earlierIds = new Set(earlierTasks.map(({ id }) => id))
  const { items } = await send('listTasks', { query: { status: 'active', q: name } })
  for (const { id } of items.filter((task) => task.name === name && !earlierIds.has(task.id))) {
    const found = await send('getTask', { params: { id } })
    const { task } = found
    const isOfVersions =
      task.templateVersionId === templateVersionId && task.datasetVersionId === datasetVersionId
    if (isOfVersions) return found
  }
  return null
}

function sameAssignments({ assignments }: TaskDetail, requested: TaskAssignmentInput[]): boolean {
  const points = new Set(assignments.map(({ printPointId }) => printPointId))
  const present = [...points].map((printPointId) => ({
    printPointId,
    userIds: assignments.flatMap(
      (each) => (each.printPointId === printPointId && each.userId) || [],
    ),
  }))
  return isDeepStrictEqual(assignmentKeys(present), assignmentKeys(requested))
}

function assignmentKeys(assignments: TaskAssignmentInput[]): string[] {
  return assignments
    .map(({ printPointId, userIds = [] }) => `${printPointId}:${userIds.toSorted().join(',')}`)
    .toSorted()
}
