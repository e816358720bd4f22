/*
 * Manages the team's users, their devices, the print points and the audit list. Each method is a
 * single route call that keeps no state here. Where two routes serve one purpose, the method picks
 * between them by its argument.
 */
import type { CloudTeamApi } from '@bridge/cloud/cloudApi'
import type { ClientContext } from '../cloudClientDeps'
import { callFor, callRoute } from '../operations'

export function createTeamGroup(context: ClientContext): CloudTeamApi {
  return {
    listUsers: (status) => callFor(context, 'listUsers', 'items', { query: { status } }),
    createUser: (body) => callRoute(context, 'createUser', { body }),
    updateUser: (id, body) => callFor(context, 'updateUser', 'user', { params: { id }, body }),
    resetPassword: (id) => callRoute(context, 'resetUserPassword', { params: { id }, body: {} }),
    // Any status but `disabled` takes the enabling route. The status itself is not sent, as the
    // route already says it.
    setUserStatus: (id, status) =>
      callFor(context, status === 'disabled' ? 'disableUser' : 'enableUser', 'user', {
        params: { id },
        body: {},
      }),
    // Without a user the caller's own devices are listed, through a route that takes no id.
    listDevices: (userId) =>
      userId === undefined
        ? callRoute(context, 'listMyDevices')
        : callRoute(context, 'listUserDevices', { params: { userId } }),
    unbindDevice: (userId, deviceId) =>
      callRoute(context, 'unbindDevice', { params: { userId, deviceId } }),
    listPrintPoints: () => callFor(context, 'listPrintPoints', 'items'),
    createPrintPoint: (body) => callFor(context, 'createPrintPoint', 'printPoint', { body }),
    updatePrintPoint: (id, body) =>
      callFor(context, 'updatePrintPoint', 'printPoint', { params: { id }, body }),
    deletePrintPoint: (id) => callRoute(context, 'deletePrintPoint', { params: { id } }),
    // Fetches one page per call; whoever wants more passes the cursor on.
    listAudit: (cursor) => callRoute(context, 'listAudit', { query: { cursor } }),
  }
}
