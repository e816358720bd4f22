/*
 * Takes in print records from clients and derives progress and usage from them. `receive` files
 * each record under its own id with a copy of the user, the device and marks about the
 * circumstances, then refreshes the counts of its task or distribution. The reading routes keep no
 * totals of their own: they take the stored records, filter them and sum them anew on each call
 * through `totalsOf`. Two view functions shape the same stored record for tasks and for
 * distributions.
 */
import { now } from '@/core/identifiers'
import type {
  DistributionUsageRecord,
  ListDistributionUsageQuery,
  PrintRecordBatchResponse,
  PrintRecordInput,
  PrintRecordView,
} from '@contract/index'
import { toLegacyRecord } from '@main/services/cloud/queue/recordForms'
import type { Login } from './logins'
import { find, pageOf, refuse, type RouteHandlers } from './routeHandlers'
import {
  countPieces,
  entryFor,
  piecesOf,
  recordsOf,
  sessionOf,
  sourceOf,
  type StoredRecord,
  type Team,
} from './teams'

type UploadResult = PrintRecordBatchResponse['results'][number]

/** Print records, and the progress and usage that follow from them. */
export function recordRoutes(): RouteHandlers {
  return {
    // Each record gets its own result in the order sent, so a rejected one does not hold back the
    // rest.
    reportPrintRecords: ({ login, body }) => ({
      results: body.records.map((record) => receive(login, record)),
    }),
    getTaskProgress({ team, params }) {
      const { id, plannedPieces, printedPieces } = find(team.tasks, params.id)
      return { plannedPieces, printedPieces, ...totalsOf(recordsOf(team, id)) }
    },
    listTaskPrintRecords: ({ team, params, query }) =>
      pageOf(recordsOf(team, find(team.tasks, params.id).id).toReversed().map(taskViewOf), query),
    listDistributionUsage: (call) =>
      pageOf(usageOf(call).toReversed().map(usageViewOf), call.query),
    getDistributionUsageSummary(call) {
      const records = usageOf(call)
      return { totalPieces: piecesOf(firstPrints(records)), ...totalsOf(records) }
    },
  }
}

function receive(
  { account: { team, user }, device }: Login,
  record: PrintRecordInput,
): UploadResult {
  const { id } = record
  const known = team.records.get(id)
  // A client may send a record again, for instance after a lost answer. It is not counted twice;
  // only a newer scan check is taken over, and the rest stays as first received.
  if (known) {
    if (record.scanCheck) known.record.scanCheck = record.scanCheck
    return { id, outcome: 'duplicate' }
  }
  // The source id is looked up among both kinds, and the record is rejected only if neither has
  // it.
  const task = team.tasks.find((each) => each.id === sourceOf(record).id)
  const distribution = team.distributions.find((each) => each.id === sourceOf(record).id)
  if (!task && !distribution) return { id, outcome: 'rejected', code: 'NOT_FOUND' }
  // Compares times as text, which holds as long as both are ISO strings of the same form. Without
  // a time, as for a task never revoked, the answer is false.
  const isAfter = (time?: string | null) => typeof time === 'string' && record.startedAt > time
  // Marks do not reject anything; the pieces are already printed, so the record is accepted and
  // flagged. A record made under version 3 while the session is at 4 is stale; one without a
  // version counts as Infinity and never is.
  const marks = {
    afterRevoke: isAfter(task?.revokedAt),
    afterDisable: isAfter(distribution?.disabledAt),
    afterRemoval: distribution !== undefined && !entryFor(distribution.recipients, user),
    permissionStale:
      (record.permissionVersion ?? Infinity) < (sessionOf(team, user).permissions?.version ?? 0),
  }
  // The user is copied so that a later change of name or print point leaves this record as it was.
  // Storing must precede the counts below, which are to include it.
  team.records.set(id, { record, user: { ...user }, device, receivedAt: now(), marks })
  if (task) countPieces(team, task)
  // Recomputed from the records instead of set to this one, so a late upload of an older print
  // does not move the time back.
  if (distribution) distribution.lastPrintedAt = lastPrintedAt(recordsOf(team, distribution.id))
  return { id, outcome: 'accepted' }
}

