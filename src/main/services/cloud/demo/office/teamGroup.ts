/*
 * Manages the demonstration team: its members, the one device, and its print points. Gates decide
 * who may call, and the changes go straight into the user and print point lists of the shared
 * fixtures. Members and print points meet in placeAt, which turns a print point id into the id and
 * name pair a member carries.
 */
import { randomUUID } from 'node:crypto'
import type { CloudTeamApi } from '@bridge/cloud/cloudApi'
import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type { CreateUserRequest, PrintPoint, UserSummary } from '@contract/index'
import { now } from '@/core/identifiers'
import { TEAM_CODE } from '../fixtures/fixedValues'
import { append, change, gatesOf, remove, withItem, type MockOffice } from './mockOffice'

/** No change reaches a session: what an account may do stays as its definition says. */
export function createTeamGroup(office: MockOffice): CloudTeamApi {
  const { users, printPoints } = office.fixtures
  const { asAdmin, asOffice, asMember } = gatesOf(office)

  // The password is read from the office at each call, not once when the group is built. Creating
  // a member and resetting a password both depend on it, and without one neither does any work.
  function withTempPassword<T>(work: (tempPassword: string) => CloudResult<T>) {
    const { tempPassword } = office
    return asAdmin(() => (tempPassword === undefined ? fail('INTERNAL_ERROR') : work(tempPassword)))
  }

  return {
    listUsers: (status) =>
      asAdmin(() => ok(users.filter((user) => !status || user.status === status))),
    createUser: (request) =>
      withTempPassword((tempPassword) => {
        const user = newMember(request, printPoints)
        users.push(user)
        return ok({ user, tempPassword })
      }),
    // An undefined print point leaves the member's place alone, while null clears both the id and
    // the name. The condition keeps these two cases apart.
    updateUser: (userId, { displayName, role, printPointId }) =>
      asAdmin(() =>
        withItem(users, userId, (user) =>
          change(user, {
            displayName,
            role,
            ...(printPointId !== undefined && placeAt(printPointId, printPoints)),
          }),
        ),
      ),
    // No password is stored here: once the member is found, the answer is the office's temporary
    // password.
    resetPassword: (userId) =>
      withTempPassword((tempPassword) => withItem(users, userId, () => ok({ tempPassword }))),
    setUserStatus: (userId, status) =>
      asAdmin(() => withItem(users, userId, (user) => change(user, { status }))),

    // Without a user id a member's gate is enough; naming a user asks for an admin. Both ways
    // return the same single device.
    listDevices: (userId) => (userId === undefined ? asMember : asAdmin)(() => ok([office.device])),
    // The device is wrapped in a list so that withItem can check the id. A match is acknowledged,
    // and the device stays.
    unbindDevice: (_userId, deviceId) =>
      asAdmin(() => withItem([office.device], deviceId, () => ok())),

    listPrintPoints: () => asOffice(() => ok(printPoints)),
    // New points are not internal, so deletePrintPoint can remove them later. Unless told
    // otherwise, they allow quantity edits but no export.
    createPrintPoint: ({ name, allowQtyEdit = true, allowExport = false }) =>
      asAdmin(() =>
        append(printPoints, {
          id: randomUUID(),
          name,
          isInternal: false,
          allowQtyEdit,
          allowExport,
          activePrinterCount: 0,
          createdAt: now(),
          updatedAt: now(),
        }),
      ),
    updatePrintPoint: (printPointId, request) =>
      asAdmin(() =>
        withItem(printPoints, printPointId, (point) =>
          change(point, { ...request, updatedAt: now() }),
        ),
      ),
    deletePrintPoint: (printPointId) =>
      asAdmin(() =>
        withItem(printPoints, printPointId, (point) =>
          point.isInternal ? fail('INTERNAL_PRINT_POINT_LOCKED') : remove(printPoints, point),
        ),
      ),

    listAudit: () => asAdmin(() => ok({ items: [], nextCursor: null })),
  }
}

/**
 * Only a printer keeps the requested print point; for other roles it is replaced by null before
 * the lookup. The login name joins the team code and the local name with a dash, so 'press2'
 * becomes the team code followed by '-press2'.
 */
function newMember(request: CreateUserRequest, printPoints: readonly PrintPoint[]): UserSummary {
  const { localName, displayName, role, printPointId = null } = request
  return {
    id: randomUUID(),
    loginName: `${TEAM_CODE}-${localName}`,
    displayName,
    role,
    ...placeAt(role === 'printer' ? printPointId : null, printPoints),
    status: 'active',
    boundDeviceCount: 0,
    lastLoginAt: null,
    createdAt: now(),
  }
}

/**
 * The name is looked up rather than taken from the caller. An id that matches no point is kept,
 * with a null name.
 */
function placeAt(printPointId: string | null, printPoints: readonly PrintPoint[]) {
  return {
    printPointId,
    printPointName: printPoints.find(({ id }) => id === printPointId)?.name ?? null,
  }
}
