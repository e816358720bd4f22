import type { ProductSyncSummary } from '@bridge/dataSourceRecords'
import type { ProductApiClient } from '../api/productApiClient'
import { DataSourceError } from '../dataSourceError'
import type { SyncResumePoint } from './snapshotFile'
import type { MergeCounts, SnapshotStore } from './snapshotStore'

/** The file is written whole each time. */
const SAVE_EVERY_PAGES = 5
/** Against a source that pages for ever. */
const MAX_PAGES = 2000

interface SnapshotSyncOutcome {
  readonly summary: ProductSyncSummary
  /** The source had nothing new, and no row was asked for. */
  readonly skipped: boolean
}

type SyncStart = SyncResumePoint | { updatedSince: string | null; cursor: null; dataVersion: null }

interface SyncRun {
  readonly client: ProductApiClient
  readonly store: SnapshotStore
  readonly now: () => string
  readonly signal?: AbortSignal
  readonly onProgress?: (done: number, total: number | null) => void
}

/**
 * A sync that stops keeps what it merged, and the next one goes on from there. It ends with the data
 * version of its very first page: a product may change after its page was sent, and only a later sync
 * from that version on is sure to bring it.
 */
export async function syncProducts(run: SyncRun): Promise<SnapshotSyncOutcome> {
  const { client, store, now, signal } = run
  const isComplete = !store.resume && store.rowCount > 0 && store.dataVersion !== null
  const remote = isComplete ? await client.fetchVersion(signal) : null
  const needsAll = store.rowCount === 0 || (remote !== null && store.lacksSuppliersOf(remote))
  if (remote?.dataVersion === store.dataVersion && !needsAll) {
    store.lastSyncedAt = now()
    // The file lacks nothing but the time.
    await store.save().catch(() => {})
    return { summary: summaryOf(store, { added: 0, modified: 0, removed: 0 }), skipped: true }
  }

  const start = store.resume ?? {
    updatedSince: needsAll ? null : store.latestUpdatedAt,
    cursor: null,
    dataVersion: null,
  }
  const { counts, dataVersion } = await mergePages(run, start)
  store.complete(dataVersion, now(), counts)
  await saveOrFail(store)
  return { summary: summaryOf(store, counts), skipped: false }
}

async function mergePages(run: SyncRun, { updatedSince, ...start }: SyncStart) {
  const { client, store, signal, onProgress } = run
  const capture = store.dataVersion !== null
  const counts = { added: 0, modified: 0, removed: 0 }
  let { cursor, dataVersion } = start
  let [pages, done] = [0, 0]
  try {
    for (;;) {
      if (signal?.aborted) throw new DataSourceError('CANCELLED')
      const page = await client.fetchRows({ updatedSince, cursor }, signal)
      dataVersion ??= page.dataVersion
      const movesBound = page.dataVersion === dataVersion
      const { added, modified, removed } = store.apply(page.rows, { capture, movesBound })
      counts.added += added
      counts.modified += modified
      counts.removed += removed
      pages++
      done += page.rows.length
      onProgress?.(done, page.total)
      if (page.nextCursor === null) return { counts, dataVersion }
      if (page.nextCursor === cursor || pages >= MAX_PAGES) {
        throw new DataSourceError('BAD_RESPONSE', '翻页没有推进')
      }
      cursor = page.nextCursor
      store.resume = { updatedSince, cursor, dataVersion }
      if (pages % SAVE_EVERY_PAGES === 0) await saveOrFail(store)
    }
  } catch (error) {
    // The user is told what stopped the sync, not what failed after it.
    if (pages > 0) await store.save().catch(() => {})
    throw error
  }
}

function saveOrFail(store: SnapshotStore): Promise<void> {
  return store.save().catch(() => {
    throw new DataSourceError('STORAGE_FAILED')
  })
}

function summaryOf({ rowCount, dataVersion }: SnapshotStore, counts: MergeCounts) {
  return { ...counts, rowCount, dataVersion }
}
