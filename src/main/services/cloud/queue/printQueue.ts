import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { PrintRecordInput } from '@contract/index'
import { createWorkQueues } from '@main/services/files/workQueues'
import { pauseLeftMs } from '../http/timing'
import { writeJsonFile } from '../storage/stateFiles'
import { judgeBatch, type BatchVerdict, type UploadResult } from './judgeBatch'
import {
  checkRecord,
  loadQueueFile,
  loadRejectedFile,
  type QueueFile,
  type QueueSource,
  type RejectedQueueFile,
} from './queueFiles'

const INITIAL_RETRY_MS = 5_000
const MAX_RETRY_MS = 5 * 60_000
/** The most that the service takes in one call. */
const MAX_BATCH_RECORDS = 100
/** A slow line gets this through before it breaks. Only a single record may be larger. */
const MAX_BATCH_BYTES = 256 * 1024

interface PrintQueueOptions {
  source?: QueueSource
  /** Milliseconds since the epoch. */
  now?: () => number
  initialRetryMs?: number
  maxRetryMs?: number
}

export type Uploader = (records: PrintRecordInput[]) => Promise<{ results: UploadResult[] }>

interface QueueFlushResult {
  uploaded: number
  rejected: number
  pending: number
  /** Nothing was sent, because the time of the next try lies ahead. */
  deferred: boolean
  nextRetryAt: string | null
}

interface Loaded {
  queue: QueueFile
  archive: RejectedQueueFile
  /** The memory holds a change whose write failed. */
  isUnsaved: boolean
}

/** Both go by the queue file's path. */
const sections = createWorkQueues()
const flushes = createWorkQueues()

/** Keeps print records on disk until the service has taken them, or refused them for good. */
export class PrintQueue {
  readonly queuePath: string
  readonly rejectedPath: string
  private readonly options: Required<PrintQueueOptions>
  private loaded: Loaded | null = null
  /** Falls to half of a batch that failed, and grows again with each that arrives. */
  private batchLimit = MAX_BATCH_RECORDS

  constructor(
    private readonly userCloudPath: string,
    options: PrintQueueOptions = {},
  ) {
    const {
      source = 'task',
      now = Date.now,
      initialRetryMs = INITIAL_RETRY_MS,
      maxRetryMs = MAX_RETRY_MS,
    } = options
    this.options = { source, now, initialRetryMs, maxRetryMs }
    const name = source === 'task' ? 'queue' : 'shared-queue'
    this.queuePath = join(userCloudPath, `${name}.json`)
    this.rejectedPath = join(userCloudPath, `${name}-rejected.json`)
  }

  initialize(): Promise<void> {
    return this.exclusive(async () => {})
  }

  pendingCount(): Promise<number> {
    return this.exclusive(async ({ queue }) => queue.records.length)
  }

  /** Succeeds only once the file holds what the memory holds. */
  enqueue(input: PrintRecordInput): Promise<{ added: boolean; pending: number }> {
    return this.exclusive(async (loaded) => {
      const record = checkRecord(this.options.source, input)
      if (!record) throw new Error('打印记录格式无效')
      const { records } = loaded.queue
      const position = records.findIndex(({ id }) => id === record.id)
      const added = position < 0 && !isArchived(loaded.archive, record)
      const replaces = position >= 0 && Boolean(record.scanCheck)
      if (added) records.push(record)
      if (replaces) records[position] = record
      if (added || replaces || loaded.isUnsaved) await this.persistQueue(loaded)
      return { added, pending: records.length }
    })
  }

  /** Uploads one batch. A failing uploader is a reason to retry; only the disk makes this fail. */
  flush(uploader: Uploader, force = false): Promise<QueueFlushResult> {
    return flushes.run(this.queuePath, async () => {
      const { batch, unsent } = await this.exclusive(async ({ queue }) => {
        const deferred = !force && queue.records.length > 0 && this.isWaiting(queue)
        return {
          batch: deferred ? [] : firstBatch(queue.records, this.batchLimit),
          unsent: { ...resultOf(queue), deferred },
        }
      })
      if (batch.length === 0) return unsent
      // Outside the section: an upload may hang, and a new record must reach the disk meanwhile.
      const results = await upload(uploader, batch)
      this.batchLimit = results
        ? Math.min(MAX_BATCH_RECORDS, this.batchLimit * 2)
        : Math.ceil(batch.length / 2)
      // A single record may itself be what cannot get through. Unanswered, it goes behind the others.
      return this.exclusive((loaded) =>
        results || batch.length === 1
          ? this.settle(loaded, batch, results ?? [])
          : this.scheduleRetry(loaded),
      )
    })
  }

