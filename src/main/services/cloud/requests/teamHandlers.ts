/*
 * Leads the channels for team management and for permissions to their two backend interfaces. Ids,
 * statuses, cursors and names pass small checks, and request bodies pass the schema of their
 * channel; the backend gets what the checks return, not the page's raw values. Channels without
 * arguments go straight through. The handlers share no state and return the backend's own answer.
 */
import type { CloudPermissionsApi, CloudTeamApi } from '@bridge/cloud/cloudApi'
import {
  batchUserPermissionsRequestSchema,
  createPermissionPresetRequestSchema,
  createPrintPointRequestSchema,
  createUserRequestSchema,
  setUserPermissionsRequestSchema,
  updatePermissionPresetRequestSchema,
  updatePrintPointRequestSchema,
  updateUserRequestSchema,
} from '@contract/index'
import type { HandlersOf } from './handlerTypes'
import { optionalText, parsed, shortText, status, uuid } from './plainArguments'

/**
 * Gives both channels that take an account status the same message for a wrong one.
 */
const userStatus = (value: unknown) => status(value, '账号状态无效')

/**
 * In the two lists with an optional filter, undefined skips the check and asks for the unfiltered
 * list. Null is not undefined: it goes to the check like any other value.
 */
export function createTeamHandlers(team: CloudTeamApi): HandlersOf<'team'> {
  return {
    'cloud:team:listUsers': (wanted) =>
      team.listUsers(wanted === undefined ? undefined : userStatus(wanted)),
    'cloud:team:createUser': (request) => team.createUser(parsed(createUserRequestSchema, request)),
    'cloud:team:updateUser': (id, request) =>
      team.updateUser(uuid(id), parsed(updateUserRequestSchema, request)),
    'cloud:team:resetPassword': (id) => team.resetPassword(uuid(id)),
    'cloud:team:setUserStatus'(id, wanted) {
      // Checked ahead of the id, so when both are wrong the page hears about the status.
      const next = userStatus(wanted)
      return team.setUserStatus(uuid(id), next)
    },
    'cloud:team:listDevices': (id) => team.listDevices(id === undefined ? undefined : uuid(id)),
    'cloud:team:unbindDevice': (userId, deviceId) =>
      team.unbindDevice(uuid(userId), uuid(deviceId)),
    'cloud:team:listPrintPoints': () => team.listPrintPoints(),
    'cloud:team:createPrintPoint': (request) =>
      team.createPrintPoint(parsed(createPrintPointRequestSchema, request)),
    'cloud:team:updatePrintPoint': (id, request) =>
      team.updatePrintPoint(uuid(id), parsed(updatePrintPointRequestSchema, request)),
    'cloud:team:deletePrintPoint': (id) => team.deletePrintPoint(uuid(id)),
    'cloud:team:listAudit': (cursor) => team.listAudit(optionalText(cursor, 'cursor')),
  }
}

/**
 * A preview and the change that it announces parse their request with the same schema, for presets
 * as for a user's permissions. Keep the pairs alike: otherwise a preview could accept a request
 * that the change then refuses, or the other way round.
 */
export function createPermissionHandlers(
  permissions: CloudPermissionsApi,
): HandlersOf<'permissions'> {
  return {
    'cloud:permissions:listDefinitions': () => permissions.listDefinitions(),
    'cloud:permissions:listPresets': () => permissions.listPresets(),
    'cloud:permissions:getPreset': (id) => permissions.getPreset(uuid(id)),
    'cloud:permissions:createPreset': (request) =>
      permissions.createPreset(parsed(createPermissionPresetRequestSchema, request)),
    'cloud:permissions:copyPreset'(id, name) {
      // The name is judged before the id, so its message, which names the field for the user,
      // comes first when both are wrong.
      const copyName = shortText(name, 'name', 30, '预设名称')
      return permissions.copyPreset(uuid(id), copyName)
    },
    'cloud:permissions:previewPresetUpdate': (id, request) =>
      permissions.previewPresetUpdate(
        uuid(id),
        parsed(updatePermissionPresetRequestSchema, request),
      ),
    'cloud:permissions:updatePreset': (id, request) =>
      permissions.updatePreset(uuid(id), parsed(updatePermissionPresetRequestSchema, request)),
    'cloud:permissions:deletePreset': (id) => permissions.deletePreset(uuid(id)),
    'cloud:permissions:getUserPermissions': (id) => permissions.getUserPermissions(uuid(id)),
    'cloud:permissions:previewUserPermissions': (id, request) =>
      permissions.previewUserPermissions(
        uuid(id),
        parsed(setUserPermissionsRequestSchema, request),
      ),
    'cloud:permissions:setUserPermissions': (id, request) =>
      permissions.setUserPermissions(uuid(id), parsed(setUserPermissionsRequestSchema, request)),
    'cloud:permissions:batchUserPermissions': (request) =>
      permissions.batchUserPermissions(parsed(batchUserPermissionsRequestSchema, request)),
  }
}