function usageOf({
  team,
  params,
  query,
}: {
  team: Team
  params: { id: string }
  query: Partial<ListDistributionUsageQuery>
}): StoredRecord[] {
  const { from, to, printPointId, userId, revision } = query
  // An absent filter lets everything through. Both time bounds are inclusive and apply to the end
  // of the print, and the print point is the one the user had when the record arrived.
  return recordsOf(team, find(team.distributions, params.id).id).filter(
    ({ record, user }) =>
      (!from || record.finishedAt >= from) &&
      (!to || record.finishedAt <= to) &&
      (!printPointId || user.printPointId === printPointId) &&
      (!userId || user.id === userId) &&
      (!revision || sourceOf(record).revision === revision),
  )
}

function totalsOf(records: StoredRecord[]) {
  // Groups count first prints only. With 10 pieces printed and 3 of them reprinted later, the
  // groups add up to 10 and `reprintedPieces` is 3. `lastPrintedAt` below takes reprints into
  // account.
  const counted = firstPrints(records)
  return {
    reprintedPieces: piecesOf(records) - piecesOf(counted),
    byPrintPoint: piecesBy(counted, ({ user }) => ({
      printPointId: user.printPointId,
      name: user.printPointName ?? '',
    })),
    byUser: piecesBy(counted, ({ user }) => ({ userId: user.id, displayName: user.displayName })),
    byRevision: piecesBy(counted, ({ record }) => ({ revision: sourceOf(record).revision })),
    lastPrintedAt: lastPrintedAt(records),
  }
}

function piecesBy<Group extends object>(
  records: StoredRecord[],
  groupOf: (stored: StoredRecord) => Group,
) {
  const groups = new Map<string, Group & { pieces: number }>()
  for (const stored of records) {
    // The whole group serves as key, so a user renamed between two records appears as two groups,
    // one per name. The JSON text is stable because `groupOf` builds its fields in a fixed order.
    const key = JSON.stringify(groupOf(stored))
    groups.set(key, {
      ...groupOf(stored),
      pieces: (groups.get(key)?.pieces ?? 0) + stored.record.submittedPieces,
    })
  }
  return [...groups.values()]
}

function firstPrints(records: StoredRecord[]): StoredRecord[] {
  return records.filter(({ record }) => !record.isReprint)
}

/**
 * Sorts the end times as text and takes the last; without records the result is null.
 */
function lastPrintedAt(records: StoredRecord[]): string | null {
  return (
    records
      .map(({ record }) => record.finishedAt)
      .toSorted()
      .at(-1) ?? null
  )
}

function originOf({ user, device, receivedAt }: StoredRecord) {
  const { printPointId, printPointName } = user
  return {
    userId: user.id,
    userDisplayName: user.displayName,
    deviceName: device.name,
    printPointId,
    printPointName,
    receivedAt,
  }
}

function taskViewOf(stored: StoredRecord): PrintRecordView {
  // A record that has no legacy form cannot be shown in a task's list, and fails the whole
  // request.
  const record = toLegacyRecord(stored.record) ?? refuse('INTERNAL_ERROR')
  return {
    ...record,
    scanCheck: record.scanCheck ?? null,
    ...originOf(stored),
    deviceId: stored.device.id,
    ...stored.marks,
  }
}

function usageViewOf(stored: StoredRecord): DistributionUsageRecord {
  const { id, status, startedAt, finishedAt, submittedPieces, isReprint, printerName } =
    stored.record
  // Takes `afterRevoke` out, since revoking concerns tasks; the other marks are passed on.
  const { afterRevoke: _, ...marks } = stored.marks
  const { revision } = sourceOf(stored.record)
  return {
    id,
    revision,
    status,
    startedAt,
    finishedAt,
    submittedPieces,
    isReprint,
    printerName,
    ...originOf(stored),
    ...marks,
  }
}
