/*
 * Serves distribution calls with written-out methods: those with arguments assert them in order,
 * then ask the `cloud:distributions:` channel of the same name. An assertion that throws becomes a
 * rejection, and the request below it is not reached. Events go the other way, through a
 * subscription guarded by `isCloudSharedTemplateEvent`. The channels are literals, so renaming a
 * method does not rename its channel.
 */
import type { PageTransport } from '@shell/pageTransport'
import { assertSerializable, assertString } from '@bridge/checks/arguments'
import {
  assertNonNegativeInteger,
  assertOptionalRevision,
  assertOptionalString,
  assertPositiveInteger,
  assertStatus,
  assertUuid,
} from '@bridge/checks/cloudArguments'
import { isCloudSharedTemplateEvent } from '@bridge/checks/cloudPayloads'
import type { CloudDistributionsApi } from '@bridge/cloud/cloudApi'
import type { CloudResult } from '@bridge/cloud/cloudResult'
import type { SentSheetPiece, SharedDesktopMode } from '@bridge/cloud/contentRecords'
import type { RequestMain } from '@bridge/mainProcess'
import { sharedEvent } from '@bridge/subscriptions'

/**
 * Spells out `openShared` and `readSentSheet` with the arguments that the implementation below
 * passes on, among them the optional `desktop`.
 */
export interface DistributionsGroup extends CloudDistributionsApi {
  /**
   * The result type is taken from the base API, so a change there carries over to this signature.
   */
  openShared(
    distributionId: string,
    revision?: number,
    desktop?: SharedDesktopMode,
  ): ReturnType<CloudDistributionsApi['openShared']>
  readSentSheet(
    distributionId: string,
    revision: number,
    firstRow: number,
  ): Promise<CloudResult<SentSheetPiece>>
}

export function createDistributionsGroup(
  request: RequestMain,
  transport: PageTransport,
): DistributionsGroup {
  return {
    async list(query) {
      assertSerializable(query, 'query')
      return request('cloud:distributions:list', query)
    },
    async get(distributionId) {
      assertUuid(distributionId, 'distributionId')
      return request('cloud:distributions:get', distributionId)
    },
    async create(body) {
      // Errors get the field name `request`, not `body`, so what a caller reads does not follow
      // the parameter name.
      assertSerializable(body, 'request')
      return request('cloud:distributions:create', body)
    },
    async publishRevision(distributionId, body) {
      assertUuid(distributionId, 'distributionId')
      assertSerializable(body, 'request')
      return request('cloud:distributions:publishRevision', distributionId, body)
    },
    async rename(distributionId, name) {
      assertUuid(distributionId, 'distributionId')
      assertString(name, 'name')
      return request('cloud:distributions:rename', distributionId, name)
    },
    async setRecipients(distributionId, recipients) {
      assertUuid(distributionId, 'distributionId')
      assertSerializable(recipients, 'recipients')
      return request('cloud:distributions:setRecipients', distributionId, recipients)
    },
    async setLimits(distributionId, limits) {
      assertUuid(distributionId, 'distributionId')
      assertSerializable(limits, 'limits')
      return request('cloud:distributions:setLimits', distributionId, limits)
    },
    async setStatus(distributionId, status, reason) {
      assertUuid(distributionId, 'distributionId')
      // `assertStatus` gets a full message here instead of a field name, unlike the assertions
      // around it.
      assertStatus(status, 'status 必须是 active 或 disabled')
      // An omitted reason is still passed along as undefined, so this request has a fixed number
      // of arguments.
      assertOptionalString(reason, 'reason')
      return request('cloud:distributions:setStatus', distributionId, status, reason)
    },
    async listUsage(distributionId, query) {
      assertUuid(distributionId, 'distributionId')
      assertSerializable(query, 'query')
      return request('cloud:distributions:listUsage', distributionId, query)
    },
    async getUsageSummary(distributionId, query) {
      assertUuid(distributionId, 'distributionId')
      assertSerializable(query, 'query')
      return request('cloud:distributions:getUsageSummary', distributionId, query)
    },
    listPrintPoints: () => request('cloud:distributions:listPrintPoints'),
    listShared: () => request('cloud:distributions:listShared'),
    async openShared(distributionId, revision, desktop) {
      assertUuid(distributionId, 'distributionId')
      assertOptionalRevision(revision)
      // Leaving `desktop` out keeps the request at two arguments after the channel:
      // `openShared(id)` sends the id and an undefined revision, while `openShared(id, 2,
      // desktop)` sends three.
      return desktop === undefined
        ? request('cloud:distributions:openShared', distributionId, revision)
        : request('cloud:distributions:openShared', distributionId, revision, desktop)
    },
    async readSentSheet(distributionId, revision, firstRow) {
      assertUuid(distributionId, 'distributionId')
      // A revision must be at least 1 but rows may start at 0, so `firstRow` 0 is accepted and
      // revision 0 is refused.
      assertPositiveInteger(revision, 'revision')
      assertNonNegativeInteger(firstRow, 'firstRow')
      return request('cloud:distributions:readSentSheet', distributionId, revision, firstRow)
    },
    onSharedEvent: sharedEvent(transport, 'cloud:sharedEvent', isCloudSharedTemplateEvent),
  }
}
