/*
 * Publishes, revises and revokes tasks in the demonstration's shared task list, and reports their
 * progress and print records. Every call passes the office gate first. Publishing and revoking
 * alter the task and then emit a task event with its revision, so a listener that reads the list
 * on that event finds the new state.
 */
import { randomUUID } from 'node:crypto'
import type { CloudTaskApi } from '@bridge/cloud/cloudApi'
import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type { PublishedTask, PublisherLink, TaskPublishRequest } from '@bridge/cloud/publishRecords'
import type { TaskDetail, TaskProgress } from '@contract/index'
import { now } from '@/core/identifiers'
import { MOCK_IDS, MOCK_NAMES, UPDATED_AT } from '../fixtures/fixedValues'
import type { MockWorld } from '../mockWorld'
import { change, gatesOf, withItem } from './mockOffice'

type PublishingOperations = Omit<CloudTaskApi, 'listTasks' | 'openTask' | 'enqueuePrintRecord'>

export function createPublishingOperations(world: MockWorld): PublishingOperations {
  const { tasks } = world.fixtures
  const { asOffice } = gatesOf(world)

  return {
    publish: ({ task, link }) => asOffice(() => publish(world, task, link)),
    publishTaskFromVersions: ({ task }) => asOffice(() => publish(world, task, null)),
    revokeTask: (taskId) =>
      asOffice(() =>
        withItem(tasks, taskId, (task) => {
          // The task stays in the list with its revision unchanged; its status and revocation time
          // mark it as withdrawn. The event follows the change so that it does not announce a
          // state not yet stored.
          change(task, { status: 'revoked', displayStatus: 'revoked', revokedAt: now() })
          world.events.task.emit({ kind: 'revoked', taskId, revision: task.revision })
          return ok()
        }),
      ),
    getProgress: (taskId) =>
      asOffice(() => withItem(tasks, taskId, (task) => ok(progressOf(task)))),
    // A task id without records gives an empty list, not a failure. The null cursor says that no
    // further page follows.
    listPrintRecords: (taskId) =>
      asOffice(() =>
        ok({
          items: world.printRecords.filter((record) => record.taskId === taskId),
          nextCursor: null,
        }),
      ),
  }
}

/** The content that is sent is not kept: every task prints the demonstration's own package. */
function publish(
  world: MockWorld,
  request: TaskPublishRequest,
  link: PublisherLink | null,
): CloudResult<PublishedTask> {
  // This check stands before any change, so a publish attempted offline leaves the list as it was
  // and emits nothing.
  if (world.offline) return fail('NETWORK_OFFLINE')
  const { tasks } = world.fixtures
  const existing = tasks.find(({ id }) => id === request.existingTaskId)
  // An existing task is revised in place. Otherwise the first task serves as a pattern, cloned so
  // that the fields written below do not overwrite it; with an empty list there is no pattern and
  // publishing fails.
  const task = existing ?? structuredClone(tasks[0])
  if (!task) return fail('INTERNAL_ERROR')

  const { name, qtyMode, printConfig, plannedPieces } = request
  const taskId = existing?.id ?? randomUUID()
  // A task at revision 2 keeps its id and moves to 3 as 'revised'. A new one gets a fresh id and
  // starts at 1 as 'created'.
  const revision = existing ? existing.revision + 1 : 1
  change(task, {
    id: taskId,
    name,
    revision,
    status: 'active',
    displayStatus: 'not_started',
    qtyMode,
    printConfig,
    plannedPieces,
    updatedAt: now(),
    revokedAt: null,
  })
  // A revised task is already in the list, and pushing it again would show it twice.
  if (!existing) tasks.push(task)
  world.events.task.emit({ kind: existing ? 'revised' : 'created', taskId, revision })
  return ok({
    task,
    link: {
      kind: 'publisher',
      teamId: MOCK_IDS.team,
      templateLinks: link?.templateLinks ?? {},
      datasetId: MOCK_IDS.dataset,
      taskId,
    },
  })
}

/**
 * The whole printed count is credited to one print point, one user and the current revision. With
 * 40 of 100 pieces printed at revision 2, each breakdown holds a single entry of 40; with none
 * printed, the last print time is null.
 */
function progressOf({ plannedPieces, printedPieces: pieces, revision }: TaskDetail): TaskProgress {
  return {
    plannedPieces,
    printedPieces: pieces,
    reprintedPieces: 0,
    byPrintPoint: [{ printPointId: MOCK_IDS.factoryA, name: MOCK_NAMES.factoryA, pieces }],
    byUser: [{ userId: MOCK_IDS.printer, displayName: MOCK_NAMES.printer, pieces }],
    byRevision: [{ revision, pieces }],
    lastPrintedAt: pieces > 0 ? UPDATED_AT : null,
  }
}
