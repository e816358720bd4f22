import { z } from 'zod'
import { isRecord } from '@/core/document/jsonRecord'
import { isPositiveInteger } from '@bridge/checks/cloudPayloads'
import {
  sharedTemplateSummarySchema,
  taskSummarySchema,
  type SharedTemplateSummary,
  type TaskSummary,
} from '@contract/index'

/**
 * When something has happened since the last sync. Only the service knows the time, and the next
 * sync enters it: what a wrong clock says would throw away a working copy that was just opened.
 */
const SINCE_LAST_SYNC = '9999-12-31T23:59:59.999Z'

const positiveInteger = z.int().min(1)
const time = z.string().refine((text) => !Number.isNaN(Date.parse(text)))

/** Keeps the entries that pass and drops the others. */
function mapOf<Entry extends z.ZodType>(entry: Entry, keyPattern = /^/) {
  return z
    .unknown()
    .optional()
    .transform((map) => {
      const entries = Object.entries(isRecord(map) ? map : {}).flatMap(([key, value]) => {
        const parsed = entry.safeParse(value)
        return parsed.success && keyPattern.test(key) ? [[key, parsed.data] as const] : []
      })
      return Object.fromEntries(entries)
    })
}

const taskLocalSchema = z.object({
  cachedRevisions: z
    .array(z.unknown())
    .catch([])
    .transform((list) => list.filter(isPositiveInteger)),
  lastOpenedAt: z.string().nullable().catch(null),
  /** With the labels printed here, for as long as the service's figure may lack them. */
  printedPieces: positiveInteger.optional().catch(undefined),
})

const sharedRevisionSchema = z.object({
  cachedAt: time,
  lastOpenedAt: time.nullable().catch(null),
  /** When the user moved on to a newer revision: the cleanup counts from it. */
  switchedAt: time.nullable().catch(null),
})

const sharedLocalSchema = z.object({
  revisions: mapOf(sharedRevisionSchema, /^[1-9]\d*$/),
  lastOpenedRevision: positiveInteger.nullable().catch(null),
})

const syncFileSchema = z.object({
  version: z.literal(1),
  /** Null: the next pull lists everything. */
  cursor: z.string().nullable(),
  lastSyncedAt: z.string().nullable(),
  tasks: z.array(taskSummarySchema),
  local: mapOf(taskLocalSchema),
  distributions: z.array(sharedTemplateSummarySchema),
  sharedLocal: mapOf(sharedLocalSchema),
  /** The highest revision that the user has seen. */
  sharedSeen: mapOf(positiveInteger),
  /** When a shared template left the list. */
  sharedRemoved: mapOf(time),
  permissionVersion: positiveInteger.nullable().catch(null),
})

/** What an account last learned from the service, and what this computer did with it. */
export type SyncFile = z.output<typeof syncFileSchema>

export function emptySyncFile(): SyncFile {
  return {
    version: 1,
    cursor: null,
    lastSyncedAt: null,
    tasks: [],
    local: {},
    distributions: [],
    sharedLocal: {},
    sharedSeen: {},
    sharedRemoved: {},
    permissionVersion: null,
  }
}

export function parseSyncFile(value: unknown): SyncFile | null {
  if (!isRecord(value) || !isRecord(value.local)) return null
  if (Array.isArray(value.distributions)) return syncFileSchema.safeParse(value).data ?? null
  // Older versions knew no shared templates: their cursor has passed them by.
  const older = syncFileSchema.safeParse({ ...value, distributions: [] }).data
  return older ? { ...older, cursor: null } : null
}

/** Answers the task's entry. */
export function noteTaskCached(file: SyncFile, taskId: string, revision: number) {
  const entry = localOf(file, taskId)
  if (!entry.cachedRevisions.includes(revision)) entry.cachedRevisions.push(revision)
  return entry
}

function localOf({ local }: SyncFile, taskId: string) {
  return (local[taskId] ??= { cachedRevisions: [], lastOpenedAt: null })
}

export function countPrinted(file: SyncFile, taskId: string, pieces: number): void {
  const task = shownTasks(file).find(({ id }) => id === taskId)
  if (task && pieces > 0) localOf(file, taskId).printedPieces = task.printedPieces + pieces
}

/**
 * What was printed here counts at once, also offline. The higher figure holds, not the sum: nobody
 * knows which of the labels the service has counted by now.
 */
export function shownTasks({ tasks, local }: Pick<SyncFile, 'tasks' | 'local'>): TaskSummary[] {
  return tasks.map((task) => {
    const { printedPieces = 0 } = local[task.id] ?? {}
    if (printedPieces <= task.printedPieces) return task
    const isComplete = task.plannedPieces !== null && printedPieces >= task.plannedPieces
    const displayStatus = isComplete ? 'completed' : 'in_progress'
    return { ...task, printedPieces, ...(task.status === 'active' && { displayStatus }) }
  })
}

export function noteSharedCached({ sharedLocal }: SyncFile, id: string, revision: number) {
  const entry = (sharedLocal[id] ??= { revisions: {}, lastOpenedRevision: null })
  const record = (entry.revisions[revision] ??= {
    cachedAt: SINCE_LAST_SYNC,
    lastOpenedAt: null,
    switchedAt: null,
  })
  return { entry, record }
}

/** Opening any revision counts as having seen the latest. */
export function markSharedOpened(
  file: SyncFile,
  summary: SharedTemplateSummary,
  revision: number,
): void {
  const { entry, record } = noteSharedCached(file, summary.id, revision)
  record.lastOpenedAt = SINCE_LAST_SYNC
  record.switchedAt = null
  for (const [number, other] of Object.entries(entry.revisions)) {
    if (Number(number) < revision) other.switchedAt ??= SINCE_LAST_SYNC
  }
  entry.lastOpenedRevision = revision
  file.sharedSeen[summary.id] = Math.max(file.sharedSeen[summary.id] ?? 0, summary.revision)
}

export function enterServiceTime({ sharedLocal }: SyncFile, serviceTime: string): void {
  const entered = <Noted extends string | null>(noted: Noted) =>
    noted === SINCE_LAST_SYNC ? serviceTime : noted
  for (const { revisions } of Object.values(sharedLocal)) {
    for (const record of Object.values(revisions)) {
      record.cachedAt = entered(record.cachedAt)
      record.lastOpenedAt = entered(record.lastOpenedAt)
      record.switchedAt = entered(record.switchedAt)
    }
  }
}

export function isSharedUnseen({ sharedSeen }: SyncFile, summary: SharedTemplateSummary): boolean {
  return summary.status === 'active' && (sharedSeen[summary.id] ?? 0) < summary.revision
}
