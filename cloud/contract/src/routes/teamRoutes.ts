/*
 * Declares the calls that manage users, their devices and the print points, as data for
 * `routes.ts`. Nearly all are for admins. The exceptions are the caller's own device list, open to
 * any role, and the list of print points, which designers may read as well. The caller's own list
 * and the list of a named user answer with the same schema.
 */
import {
  emptyRequestSchema,
  idParamsSchema,
  noContentSchema,
  userIdParamsSchema,
} from '../common/primitives'
import { deviceListSchema, userDeviceParamsSchema } from '../team/devices'
import {
  createPrintPointRequestSchema,
  listPrintPointsResponseSchema,
  printPointResponseSchema,
  updatePrintPointRequestSchema,
} from '../team/printPoints'
import {
  createUserRequestSchema,
  createUserResponseSchema,
  listUsersQuerySchema,
  listUsersResponseSchema,
  resetPasswordResponseSchema,
  updateUserRequestSchema,
  userResponseSchema,
} from '../team/users'
import { admin, office, type RouteDeclarations } from './route'

/**
 * The bodies of `resetUserPassword`, `disableUser` and `enableUser` are optional: no body and `{}`
 * both pass, and a body with a key such as `{ any: 1 }` does not. The device paths say `:userId`
 * where the other user paths say `:id`, so they need their own params schemas; a wrong one fails
 * the route test. Both `PATCH` bodies must change something: `{ printPointId: null }` is a change
 * to a user, but `{ printPointId: undefined }` is none, and a print point refuses a body with
 * unknown keys alone.
 */
export const TEAM_ROUTES = {
  listUsers: {
    method: 'GET',
    path: '/v1/users',
    roles: admin,
    request: { query: listUsersQuerySchema },
    response: listUsersResponseSchema,
  },
  createUser: {
    method: 'POST',
    path: '/v1/users',
    roles: admin,
    request: { body: createUserRequestSchema },
    response: createUserResponseSchema,
  },
  updateUser: {
    method: 'PATCH',
    path: '/v1/users/:id',
    roles: admin,
    request: { params: idParamsSchema, body: updateUserRequestSchema },
    response: userResponseSchema,
  },
  resetUserPassword: {
    method: 'POST',
    path: '/v1/users/:id/reset-password',
    roles: admin,
    request: { params: idParamsSchema, body: emptyRequestSchema.optional() },
    response: resetPasswordResponseSchema,
  },
  disableUser: {
    method: 'POST',
    path: '/v1/users/:id/disable',
    roles: admin,
    request: { params: idParamsSchema, body: emptyRequestSchema.optional() },
    response: userResponseSchema,
  },
  enableUser: {
    method: 'POST',
    path: '/v1/users/:id/enable',
    roles: admin,
    request: { params: idParamsSchema, body: emptyRequestSchema.optional() },
    response: userResponseSchema,
  },
  listMyDevices: {
    method: 'GET',
    path: '/v1/me/devices',
    roles: 'any',
    request: {},
    response: deviceListSchema,
  },
  listUserDevices: {
    method: 'GET',
    path: '/v1/users/:userId/devices',
    roles: admin,
    request: { params: userIdParamsSchema },
    response: deviceListSchema,
  },
  unbindDevice: {
    method: 'DELETE',
    path: '/v1/users/:userId/devices/:deviceId',
    roles: admin,
    request: { params: userDeviceParamsSchema },
    response: noContentSchema,
  },
  listPrintPoints: {
    method: 'GET',
    path: '/v1/print-points',
    roles: office,
    // Programs send `includePrinters` all the same (`listPrintPointsQuerySchema`), and need the answer.
    request: {},
    response: listPrintPointsResponseSchema,
  },
  createPrintPoint: {
    method: 'POST',
    path: '/v1/print-points',
    roles: admin,
    request: { body: createPrintPointRequestSchema },
    response: printPointResponseSchema,
  },
  updatePrintPoint: {
    method: 'PATCH',
    path: '/v1/print-points/:id',
    roles: admin,
    request: { params: idParamsSchema, body: updatePrintPointRequestSchema },
    response: printPointResponseSchema,
  },
  deletePrintPoint: {
    method: 'DELETE',
    path: '/v1/print-points/:id',
    roles: admin,
    request: { params: idParamsSchema },
    response: noContentSchema,
  },
} as const satisfies RouteDeclarations
