import type { CloudTaskApi } from '@bridge/cloud/cloudApi'
import type { CloudTaskEvent } from '@bridge/cloud/cloudState'
import type { PublishedTask, TaskPublishRequest } from '@bridge/cloud/publishRecords'
import {
  taskSummarySchema,
  type CreateTaskRequest,
  type TaskAssignment,
  type TaskAssignmentInput,
  type TaskDetail,
} from '@contract/index'
import type { AccountRuntime } from '../accounts/accountRuntime'
import type { Listeners } from '../listeners'
import { merged } from '../sync/mergeChanges'
import type { ClientContext } from './cloudClientDeps'
import { createTaskOnce, readTask, revokeRepeated } from './createTaskOnce'
import { assertMaySend, call, type Send } from './operations'
import { Publications, type Publication } from './publication'
import { publishOnce } from './publishOnce'
import { uploadProject, type ResolvedContent } from './uploadProject'

export function createPublishing(
  context: ClientContext,
  onTaskEvent: Listeners<CloudTaskEvent>['subscribe'],
): Pick<CloudTaskApi, 'publish' | 'publishTaskFromVersions'> {
  const publications = new Publications()
  /** By the id of its task. The last sync need not have brought those of this run. */
  const created = new Map<string, Publication>()

  // A request that was held up on its way makes its second task long after the answer.
  onTaskEvent(({ kind, taskId }) => {
    if (kind !== 'created' || created.size === 0 || created.has(taskId)) return
    void call(context, async (send) => {
      const { revisions } = await readTask(send, taskId)
      const isRepeated = [...created.values()].some((each) => each.isIn(...revisions))
      // It may have become the first one meanwhile.
      if (isRepeated && !created.has(taskId)) await revokeRepeated(send, taskId)
    })
  })

  async function publishTask(
    send: Send,
    runtime: AccountRuntime,
    publication: Publication,
    versions: ResolvedContent['versions'],
    { existingTaskId, expectedRevision, ...request }: TaskPublishRequest,
  ): Promise<TaskDetail> {
    const body = publication.marked({ ...request, ...versions })
    const task =
      existingTaskId === undefined
        ? await createTask(send, runtime, publication, body)
        : await reviseTask(send, runtime, publication, existingTaskId, expectedRevision, body)
    await listPublished(context, runtime, task)
    return task
  }

  async function createTask(
    send: Send,
    runtime: AccountRuntime,
    publication: Publication,
    body: CreateTaskRequest,
  ): Promise<TaskDetail> {
    // Read now: the next sync may bring the very task that is looked for.
    const { tasks } = await runtime.files.store.snapshot()
    const earlierIds = new Set([...created.keys(), ...tasks.map(({ id }) => id)])
    const task = await createTaskOnce(send, publication, body, earlierIds)
    created.set(task.id, publication)
    return task
  }

  return {
    publish: (request) =>
      call(context, async (send, runtime) => {
        const { teamId, userId } = runtime
        // The task of another team's link is not ours to revise.
        const isForeign = request.link !== null && request.link.teamId !== teamId
        const wanted = isForeign ? { ...request.task, existingTaskId: undefined } : request.task
        assertMaySend(runtime, wanted.existingTaskId ? 'createTaskRevision' : 'createTask')
        return publications.run([userId, request], async (publication) => {
          const { versions, link } = await uploadProject(send, teamId, request, wanted.name)
          const task = await publishTask(send, runtime, publication, versions, wanted)
          return { task, link: { ...link, taskId: task.id } }
        })
      }),

    publishTaskFromVersions: (request) =>
      call(context, async (send, runtime): Promise<PublishedTask> => {
        const { teamId, userId } = runtime
        const { task: wanted, ...versions } = request
        const task = await publications.run([userId, request], (publication) =>
          publishTask(send, runtime, publication, versions, wanted),
        )
        const link = { templateLinks: {}, datasetId: null, taskId: task.id }
        return { task, link: { kind: 'publisher', teamId, ...link } }
      }),
  }
}

/** The next sync is far off: whoever misses his order in the list publishes it again. */
async function listPublished(
  { log }: ClientContext,
  { session, files }: AccountRuntime,
  task: TaskDetail,
): Promise<void> {
  // What the feed does not show this account, it would never take away again.
  if (session.permissions?.codes.includes('tasks.view') === false) return
  const summary = taskSummarySchema.parse(task)
  await files.store
    .update((file) => {
      // A sync may have been faster, and know more by now.
      const isOvertaken = file.tasks.some(
        ({ id, updatedAt }) => id === task.id && updatedAt >= task.updatedAt,
      )
      if (!isOvertaken) file.tasks = merged([...file.tasks, summary])
    })
    .catch((error: unknown) => log.warn('更新任务列表失败，等下一轮同步', error))
}

async function reviseTask(
  send: Send,
  runtime: AccountRuntime,
  publication: Publication,
  id: string,
  knownRevision: number | undefined,
  { name: _name, assignments, ...content }: CreateTaskRequest,
): Promise<TaskDetail> {
  const params = { id }
  const isAddressed = (task: TaskDetail) => isAddressedTo(task.assignments, assignments)
  const present = await readTask(send, id)
  // Refused after the revision, it would be out with the recipients of the one before.
  if (!isAddressed(present)) assertMaySend(runtime, 'replaceTaskAssignments')
  const findIf = (isWanted: (task: TaskDetail) => boolean) => async () => {
    const task = await readTask(send, id)
    return isWanted(task) ? task : null
  }
  const body = { ...content, expectedRevision: knownRevision ?? present.revision }
  const revise = async () => (await send('createTaskRevision', { params, body })).task
  const isRevised = ({ revisions }: TaskDetail) => publication.isIn(...revisions)
  const readdress = async () =>
    (await send('replaceTaskAssignments', { params, body: { assignments } })).task

  // An earlier try may have got this far.
  const isOut = publication.isIn(present)
  const task = isOut ? present : await publishOnce(revise, findIf(isRevised))
  return isAddressed(task) ? task : publishOnce(readdress, findIf(isAddressed))
}

function isAddressedTo(
  addressees: readonly TaskAssignment[],
  requested: readonly TaskAssignmentInput[],
): boolean {
  const wanted = requested.flatMap(({ printPointId, userIds }) =>
    // Null stands for the whole print point.
    (userIds?.length ? userIds : [null]).map((userId) => ({ printPointId, userId })),
  )
  return (
    wanted.length === addressees.length &&
    wanted.every(({ printPointId, userId }) =>
      addressees.some((each) => each.printPointId === printPointId && each.userId === userId),
    )
  )
}
