/*
 * Declares the calls that publish, revise, assign, revoke and follow tasks, as data for
 * `routes.ts`. Listing tasks, reading one and fetching its package are open to any role;
 * everything else is limited to `office`, that is admins and designers. Every call that creates or
 * changes a task answers with the same full task as `getTask`.
 */
import {
  listPrintRecordsQuerySchema,
  listPrintRecordsResponseSchema,
} from '../printing/printRecords'
import { taskPackageManifestSchema, taskPackageQuerySchema } from '../tasks/taskPackage'
import {
  createTaskRequestSchema,
  createTaskRevisionRequestSchema,
  listTasksQuerySchema,
  listTasksResponseSchema,
  replaceAssignmentsRequestSchema,
  revokeTaskRequestSchema,
  taskIdParamsSchema,
  taskProgressSchema,
  taskResponseSchema,
} from '../tasks/tasks'
import { office, type RouteDeclarations } from './route'

/**
 * The role gate comes on top of the permission rule, so widening `roles` alone may still leave a
 * caller shut out. A revision goes in through a body with `expectedRevision`, while the package
 * takes its revision from the query: `?revision=2` asks for the second, and no query asks for the
 * current one.
 */
export const TASK_ROUTES = {
  listTasks: {
    method: 'GET',
    path: '/v1/tasks',
    roles: 'any',
    request: { query: listTasksQuerySchema },
    response: listTasksResponseSchema,
  },
  createTask: {
    method: 'POST',
    path: '/v1/tasks',
    roles: office,
    request: { body: createTaskRequestSchema },
    response: taskResponseSchema,
  },
  getTask: {
    method: 'GET',
    path: '/v1/tasks/:id',
    roles: 'any',
    request: { params: taskIdParamsSchema },
    response: taskResponseSchema,
  },
  createTaskRevision: {
    method: 'POST',
    path: '/v1/tasks/:id/revisions',
    roles: office,
    request: { params: taskIdParamsSchema, body: createTaskRevisionRequestSchema },
    response: taskResponseSchema,
  },
  replaceTaskAssignments: {
    method: 'PUT',
    path: '/v1/tasks/:id/assignments',
    roles: office,
    request: { params: taskIdParamsSchema, body: replaceAssignmentsRequestSchema },
    response: taskResponseSchema,
  },
  revokeTask: {
    method: 'POST',
    path: '/v1/tasks/:id/revoke',
    roles: office,
    request: { params: taskIdParamsSchema, body: revokeTaskRequestSchema },
    response: taskResponseSchema,
  },
  getTaskPackage: {
    method: 'GET',
    path: '/v1/tasks/:id/package',
    roles: 'any',
    request: { params: taskIdParamsSchema, query: taskPackageQuerySchema },
    response: taskPackageManifestSchema,
  },
  getTaskProgress: {
    method: 'GET',
    path: '/v1/tasks/:id/progress',
    roles: office,
    request: { params: taskIdParamsSchema },
    response: taskProgressSchema,
  },
  listTaskPrintRecords: {
    method: 'GET',
    path: '/v1/tasks/:id/print-records',
    roles: office,
    request: { params: taskIdParamsSchema, query: listPrintRecordsQuerySchema },
    response: listPrintRecordsResponseSchema,
  },
} as const satisfies RouteDeclarations
