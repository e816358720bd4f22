/*
 * Answers the calls on members, devices, print points, the audit and permissions. Much of the work
 * is handed to the demonstration's two office groups, which are built for each call around the
 * same Team, so what they change is the team's own data. They answer with a CloudResult, which
 * valueOf, as and done turn into a plain value, a named member or nothing, with a refusal on
 * failure. Around that work the routes keep the logins in step, as when a password is reset or a
 * device is unbound.
 */
import { now } from '@/core/identifiers'
import type { CloudResult } from '@bridge/cloud/cloudResult'
import { createPermissionsGroup } from '@main/services/cloud/demo/office/permissionsGroup'
import { createTeamGroup } from '@main/services/cloud/demo/office/teamGroup'
import { errorCodeSchema, type Device, type PrintPoint, type UserSummary } from '@contract/index'
import {
  grantsOf,
  permissionFixtures,
  presetOfRole,
} from '@main/services/cloud/demo/fixtures/permissionFixtures'
import {
  FIXTURE_LOGINS,
  mockDevice,
  sessionFor,
} from '@main/services/cloud/demo/fixtures/teamFixtures'
import type { MockOffice } from '@main/services/cloud/demo/office/mockOffice'
import type { Logins } from './logins'
import { type Account, type Login } from './logins'
import { applyChange, changeInBatch, countMembers } from './memberRights'
import { find, refuse, type RouteHandlers } from './routeHandlers'
import type { Team } from './teams'

/** The demonstration's office does the work; here its changes also reach logins and sessions. */
export function teamRoutes(logins: Logins, tempPassword: string | undefined): RouteHandlers {
  function officeOf(team: Team): MockOffice {
    // The route's own gates have decided: the office's are to let everybody through.
    return {
      fixtures: team,
      device: mockDevice(''),
      tempPassword,
      session: () => sessionFor(FIXTURE_LOGINS.admin),
    }
  }
  const members = (team: Team) => createTeamGroup(officeOf(team))
  const rights = (team: Team) => createPermissionsGroup(officeOf(team))
  // Accounts are looked up by login name, not by user id, so the id goes through the team's users
  // first.
  const accountOf = (team: Team, userId: string) =>
    logins.account(find(team.users, userId).loginName)

  // Ends the account's logins along with the change, so that nobody works on under the former
  // password. The account is compared by identity: pass the object that logins holds, not a copy.
  function giveTempPassword(account: Account) {
    account.password = tempPassword
    account.mustChangePassword = true
    logins.end('PASSWORD_CHANGE_REQUIRED', (login) => login.account === account)
  }

  return {
    listUsers: ({ team, query }) => as('items', members(team).listUsers(query.status)),
    // The name check and the preset lookup come before the office creates anybody, so a failure
    // there leaves no half-made member. With team code abc and local name li, the login name is
    // abc-li.
    async createUser({ team, body }) {
      const loginName = `${team.info.code}-${body.localName}`
      if (team.users.some((user) => user.loginName === loginName)) refuse('LOGIN_NAME_TAKEN')
      const preset = body.presetId
        ? find(team.permissionPresets, body.presetId)
        : presetOfRole(body.role)
      const created = await valueOf(members(team).createUser(body))
      // Writes the full login name into the stored user. The answer returns this same object, and
      // the account below is looked up under the same name.
      const user = Object.assign(find(team.users, created.user.id), { loginName })
      addPermissions(team, user, preset)
      // Has to follow addPermissions, which writes the whole permission entry with the preset's
      // default scope and would replace a scope set earlier.
      if (body.scope) applyChange(team, user.id, { kind: 'scope', scope: body.scope })
      giveTempPassword(logins.account(loginName))
      return { ...created, user }
    },
    updateUser: ({ team, params, body }) => as('user', members(team).updateUser(params.id, body)),
    async resetUserPassword({ team, params }) {
      // The office goes first: if it refuses, the old password and the logins remain.
      const answer = await valueOf(members(team).resetPassword(params.id))
      giveTempPassword(accountOf(team, params.id))
      return answer
    },
    disableUser: ({ team, params }) =>
      as('user', members(team).setUserStatus(params.id, 'disabled')),
    enableUser: ({ team, params }) => as('user', members(team).setUserStatus(params.id, 'active')),

    listMyDevices: ({ login }) => devicesOf(login.account, login),
    listUserDevices: ({ team, params, login }) => devicesOf(accountOf(team, params.userId), login),
    // The map is keyed by a hash while the call names a device id, so the entry is searched for
    // and its key kept for the deletion.
    unbindDevice({ team, params }) {
      const { devices, user } = accountOf(team, params.userId)
      const [hash, device] =
        [...devices].find(([, { id }]) => id === params.deviceId) ?? refuse('NOT_FOUND')
      devices.delete(hash)
      // The count on the user is a derived figure and must follow the map: of two devices, one is
      // left.
      user.boundDeviceCount = devices.size
      // Compares by identity, which works because the login and the map refer to the same device
      // object.
      logins.end('DEVICE_UNBOUND', (login) => login.device === device)
      return undefined
    },

    // Only the exact text 'true' asks for the printers; an absent parameter or another value
    // leaves them out.
    listPrintPoints: ({ team, url }) => ({
      items: team.printPoints.map((point) =>
        withPrinters(team, point, url.searchParams.get('includePrinters') === 'true'),
      ),
    }),
    createPrintPoint({ team, body }) {
      if (team.printPoints.some(({ name }) => name === body.name)) refuse('NAME_TAKEN')
      return as('printPoint', members(team).createPrintPoint(body))
    },
    updatePrintPoint: ({ team, params, body }) =>
      as('printPoint', members(team).updatePrintPoint(params.id, body)),
    deletePrintPoint: ({ team, params }) => done(members(team).deletePrintPoint(params.id)),
    listAudit: ({ team }) => valueOf(members(team).listAudit()),

    listPermissionDefinitions: ({ team }) => as('items', rights(team).listDefinitions()),
    getUserPermissions: ({ team, params }) =>
      as('detail', rights(team).getUserPermissions(params.id)),
    previewUserPermissions: ({ team, params, body }) =>
      valueOf(rights(team).previewUserPermissions(params.id, body)),
    setUserPermissions: ({ team, params, body }) =>
      valueOf(rights(team).setUserPermissions(params.id, body)),
    batchUserPermissions: ({ team, body }) => changeInBatch(team, body),
    listPermissionPresets: ({ team }) => ({ items: countMembers(team) }),
    getPermissionPreset: ({ team, params }) => as('preset', rights(team).getPreset(params.id)),
    createPermissionPreset: ({ team, body }) => as('preset', rights(team).createPreset(body)),
    copyPermissionPreset: ({ team, params, body }) =>
      as('preset', rights(team).copyPreset(params.id, body.name)),
    previewPermissionPreset: ({ team, params, body }) =>
      as('impact', rights(team).previewPresetUpdate(params.id, body)),
    updatePermissionPreset: ({ team, params, body }) =>
      valueOf(rights(team).updatePreset(params.id, body)),
    deletePermissionPreset: ({ team, params }) => done(rights(team).deletePreset(params.id)),
  }
}

