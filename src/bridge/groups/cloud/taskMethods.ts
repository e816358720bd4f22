/*
 * Checks and forwards requests about tasks, their progress and their print records. The order
 * within an async method matters: assertions come before the request, so a bad argument rejects
 * without a message to the main process.
 */
import { assertSerializable, assertString } from '@bridge/checks/arguments'
import {
  assertOptionalRevision,
  assertOptionalString,
  assertPublishRequest,
  assertRecord,
} from '@bridge/checks/cloudArguments'
import type { CloudTaskApi } from '@bridge/cloud/cloudApi'
import type { RequestMain } from '@bridge/mainProcess'

export function createTaskMethods(request: RequestMain): CloudTaskApi {
  return {
    listTasks: () => request('cloud:listTasks'),
    async openTask(taskId, revision) {
      assertString(taskId, 'taskId')
      assertOptionalRevision(revision)
      // A call without a revision passes undefined as the second argument; revision 0 is refused,
      // since the least is 1.
      return request('cloud:openTask', taskId, revision)
    },
    async enqueuePrintRecord(record) {
      assertRecord(record, '打印记录格式无效')
      return request('cloud:enqueuePrintRecord', record)
    },
    async publish(body) {
      assertPublishRequest(body, '发布参数缺少有效字段')
      return request('cloud:publish', body)
    },
    async publishTaskFromVersions(body) {
      assertSerializable(body, 'request')
      return request('cloud:publishTaskFromVersions', body)
    },
    async revokeTask(taskId) {
      assertString(taskId, 'taskId')
      return request('cloud:revokeTask', taskId)
    },
    async getProgress(taskId) {
      assertString(taskId, 'taskId')
      return request('cloud:getProgress', taskId)
    },
    async listPrintRecords(taskId, cursor) {
      assertString(taskId, 'taskId')
      // The cursor may be omitted, and is then sent as undefined.
      assertOptionalString(cursor, 'cursor')
      return request('cloud:listPrintRecords', taskId, cursor)
    },
  }
}
