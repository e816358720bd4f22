import type { CloudTaskApi } from '@bridge/cloud/cloudApi'
import type { CachedTaskPackage } from '@bridge/cloud/contentRecords'
import type { PrintRecordInput } from '@contract/index'
import type { AccountFiles } from '../accounts/accountFiles'
import type { AccountRuntime } from '../accounts/accountRuntime'
import { CloudRequestError, errorCodeOf } from '../http/cloudRequestError'
import { isoTime } from '../http/timing'
import type { EnqueueRecordOf } from '../queue/printingAccount'
import { distributionIdOf, toLegacyRecord } from '../queue/recordForms'
import { accountKeyFor } from '../storage/accountKey'
import { countPrinted, noteTaskCached, shownTasks } from '../sync/syncFile'
import { assertMayOpenAssigned, findRevision } from './cachedRevision'
import type { ClientContext } from './cloudClientDeps'
import { call, callRoute, perform } from './operations'

/** Listing, opening and queueing work offline, from the last sync and the cache. */
export function createTasks(
  context: ClientContext,
): Omit<CloudTaskApi, 'publish' | 'publishTaskFromVersions'> {
  const { kept } = context
  return {
    listTasks: () =>
      perform(context, '读取任务列表', async () =>
        shownTasks(await kept.requireCurrent().files.store.snapshot()),
      ),
    openTask: (taskId, revision) =>
      perform(context, '打开任务', () => openTask(context, taskId, revision)),
    enqueuePrintRecord: (record) =>
      perform(context, '打印记录入队', () => enqueuePrintRecord(context, record)),
    revokeTask: (id) =>
      call(context, async (send) => void (await send('revokeTask', { params: { id }, body: {} }))),
    getProgress: (id) => callRoute(context, 'getTaskProgress', { params: { id } }),
    listPrintRecords: (id, cursor) =>
      callRoute(context, 'listTaskPrintRecords', { params: { id }, query: { cursor } }),
  }
}

async function openTask(
  { kept, content, log, now }: ClientContext,
  taskId: string,
  wanted?: number,
): Promise<CachedTaskPackage> {
  const runtime = kept.requireCurrent()
  const { teamId, userId, files, engine } = runtime
  await assertMayOpenAssigned(runtime)
  const summary = (await files.store.snapshot()).tasks.find(({ id }) => id === taskId)
  if (summary?.status === 'revoked') throw new CloudRequestError('TASK_REVOKED')
  const target = wanted ?? summary?.revision
  if (target === undefined) throw new CloudRequestError('NOT_FOUND')

  const cached = await findRevision({
    target,
    read: (revision) =>
      files.taskCache.readPackage(teamId, userId, taskId, revision).catch((error: unknown) => {
        log.warn('本机任务缓存不完整，按未缓存处理', {
          taskId,
          revision,
          error,
        })
        return null
      }),
    download: runtime.needsLogin ? null : () => engine.downloads.ensureCached(taskId, target),
    cachedRevisions:
      wanted === undefined ? () => files.taskCache.revisionsOnDisk(teamId, userId, taskId) : null,
  })
  const { revision } = cached.manifest
  await files.store
    .update((file) => (noteTaskCached(file, taskId, revision).lastOpenedAt = isoTime(now())))
    .catch((error: unknown) => log.warn('记录任务打开时间失败', error))
  content.set(runtime, { kind: 'task', taskId, revision })
  return cached
}

export function enqueueRecordOf(context: ClientContext): EnqueueRecordOf {
  const { kept, filesOf } = context
  return (account, record) =>
    perform(context, '打印记录入队', () => {
      const runtime = kept.runtimes.get(accountKeyFor(account.teamId, account.userId))
      return enqueue(context, { record, files: runtime?.files ?? filesOf(account), runtime })
    })
}

/** Also while the account needs a new login: the records go out after the next one. */
async function enqueuePrintRecord(context: ClientContext, record: PrintRecordInput): Promise<void> {
  const runtime = context.kept.requireCurrent()
  if (!(await isKnown(runtime, record))) throw new CloudRequestError('NOT_FOUND')
  await enqueue(context, { record, files: runtime.files, runtime })
}

interface QueuedRecord {
  readonly record: PrintRecordInput
  readonly files: AccountFiles
  /** Missing for an account that has left: its queue waits for its next login. */
  readonly runtime: AccountRuntime | undefined
}

async function enqueue(
  { appVersion, log, emitState }: ClientContext,
  { record: input, files, runtime }: QueuedRecord,
): Promise<void> {
  const permissions = await runtime?.localPermissions()
  const record = {
    ...(toLegacyRecord(input) ?? input),
    clientAppVersion: appVersion.slice(0, 20) || input.clientAppVersion,
    // A login that cannot be read leaves version 0, which is none.
    permissionVersion: permissions?.version || null,
  }
  const { added } = await ('source' in record ? files.sharedQueue : files.queue).enqueue(record)
  // A scan check sends its record once more.
  if (added && 'taskId' in record && !record.isReprint && !record.scanCheck)
    await files.store
      .update((file) => countPrinted(file, record.taskId, record.submittedPieces))
      .catch((error: unknown) => log.warn('更新任务已打张数失败', error))
  runtime?.engine
    .uploadSoon()
    .catch((error: unknown) =>
      log.warn('打印记录即时上传失败，等下一轮同步', { code: errorCodeOf(error) }),
    )
  emitState()
}

/** What was taken away lately may still have been printed. */
async function isKnown(
  { teamId, userId, files }: AccountRuntime,
  record: PrintRecordInput,
): Promise<boolean> {
  const { tasks, distributions, sharedRemoved } = await files.store.snapshot()
  const ofTask = toLegacyRecord(record)
  if (ofTask) {
    const { taskId, taskRevision } = ofTask
    if (tasks.some(({ id }) => id === taskId)) return true
    const cached = await files.taskCache.revisionsOnDisk(teamId, userId, taskId)
    return cached.includes(taskRevision)
  }
  return [...distributions.map(({ id }) => id), ...Object.keys(sharedRemoved)].some(
    (id) => id === distributionIdOf(record),
  )
}