  private async settle(loaded: Loaded, batch: PrintRecordInput[], results: UploadResult[]) {
    const { queue } = loaded
    // A record that a scan check replaced meanwhile is not the one that the service has seen.
    const answered = batch.filter((record) => queue.records.includes(record))
    const verdict = judgeBatch(answered, results, queue.rejections)
    await this.archive(loaded, verdict.archived)

    queue.records = [
      ...queue.records.filter((record) => !answered.includes(record)),
      ...verdict.retried,
    ]
    queue.rejections = verdict.rejections
    if (verdict.retried.length > 0) this.applyRetry(queue)
    else Object.assign(queue, { retryAttempt: 0, nextRetryAt: null })
    await this.persistQueue(loaded)
    return { ...resultOf(queue), uploaded: verdict.uploaded, rejected: verdict.archived.length }
  }

  /** Before they leave the queue: a crash in between leaves them in both files, never in none. */
  private async archive(loaded: Loaded, archived: BatchVerdict['archived']): Promise<void> {
    if (archived.length === 0) return
    const rejectedAt = new Date(this.options.now()).toISOString()
    const entries = archived
      .filter(({ record }) => !isArchived(loaded.archive, record))
      .map((entry) => ({ ...entry, rejectedAt }))
    const archive = { ...loaded.archive, records: [...loaded.archive.records, ...entries] }
    await writeJsonFile(this.rejectedPath, archive)
    loaded.archive = archive
  }

  private async scheduleRetry(loaded: Loaded): Promise<QueueFlushResult> {
    this.applyRetry(loaded.queue)
    await this.persistQueue(loaded)
    return resultOf(loaded.queue)
  }

  private applyRetry(queue: QueueFile): void {
    const { now, initialRetryMs, maxRetryMs } = this.options
    const delayMs = Math.min(maxRetryMs, initialRetryMs * 2 ** queue.retryAttempt)
    queue.retryAttempt++
    queue.nextRetryAt = new Date(now() + delayMs).toISOString()
  }

  private isWaiting({ nextRetryAt }: QueueFile): boolean {
    const { now, maxRetryMs } = this.options
    return nextRetryAt !== null && pauseLeftMs(Date.parse(nextRetryAt), now(), maxRetryMs) > 0
  }

  private async persistQueue(loaded: Loaded): Promise<void> {
    loaded.isUnsaved = true
    await writeJsonFile(this.queuePath, loaded.queue)
    loaded.isUnsaved = false
  }

  private exclusive<T>(work: (loaded: Loaded) => Promise<T>): Promise<T> {
    return sections.run(this.queuePath, async () => work((this.loaded ??= await this.load())))
  }

  private async load(): Promise<Loaded> {
    const { source, now } = this.options
    await mkdir(this.userCloudPath, { recursive: true })
    const queue = await loadQueueFile(this.queuePath, source, now())
    const archive = await loadRejectedFile(this.rejectedPath, source, now())
    return { queue, archive, isUnsaved: false }
  }
}

function firstBatch(records: readonly PrintRecordInput[], limit: number): PrintRecordInput[] {
  let bytes = 0
  const end = records
    .slice(0, limit)
    .findIndex((record) => (bytes += Buffer.byteLength(JSON.stringify(record))) > MAX_BATCH_BYTES)
  return records.slice(0, end < 0 ? limit : Math.max(1, end))
}

/** Null when it failed, for whatever reason. */
async function upload(
  uploader: Uploader,
  batch: PrintRecordInput[],
): Promise<UploadResult[] | null> {
  try {
    return [...(await uploader(structuredClone(batch))).results]
  } catch {
    return null
  }
}

function isArchived(archive: RejectedQueueFile, { id }: PrintRecordInput): boolean {
  return archive.records.some(({ record }) => record.id === id)
}

function resultOf({ records, nextRetryAt }: QueueFile): QueueFlushResult {
  return { uploaded: 0, rejected: 0, pending: records.length, deferred: false, nextRetryAt }
}