/** A member cannot sign in without them. */
export function addPermissions(
  team: Team,
  user: UserSummary,
  preset = presetOfRole(user.role),
): void {
  // The fixture entry supplies the fields that are not set here. Later spreads win, so the
  // preset's grants, the scope and version 1 must stay after it.
  for (const detail of permissionFixtures([user]).userPermissions.values()) {
    const scope = { inherited: true, value: preset.defaultScope }
    team.userPermissions.set(user.id, {
      ...detail,
      ...grantsOf(preset, [], now()),
      scope,
      permissionVersion: 1,
    })
  }
}

/**
 * Marks copies, so isCurrent never gets into the stored devices. It depends on who asks: the same
 * device is current for the login that uses it and not for another.
 */
function devicesOf({ devices }: Account, caller: Login): Device[] {
  return [...devices.values()].map((device) => ({ ...device, isCurrent: device === caller.device }))
}

/**
 * Derives the count from the users at each call. A point with one active and one disabled printer
 * counts 1, though both are listed; when the list is not asked for, spreading false adds no
 * printers member.
 */
function withPrinters({ users }: Team, point: PrintPoint, areListed: boolean): PrintPoint {
  const printers = users
    .filter(({ role, printPointId }) => role === 'printer' && printPointId === point.id)
    .map(({ id, displayName, status }) => ({ id, displayName, status }))
  const activePrinterCount = printers.filter(({ status }) => status === 'active').length
  return { ...point, activePrinterCount, ...(areListed && { printers }) }
}

/**
 * Turns a failed result into a refusal with the same code, after errorCodeSchema has parsed it.
 */
async function valueOf<T>(answer: Promise<CloudResult<T>>): Promise<T> {
  const result = await answer
  return result.ok ? result.value : refuse(errorCodeSchema.parse(result.code))
}

/**
 * Wraps the value under the name the contract expects, so as('user', …) gives an object with a
 * user member. The cast is needed because TypeScript widens a computed key of a generic type to
 * any string.
 */
async function as<Member extends string, T>(member: Member, answer: Promise<CloudResult<T>>) {
  return { [member]: await valueOf(answer) } as Record<Member, T>
}

/**
 * Awaits before it drops the value; otherwise a failed deletion would not become a refusal.
 */
async function done(answer: Promise<CloudResult>): Promise<undefined> {
  return void (await valueOf(answer))
}
