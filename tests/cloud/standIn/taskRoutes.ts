/*
 * Serves the task calls out of the team held in memory: lists, creation, revisions, assignments,
 * revoking and the package that a printer opens. Calls that alter a stored task resolve it through
 * activeTask and write through changed, which edits the object in place and recounts its pieces.
 * Checks and lookups run before that write, so a refused call leaves the task as it was. Reading
 * goes through tasksSeenBy, which decides by right or by assignment what a member gets.
 */
import { randomUUID } from 'node:crypto'
import { now } from '@/core/identifiers'
import {
  PROTOCOL_VERSION,
  type CreateTaskRequest,
  type QtyMode,
  type TaskDetail,
  type TaskRevision,
  type UserSummary,
} from '@contract/index'
import { datasetRefOf, packageFilesOf, templateRefOf } from './libraryRoutes'
import { find, pageOf, refuse, type RouteHandlers } from './routeHandlers'
import type { SignedFiles } from './signedFiles'
import { countPieces, entriesOf, entryFor, holds, type Team } from './teams'

export function taskRoutes(files: SignedFiles): RouteHandlers {
  return {
    // An absent q passes every name, because includes('') is true; an absent status is replaced by
    // the task's own and so passes as well.
    listTasks: ({ team, user, query }) =>
      pageOf(
        tasksSeenBy(team, user).filter(
          ({ name, status }) => name.includes(query.q ?? '') && status === (query.status ?? status),
        ),
        query,
      ),
    createTask: ({ team, user, body }) => ({ task: createTask(team, user, body) }),
    getTask: ({ team, user, params }) => ({ task: find(tasksSeenBy(team, user), params.id) }),
    createTaskRevision({ team, user, params, body: { expectedRevision, ...content } }) {
      const task = activeTask(team.tasks, params.id)
      // The caller names the revision it started from. If the task is at 3 and the call says 2,
      // another revision came in between, and the call must not go on top of it.
      if (expectedRevision !== task.revision) refuse('VERSION_CONFLICT')
      // New content is checked against the assignments in place; replaceTaskAssignments does the
      // reverse. Dropping either check would let blank quantities reach a print point that may not
      // edit them.
      assertQuantitiesCanBeTyped(team, content, task.assignments)
      return { task: changed(team, task, revised(team, user, content, task.revisions)) }
    },
    replaceTaskAssignments({ team, params, body }) {
      const task = activeTask(team.tasks, params.id)
      assertQuantitiesCanBeTyped(team, task, body.assignments)
      return {
        task: changed(team, task, {
          assignments: body.assignments.flatMap((input) => entriesOf(team, input)),
        }),
      }
    },
    revokeTask: ({ team, params }) => ({ task: revokeTask(team, params.id) }),
    getTaskPackage(call) {
      const { team, user, params, query } = call
      const task = activeTask(tasksSeenBy(team, user), params.id)
      // revised numbers revisions from 1 without gaps, so revision 3 is at index 2. Zero, or a
      // number past the newest, reads undefined and is refused.
      const wanted = task.revisions[(query.revision ?? task.revision) - 1] ?? refuse('NOT_FOUND')
      const { revision, qtyMode, printConfig, plannedPieces } = wanted
      const { template, dataset } = packageFilesOf(files, call)
      return {
        protocolVersion: PROTOCOL_VERSION,
        taskId: task.id,
        teamId: team.info.id,
        name: task.name,
        revision,
        qtyMode,
        printConfig,
        plannedPieces,
        template: template(wanted),
        dataset: dataset(wanted),
        assets: [],
        issuedAt: now(),
      }
    },
  }
}

export function tasksSeenBy(team: Team, user: UserSummary): TaskDetail[] {
  // With the right, the team's own array is returned, otherwise a new one; the task objects are
  // shared in both cases.
  return holds(team, user, 'tasks.view')
    ? team.tasks
    : team.tasks.filter(({ assignments }) => entryFor(assignments, user))
}

export function createTask(
  team: Team,
  user: UserSummary,
  { name, assignments, ...content }: CreateTaskRequest,
): TaskDetail {
  assertQuantitiesCanBeTyped(team, content, assignments)
  // The counts can start as literals, since no print record can name an id that was made just now.
  const task: TaskDetail = {
    id: randomUUID(),
    name,
    status: 'active',
    displayStatus: 'not_started',
    printedPieces: 0,
    publishedAt: now(),
    updatedAt: now(),
    revokedAt: null,
    assignments: assignments.flatMap((input) => entriesOf(team, input)),
    ...revised(team, user, content, []),
  }
  team.tasks.push(task)
  return task
}

export function revokeTask(team: Team, taskId: string): TaskDetail {
  return changed(team, activeTask(team.tasks, taskId), { status: 'revoked', revokedAt: now() })
}

/**
 * Puts the new content at the top of the task and appends it to a copy of the history: two earlier
 * revisions make this number 3. The note goes into the history entry alone.
 */
function revised(
  team: Team,
  user: UserSummary,
  { note, ...content }: Omit<CreateTaskRequest, 'name' | 'assignments'>,
  earlier: TaskRevision[],
) {
  const revision = earlier.length + 1
  return {
    ...content,
    ...templateRefOf(team, content.templateVersionId),
    ...datasetRefOf(team, content.datasetVersionId),
    revision,
    revisions: [
      ...earlier,
      { ...content, revision, note: note ?? null, createdBy: user.id, createdAt: now() },
    ],
  }
}

/**
 * The recount is needed because a change can move the status without a new print: 10 pieces of 10
 * are completed, but 10 of a revised 20 are in progress.
 */
function changed(team: Team, task: TaskDetail, change: Partial<TaskDetail>): TaskDetail {
  countPieces(team, Object.assign(task, change, { updatedAt: now() }))
  return task
}

/**
 * Revoking goes through here too, so a second revoke is refused.
 */
function activeTask(tasks: TaskDetail[], id: string): TaskDetail {
  const task = find(tasks, id)
  return task.status === 'active' ? task : refuse('TASK_REVOKED')
}

/**
 * One print point that forbids editing is enough to refuse blank quantities. Without assignments
 * nothing is locked, and blank passes.
 */
function assertQuantitiesCanBeTyped(
  team: Team,
  { qtyMode }: { qtyMode: QtyMode },
  assignments: { printPointId: string }[],
) {
  const isLocked = assignments.some(
    ({ printPointId }) => !find(team.printPoints, printPointId).allowQtyEdit,
  )
  if (qtyMode === 'blank' && isLocked) refuse('QTY_EDIT_REQUIRED')
}
