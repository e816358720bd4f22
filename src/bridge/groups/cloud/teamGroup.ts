/*
 * Forwards requests about a team's users, devices, print points and audit list to `cloud:team:`
 * channels. Arguments are asserted one after another, an id before a body, and the first failure
 * rejects the promise with nothing sent. User ids are checked with `assertString` here, not as
 * UUIDs.
 */
import { assertSerializable, assertString } from '@bridge/checks/arguments'
import { assertOptionalString, assertStatus } from '@bridge/checks/cloudArguments'
import type { CloudTeamApi } from '@bridge/cloud/cloudApi'
import type { RequestMain } from '@bridge/mainProcess'

/**
 * One text serves both status checks, so listing and setting report a bad status alike.
 */
const INVALID_STATUS = '账号状态无效'

export function createTeamGroup(request: RequestMain): CloudTeamApi {
  return {
    async listUsers(status) {
      // Undefined skips the check because a status is optional when listing; null is not skipped
      // and goes to `assertStatus`.
      if (status !== undefined) assertStatus(status, INVALID_STATUS)
      return request('cloud:team:listUsers', status)
    },
    async createUser(body) {
      assertSerializable(body, 'request')
      return request('cloud:team:createUser', body)
    },
    async updateUser(userId, body) {
      assertString(userId, 'userId')
      assertSerializable(body, 'request')
      return request('cloud:team:updateUser', userId, body)
    },
    async resetPassword(userId) {
      assertString(userId, 'userId')
      return request('cloud:team:resetPassword', userId)
    },
    async setUserStatus(userId, status) {
      assertString(userId, 'userId')
      // Undefined gets no exception here, unlike in `listUsers`, because setting needs a status.
      assertStatus(status, INVALID_STATUS)
      return request('cloud:team:setUserStatus', userId, status)
    },
    async listDevices(userId) {
      // Without a user id the request still goes out, with undefined in its place.
      assertOptionalString(userId, 'userId')
      return request('cloud:team:listDevices', userId)
    },
    async unbindDevice(userId, deviceId) {
      assertString(userId, 'userId')
      assertString(deviceId, 'deviceId')
      return request('cloud:team:unbindDevice', userId, deviceId)
    },
    listPrintPoints: () => request('cloud:team:listPrintPoints'),
    async createPrintPoint(body) {
      assertSerializable(body, 'request')
      return request('cloud:team:createPrintPoint', body)
    },
    async updatePrintPoint(printPointId, body) {
      assertString(printPointId, 'printPointId')
      assertSerializable(body, 'request')
      return request('cloud:team:updatePrintPoint', printPointId, body)
    },
    async deletePrintPoint(printPointId) {
      assertString(printPointId, 'printPointId')
      return request('cloud:team:deletePrintPoint', printPointId)
    },
    async listAudit(cursor) {
      assertOptionalString(cursor, 'cursor')
      return request('cloud:team:listAudit', cursor)
    },
  }
}
