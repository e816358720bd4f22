/*
 * Declares the calls that read and set the permissions of users, one at a time or in a batch, and
 * those that manage the presets. Like the other groups it is only data for `routes.ts`, which adds
 * the id and the permission rule by key. Setting and previewing come in pairs that take the same
 * body, so a client can send one and the same request first to the preview and then to the real
 * call. The role gate is `any` throughout, which leaves finer distinctions to the rule.
 */
import { idParamsSchema, noContentSchema } from '../common/primitives'
import { listPermissionDefinitionsResponseSchema } from '../permissions/codes'
import {
  batchUserPermissionsRequestSchema,
  batchUserPermissionsResponseSchema,
  setUserPermissionsRequestSchema,
  setUserPermissionsResponseSchema,
  userPermissionDetailResponseSchema,
} from '../permissions/memberPermissions'
import {
  copyPermissionPresetRequestSchema,
  createPermissionPresetRequestSchema,
  listPermissionPresetsQuerySchema,
  listPermissionPresetsResponseSchema,
  permissionPresetDetailResponseSchema,
  permissionPresetParamsSchema,
  permissionPresetPreviewResponseSchema,
  permissionPresetResponseSchema,
  permissionPresetUpdateResponseSchema,
  updatePermissionPresetRequestSchema,
} from '../permissions/presets'
import type { RouteDeclarations } from './route'

/**
 * For a user, preview and `PUT` share both the body and the response schema; for a preset they
 * share only the body and answer in different shapes. A change to
 * `updatePermissionPresetRequestSchema` therefore moves both preset calls: `{ expectedVersion: 1,
 * description: '' }` is valid for either, and `{ expectedVersion: 1, name: undefined }` for
 * neither, since it changes nothing. The batch has a first segment of its own, `user-permissions`,
 * so that `batch` can't be taken for a user's `:id`.
 */
export const PERMISSION_ROUTES = {
  listPermissionDefinitions: {
    method: 'GET',
    path: '/v1/permissions/definitions',
    roles: 'any',
    request: {},
    response: listPermissionDefinitionsResponseSchema,
  },
  getUserPermissions: {
    method: 'GET',
    path: '/v1/users/:id/permissions',
    roles: 'any',
    request: { params: idParamsSchema },
    response: userPermissionDetailResponseSchema,
  },
  previewUserPermissions: {
    method: 'POST',
    path: '/v1/users/:id/permissions/preview',
    roles: 'any',
    request: { params: idParamsSchema, body: setUserPermissionsRequestSchema },
    response: setUserPermissionsResponseSchema,
  },
  setUserPermissions: {
    method: 'PUT',
    path: '/v1/users/:id/permissions',
    roles: 'any',
    request: { params: idParamsSchema, body: setUserPermissionsRequestSchema },
    response: setUserPermissionsResponseSchema,
  },
  batchUserPermissions: {
    method: 'POST',
    path: '/v1/user-permissions/batch',
    roles: 'any',
    request: { body: batchUserPermissionsRequestSchema },
    response: batchUserPermissionsResponseSchema,
  },
  listPermissionPresets: {
    method: 'GET',
    path: '/v1/permission-presets',
    roles: 'any',
    request: { query: listPermissionPresetsQuerySchema },
    response: listPermissionPresetsResponseSchema,
  },
  getPermissionPreset: {
    method: 'GET',
    path: '/v1/permission-presets/:id',
    roles: 'any',
    request: { params: permissionPresetParamsSchema },
    response: permissionPresetDetailResponseSchema,
  },
  createPermissionPreset: {
    method: 'POST',
    path: '/v1/permission-presets',
    roles: 'any',
    request: { body: createPermissionPresetRequestSchema },
    response: permissionPresetResponseSchema,
  },
  copyPermissionPreset: {
    method: 'POST',
    path: '/v1/permission-presets/:id/copy',
    roles: 'any',
    request: { params: permissionPresetParamsSchema, body: copyPermissionPresetRequestSchema },
    response: permissionPresetResponseSchema,
  },
  previewPermissionPreset: {
    method: 'POST',
    path: '/v1/permission-presets/:id/preview',
    roles: 'any',
    request: { params: permissionPresetParamsSchema, body: updatePermissionPresetRequestSchema },
    response: permissionPresetPreviewResponseSchema,
  },
  updatePermissionPreset: {
    method: 'PATCH',
    path: '/v1/permission-presets/:id',
    roles: 'any',
    request: { params: permissionPresetParamsSchema, body: updatePermissionPresetRequestSchema },
    response: permissionPresetUpdateResponseSchema,
  },
  deletePermissionPreset: {
    method: 'DELETE',
    path: '/v1/permission-presets/:id',
    roles: 'any',
    request: { params: permissionPresetParamsSchema },
    response: noContentSchema,
  },
} as const satisfies RouteDeclarations
