/*
 * Takes print records into local queues and later hands them to the demonstration's own list of
 * received records. Queuing sorts a record into the task or shared queue, then renews the pending
 * count and the visible state. A sync refreshes the task packages, flushes both queues through
 * acceptPrintRecords and counts again. The received records are kept in the world, where the
 * office reads them by task.
 */
import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type {
  LegacyPrintRecordInput,
  PrintRecordInput,
  PrintRecordView,
  SessionInfo,
} from '@contract/index'
import { DistributionCache } from '@main/services/cloud/caches/distributionCache'
import type { UploadResult } from '@main/services/cloud/queue/judgeBatch'
import type { PrintingAccount } from '@main/services/cloud/queue/printingAccount'
import { PrintQueue } from '@main/services/cloud/queue/printQueue'
import { distributionIdOf, toLegacyRecord } from '@main/services/cloud/queue/recordForms'
import { now } from '@/core/identifiers'
import { refreshState } from '../accounts/mockState'
import {
  currentAccount,
  delay,
  type LocalData,
  type MockLoggedAccount,
  type MockWorld,
} from '../mockWorld'
import { activateLocalData, cacheVisibleTasks, countPendingRecords, localDataOf } from './localData'

/** Nothing is uploaded here: that waits for the next sync. */
export async function enqueuePrintRecord(
  world: MockWorld,
  input: PrintRecordInput,
): Promise<CloudResult> {
  const account = currentAccount(world)
  if (!account) return fail('NOT_LOGGED_IN')
  // Activation comes before the check and, online, rewrites the account's packages on each call.
  await activateLocalData(world, account)
  const { tasks, sharedTemplates } = account.definition
  // toLegacyRecord yields a value for a task's record and nothing for one of a shared template.
  // The result decides which list must know the id, and addTo uses the same test to choose the
  // queue.
  const taskRecord = toLegacyRecord(input)
  const isKnown = taskRecord
    ? tasks.some(({ id }) => id === taskRecord.taskId)
    : sharedTemplates.some(({ id }) => id === distributionIdOf(input))
  return isKnown ? enqueue(world, account, input) : fail('NOT_FOUND')
}

/** An account that has left finds its records when it signs in again. */
export async function enqueueRecordOf(
  world: MockWorld,
  { teamId, userId }: PrintingAccount,
  input: PrintRecordInput,
): Promise<CloudResult> {
  // Team and user must both match, since the record belongs to that pair and not to whoever is
  // current.
  const account = world.loggedAccounts.find(
    ({ definition: { session } }) => session.team.id === teamId && session.user.id === userId,
  )
  if (account) return enqueue(world, account, input)
  // With no logged-in account, the queues are opened directly on that user's folder. There is no
  // session to take a permission version from, so it is null, and no summary to update.
  const { userRoot } = new DistributionCache(world.options.userDataPath, teamId, userId)
  await addTo(
    {
      taskQueue: new PrintQueue(userRoot),
      sharedQueue: new PrintQueue(userRoot, { source: 'distribution' }),
    },
    { ...input, permissionVersion: null },
  )
  return ok()
}

async function enqueue(
  world: MockWorld,
  account: MockLoggedAccount,
  input: PrintRecordInput,
): Promise<CloudResult> {
  const { permissions } = account.definition.session
  // The version of the account's session replaces whatever the input carried.
  const record = { ...input, permissionVersion: permissions?.version ?? null }
  await addTo(localDataOf(world, account), record)
  // The count follows the write so that it includes the new record, and the refresh comes last so
  // that the state shows the new count.
  await countPendingRecords(world, account)
  refreshState(world)
  return ok()
}

async function addTo(
  { taskQueue, sharedQueue }: Pick<LocalData, 'taskQueue' | 'sharedQueue'>,
  record: PrintRecordInput,
): Promise<void> {
  const taskRecord = toLegacyRecord(record)
  await (taskRecord ? taskQueue.enqueue(taskRecord) : sharedQueue.enqueue(record))
}

export async function syncNow(world: MockWorld): Promise<void> {
  const account = currentAccount(world)
  if (!account) return
  account.summary.connection = 'syncing'
  refreshState(world)
  await delay(world)
  try {
    // The network is tested after the delay, so going offline during the wait prevents the
    // exchange.
    if (!world.offline) await exchange(world, account)
  } finally {
    // A disk that fails must not leave the account syncing for good.
    account.summary.connection = world.offline ? 'offline' : 'online'
    refreshState(world)
  }
}

async function exchange(world: MockWorld, account: MockLoggedAccount): Promise<void> {
  await cacheVisibleTasks(world, account)
  const { taskQueue, sharedQueue } = localDataOf(world, account)
  // The callback is bound to the account the sync began with. Being async, it turns an exception
  // from acceptPrintRecords into a rejected promise for the queue.
  const upload = async (records: PrintRecordInput[]) => acceptPrintRecords(world, account, records)
  await taskQueue.flush(upload, true)
  await sharedQueue.flush(upload, true)
  await countPendingRecords(world, account)
  // This is reached only if both flushes and the count succeed; a failure leaves the earlier sync
  // time in place.
  account.summary.lastSyncedAt = now()
}

/** The records are those of the account that queued them, whoever is current by now. */
function acceptPrintRecords(
  world: MockWorld,
  account: MockLoggedAccount,
  records: PrintRecordInput[],
) {
  // Checked at each upload, because the account may have left or the network gone since the sync
  // began.
  if (world.offline || !world.loggedAccounts.includes(account))
    throw new Error('演示后端现在收不到打印记录')
  const results = records.map((record): UploadResult => {
    const { id, scanCheck } = record
    // A repeated id adds no second row. The first sending of task record r1 is stored and
    // accepted; the next is a duplicate that can only bring a newer scan check, and one without a
    // scan check keeps the old value.
    const known = world.printRecords.find((received) => received.id === id)
    if (known) {
      known.scanCheck = scanCheck ?? known.scanCheck
      return { id, outcome: 'duplicate' }
    }
    // Those of shared templates are acknowledged, but nothing ever lists them.
    if ('taskId' in record)
      world.printRecords.push(viewOf(world, account.definition.session, record))
    return { id, outcome: 'accepted' }
  })
  return { results }
}

/**
 * The names of user, device and print point are written into the view on receipt. The spread comes
 * first, so these values win over equal names in the record.
 */
function viewOf(
  { device }: MockWorld,
  { user, printPoint }: SessionInfo,
  record: LegacyPrintRecordInput,
): PrintRecordView {
  return {
    ...record,
    userId: user.id,
    userDisplayName: user.displayName,
    deviceId: device.id,
    deviceName: device.name,
    printPointId: printPoint?.id ?? null,
    printPointName: printPoint?.name ?? null,
    afterRevoke: false,
    scanCheck: record.scanCheck ?? null,
    receivedAt: now(),
  }
}
