/*
 * Manages permission presets and the permissions of single users. Reading, previewing and editing
 * presets are plain route calls: `callFor` names the one field of the answer that the caller gets,
 * `callRoute` hands on the answer whole. The two methods that change users' permissions use `call`
 * instead, because they also need the account's sync engine after the service has answered.
 */
import type { CloudPermissionsApi } from '@bridge/cloud/cloudApi'
import type { ClientContext } from '../cloudClientDeps'
import { call, callFor, callRoute } from '../operations'

export function createPermissionsGroup(context: ClientContext): CloudPermissionsApi {
  return {
    listDefinitions: () => callFor(context, 'listPermissionDefinitions', 'items'),
    listPresets: () => callFor(context, 'listPermissionPresets', 'items'),
    getPreset: (id) => callFor(context, 'getPermissionPreset', 'preset', { params: { id } }),
    createPreset: (body) => callFor(context, 'createPermissionPreset', 'preset', { body }),
    copyPreset: (id, name) =>
      callFor(context, 'copyPermissionPreset', 'preset', { params: { id }, body: { name } }),
    previewPresetUpdate: (id, body) =>
      callFor(context, 'previewPermissionPreset', 'impact', { params: { id }, body }),
    updatePreset: (id, body) =>
      callRoute(context, 'updatePermissionPreset', { params: { id }, body }),
    deletePreset: (id) => callRoute(context, 'deletePermissionPreset', { params: { id } }),
    getUserPermissions: (id) =>
      callFor(context, 'getUserPermissions', 'detail', { params: { id } }),
    previewUserPermissions: (id, body) =>
      callRoute(context, 'previewUserPermissions', { params: { id }, body }),

    // These two may change the caller's own rights, which pages and guards should follow at once.
    setUserPermissions: (id, body) =>
      call(context, async (send, { engine }) => {
        const answer = await send('setUserPermissions', { params: { id }, body })
        // Reached only once the service has accepted the change; a failed send throws first and
        // asks for no sync. The sync is not awaited, so the answer returns without it.
        engine.syncSoon(0)
        return answer
      }),
    batchUserPermissions: (body) =>
      call(context, async (send, { engine }) => {
        const answer = await send('batchUserPermissions', { body })
        // A batch can be answered without having been applied. Nothing has changed then, and no
        // sync is asked for.
        if (answer.applied) engine.syncSoon(0)
        return answer
      }),
  }
}
