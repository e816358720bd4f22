/*
 * Maps the distribution channels to the backend's group, passing the arguments through parsers on
 * the way. These throw before the backend is called, so a refused request has no effect there.
 * Opening a shared template can also go to `openOnDesktop`, and sent sheets are read through
 * `readSentSheet` rather than by the group itself.
 */
import { isRecord } from '@/core/document/jsonRecord'
import type { CloudDistributionsApi } from '@bridge/cloud/cloudApi'
import { fail } from '@bridge/cloud/cloudResult'
import {
  distributionUsageSummaryQuerySchema,
  listDistributionUsageQuerySchema,
  MAX_NOTE_LENGTH,
  MAX_PUBLISHED_NAME_LENGTH,
} from '@contract/index'
import type { OpenOnDesktop } from '../desktop/sharedDesktop'
import {
  parseDistributionCreate,
  parseDistributionListQuery,
  parseDistributionRevision,
  parseRecipientLimits,
  parseRecipients,
} from './distributionArguments'
import type { HandlersOf } from './handlerTypes'
import {
  nonNegativeInteger,
  optionalRevision,
  parsed,
  positiveInteger,
  shortText,
  status,
  uuid,
} from './plainArguments'
import type { ReadSentSheet } from './sentSheet'

/**
 * `openOnDesktop` may be null; `openShared` then answers requests for the desktop with a code.
 */
export function createDistributionHandlers(
  group: CloudDistributionsApi,
  openOnDesktop: OpenOnDesktop | null,
  readSentSheet: ReadSentSheet,
): HandlersOf<'distributions'> {
  return {
    'cloud:distributions:list': (query) => group.list(parseDistributionListQuery(query)),
    'cloud:distributions:get': (id) => group.get(uuid(id)),
    'cloud:distributions:create': (request) => group.create(parseDistributionCreate(request)),
    'cloud:distributions:publishRevision': (id, request) =>
      group.publishRevision(uuid(id), parseDistributionRevision(request)),
    'cloud:distributions:rename'(id, name) {
      // The name is checked before the id, so when both are bad the page reads about the name.
      const newName = shortText(name, 'name', MAX_PUBLISHED_NAME_LENGTH, '共享模板名称')
      return group.rename(uuid(id), newName)
    },
    'cloud:distributions:setRecipients': (id, recipients) =>
      group.setRecipients(uuid(id), parseRecipients(recipients)),
    'cloud:distributions:setLimits'(id, limits) {
      // The limits come first here too: a bad id does not hide a duplicate recipient.
      const changes = parseRecipientLimits(limits)
      return group.setLimits(uuid(id), changes)
    },
    'cloud:distributions:setStatus'(id, wanted, reason) {
      const next = status(wanted, '共享模板状态无效')
      // Only a given reason is checked, and it is checked even when the new status is `active`.
      const why =
        reason === undefined ? undefined : shortText(reason, 'reason', MAX_NOTE_LENGTH, '停用原因')
      return group.setStatus(uuid(id), next, why)
    },
    'cloud:distributions:listUsage': (id, query) =>
      group.listUsage(uuid(id), parsed(listDistributionUsageQuerySchema.optional(), query)),
    'cloud:distributions:getUsageSummary': (id, query) =>
      group.getUsageSummary(
        uuid(id),
        parsed(distributionUsageSummaryQuerySchema.optional(), query),
      ),
    'cloud:distributions:listPrintPoints': () => group.listPrintPoints(),
    'cloud:distributions:listShared': () => group.listShared(),
    async 'cloud:distributions:openShared'(id, wantedRevision, desktop) {
      const distributionId = uuid(id)
      const revision = optionalRevision(wantedRevision)
      // Without a third argument the group opens the template; any other value, `null` included,
      // counts as a request for the desktop.
      if (desktop === undefined) return group.openShared(distributionId, revision)
      if (!openOnDesktop || !isRecord(desktop)) return fail('CLIENT_TOO_OLD')
      const { mode } = desktop
      // An unknown mode is answered with a code and not thrown, unlike a bad id or revision.
      if (mode !== 'receive' && mode !== 'update' && mode !== 'file') return fail('CLIENT_TOO_OLD')
      // A path that is no string is dropped, not refused, and `openOnDesktop` gets `undefined`.
      const path = typeof desktop.path === 'string' ? desktop.path : undefined
      return openOnDesktop({ mode, distributionId, revision, path })
    },
    'cloud:distributions:readSentSheet': (id, revision, firstRow) =>
      readSentSheet(
        uuid(id),
        positiveInteger(revision, 'revision'),
        nonNegativeInteger(firstRow, 'firstRow'),
      ),
  }
}
