import { isDeepStrictEqual } from 'node:util'
import type { CloudTaskApi } from '@bridge/cloud/cloudApi'
import type { PublishedTask, TaskPublishRequest } from '@bridge/cloud/publishRecords'
import type { TaskAssignmentInput, TaskDetail } from '@contract/index'
import type { ClientContext } from './cloudClientDeps'
import { call, type Send } from './operations'
import { uploadProject, type ResolvedContent } from './uploadProject'

export function createPublishing(
  context: ClientContext,
): Pick<CloudTaskApi, 'publish' | 'publishTaskFromVersions'> {
  return {
    publish: (request) =>
      call(context, async (send, { teamId }) => {
        const { versions, link } = await uploadProject(send, teamId, request)
        // The task of another team's link is not ours to revise.
        const isForeign = request.link !== null && request.link.teamId !== teamId
        const wanted = isForeign ? { ...request.task, existingTaskId: undefined } : request.task
        const task = await publishTaskWithVersions(send, versions, wanted)
        return { task, link: { ...link, taskId: task.id } }
      }),

    publishTaskFromVersions: ({ templateVersionId, datasetVersionId, task: wanted }) =>
      call(context, async (send, { teamId }): Promise<PublishedTask> => {
        const task = await publishTaskWithVersions(
          send,
          { templateVersionId, datasetVersionId },
          wanted,
        )
        return {
          task,
          link: { kind: 'publisher', teamId, templateLinks: {}, datasetId: null, taskId: task.id },
        }
      }),
  }
}

async function publishTaskWithVersions(
  send: Send,
  versions: ResolvedContent['versions'],
  request: TaskPublishRequest,
): Promise<TaskDetail> {
  const { name, qtyMode, printConfig, plannedPieces, note, assignments, existingTaskId } = request
  const content = { qtyMode, printConfig, plannedPieces, note, ...versions }
  if (existingTaskId === undefined)
    return (await send('createTask', { body: { name, ...content, assignments } })).task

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
