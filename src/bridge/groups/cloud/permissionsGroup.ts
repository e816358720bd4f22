/*
 * Forwards requests about permission presets and about the permissions of users. Ids have to be
 * UUIDs and bodies serializable before the matching `cloud:permissions:` channel is asked; a check
 * that throws in an async method rejects its promise. What a body contains is left to the receiver
 * of the request.
 */
import { assertSerializable, assertString } from '@bridge/checks/arguments'
import { assertUuid } from '@bridge/checks/cloudArguments'
import type { CloudPermissionsApi } from '@bridge/cloud/cloudApi'
import type { RequestMain } from '@bridge/mainProcess'

export function createPermissionsGroup(request: RequestMain): CloudPermissionsApi {
  return {
    // The two list calls take no arguments, so there is nothing to check, and they return the
    // request's promise directly.
    listDefinitions: () => request('cloud:permissions:listDefinitions'),
    listPresets: () => request('cloud:permissions:listPresets'),
    async getPreset(presetId) {
      assertUuid(presetId, 'presetId')
      return request('cloud:permissions:getPreset', presetId)
    },
    async createPreset(body) {
      assertSerializable(body, 'request')
      return request('cloud:permissions:createPreset', body)
    },
    async copyPreset(presetId, name) {
      assertUuid(presetId, 'presetId')
      assertString(name, 'name')
      return request('cloud:permissions:copyPreset', presetId, name)
    },
    // Takes the same arguments as `updatePreset` and runs the same checks; the channel alone tells
    // a preview from an update.
    async previewPresetUpdate(presetId, body) {
      assertUuid(presetId, 'presetId')
      assertSerializable(body, 'request')
      return request('cloud:permissions:previewPresetUpdate', presetId, body)
    },
    async updatePreset(presetId, body) {
      assertUuid(presetId, 'presetId')
      assertSerializable(body, 'request')
      return request('cloud:permissions:updatePreset', presetId, body)
    },
    async deletePreset(presetId) {
      assertUuid(presetId, 'presetId')
      return request('cloud:permissions:deletePreset', presetId)
    },
    async getUserPermissions(userId) {
      assertUuid(userId, 'userId')
      return request('cloud:permissions:getUserPermissions', userId)
    },
    async previewUserPermissions(userId, body) {
      assertUuid(userId, 'userId')
      assertSerializable(body, 'request')
      return request('cloud:permissions:previewUserPermissions', userId, body)
    },
    async setUserPermissions(userId, body) {
      assertUuid(userId, 'userId')
      assertSerializable(body, 'request')
      return request('cloud:permissions:setUserPermissions', userId, body)
    },
    // No user id stands apart from the body, so there is no UUID to assert for a batch.
    async batchUserPermissions(body) {
      assertSerializable(body, 'request')
      return request('cloud:permissions:batchUserPermissions', body)
    },
  }
}
