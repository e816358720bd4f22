import { rename, writeFile } from 'node:fs/promises'
import {
  legacyPrintRecordInputSchema,
  sourcedPrintRecordInputSchema,
  type PrintRecordInput,
} from '@contract/index'
import { isRecord, parseJson } from '@/core/document/jsonRecord'
import { readTextIfPresent, writeJsonFile } from '../storage/stateFiles'

/** Each has files of its own, so that the tasks' keep the shape that older desktops read. */
export type QueueSource = 'task' | 'distribution'

/** Members that this version does not know are written back. */
export interface QueueFile {
  version: 1
  /** Failed uploads in a row. */
  retryAttempt: number
  nextRetryAt: string | null
  /** Oldest first. */
  records: PrintRecordInput[]
  /** How often the service has rejected a queued record, by its id. */
  rejections?: Record<string, number>
}

export interface RejectedQueueFile {
  version: 1
  records: RejectedRecord[]
}

interface RejectedRecord {
  record: PrintRecordInput
  code: string
  rejectedAt: string
}

/** A checked copy, or null for what does not belong into that queue. */
export function checkRecord(source: QueueSource, value: unknown): PrintRecordInput | null {
  if (source === 'task') return legacyPrintRecordInputSchema.safeParse(value).data ?? null
  const record = sourcedPrintRecordInputSchema.safeParse(value).data
  return record?.source.kind === 'distribution' ? record : null
}

/** What cannot be read is set aside: a damaged file must never stop later records. */
export async function loadQueueFile(
  path: string,
  source: QueueSource,
  now: number,
): Promise<QueueFile> {
  const stored = await readOrQuarantine(path, isQueueShaped, now)
  if (!stored) return { version: 1, retryAttempt: 0, nextRetryAt: null, records: [] }

  const checked = stored.records.map((record) => checkRecord(source, record))
  const invalid = stored.records.filter((_, index) => checked[index] === null)
  const queue = {
    ...stored,
    records: checked.filter((record) => record !== null),
    rejections: readRejections(stored.rejections),
  }
  if (invalid.length > 0) {
    await writeFile(quarantinePath(path, 'invalid', now), JSON.stringify(invalid, null, 2))
    await writeJsonFile(path, queue)
  }
  return queue
}

export async function loadRejectedFile(
  path: string,
  source: QueueSource,
  now: number,
): Promise<RejectedQueueFile> {
  const isEntry = (entry: unknown) =>
    isRecord(entry) && typeof entry.code === 'string' && checkRecord(source, entry.record) !== null
  const isArchive = (value: unknown): value is RejectedQueueFile =>
    isRecord(value) &&
    value.version === 1 &&
    Array.isArray(value.records) &&
    value.records.every(isEntry)
  return (await readOrQuarantine(path, isArchive, now)) ?? { version: 1, records: [] }
}

async function readOrQuarantine<File>(
  path: string,
  isShaped: (value: unknown) => value is File,
  now: number,
): Promise<File | null> {
  const text = await readTextIfPresent(path)
  if (text === null) return null
  const value = parseJson(text)
  if (isShaped(value)) return value
  await rename(path, quarantinePath(path, 'corrupt', now))
  return null
}

function quarantinePath(path: string, reason: 'corrupt' | 'invalid', now: number): string {
  return `${path}.${reason}-${new Date(now).toISOString().replace(/[:.]/g, '-')}`
}

type UncheckedQueue = Omit<QueueFile, 'records' | 'rejections'> & {
  records: unknown[]
  rejections?: unknown
}

function isQueueShaped(value: unknown): value is UncheckedQueue {
  if (!isRecord(value) || value.version !== 1 || !Array.isArray(value.records)) return false
  const { retryAttempt, nextRetryAt } = value
  const isTime = typeof nextRetryAt === 'string' && !Number.isNaN(Date.parse(nextRetryAt))
  return (
    Number.isInteger(retryAttempt) && Number(retryAttempt) >= 0 && (nextRetryAt === null || isTime)
  )
}

function readRejections(value: unknown): Record<string, number> {
  const entries = isRecord(value) ? Object.entries(value) : []
  return Object.fromEntries(
    entries.filter((entry): entry is [string, number] => Number.isInteger(entry[1])),
  )
}
