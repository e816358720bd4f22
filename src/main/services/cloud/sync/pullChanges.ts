import type { CloudSharedTemplateEvent, CloudTaskEvent } from '@bridge/cloud/cloudState'
import type { SyncChangesResponse } from '@contract/index'
import { CloudRequestError } from '../http/cloudRequestError'
import { byId, mergeDistributionChanges, mergeTaskChanges, sharedEvent } from './mergeChanges'
import { enterServiceTime, type SyncFile } from './syncFile'
import type { SyncEngineOptions } from './syncOptions'

const MAX_PAGES = 50

/** For so long a shared template that was taken away is told from one that never came. */
const TOMBSTONE_MS = 30 * 24 * 60 * 60_000

/** What a pull has gathered so far. */
interface Listing extends Pick<SyncFile, 'cursor' | 'tasks' | 'distributions'> {
  /** It began without a cursor: what it does not list is gone. */
  isFull: boolean
  taskEvents: CloudTaskEvent[]
  sharedEvents: CloudSharedTemplateEvent[]
}

/**
 * Reads the change feed and saves each page. What 50 pages leave over, the next pull gets. Answers
 * the service's time.
 */
export async function pullChanges(
  options: SyncEngineOptions,
  pageArrived: () => void,
): Promise<string> {
  const { files, transport } = options
  const before = await files.store.snapshot()
  const { cursor, tasks, distributions } = before
  const isFirst = cursor === null && tasks.length === 0 && distributions.length === 0
  let listing =
    cursor === null
      ? fullListing()
      : { ...fullListing(), cursor, tasks, distributions, isFull: false }
  let { permissionVersion } = before
  let requests = 0
  let page: SyncChangesResponse
  let isOver = false
  do {
    page = await transport.syncChanges(listing.cursor)
    pageArrived()
    const version = page.session.permissions?.version ?? permissionVersion
    // Other rights show other things, of which the feed says nothing.
    const haveRightsChanged = permissionVersion !== null && version !== permissionVersion
    permissionVersion = version
    if (page.resetRequired || (haveRightsChanged && !listing.isFull)) {
      if (listing.cursor === null)
        throw new CloudRequestError('INTERNAL_ERROR', '服务端在全量同步时仍要求重置')
      listing = fullListing()
      continue
    }
    const next = (listing = withPage(listing, page, before))
    const { serverTime } = page.session
    const isLast = (isOver = !page.hasMore)
    // The known tasks stay until the new listing is whole: the user may be printing one of them.
    const replacesKnown = listing.isFull && !isFirst
    if (replacesKnown && !isLast && requests < MAX_PAGES - 1) continue
    const { session } = page
    await options.beforeChanges({ ...next, session })
    await files.store.update((file) => {
      saveSyncPage(file, next, serverTime)
      file.permissionVersion = version
      // Before the end of a listing, an item may only not have come yet.
      if (isLast) forgetUnlisted(file)
    })
  } while (!isOver && ++requests < MAX_PAGES)

  await options.onSession(page.session)
  // To a first sync everything is new, and nothing is news.
  if (!isFirst) {
    for (const event of listing.taskEvents) options.onTaskEvent(event)
    for (const event of listing.sharedEvents) options.onSharedEvent(event)
  }
  return page.session.serverTime
}

function fullListing(): Listing {
  return {
    cursor: null,
    tasks: [],
    distributions: [],
    isFull: true,
    taskEvents: [],
    sharedEvents: [],
  }
}

function withPage(listing: Listing, page: SyncChangesResponse, before: SyncFile): Listing {
  const { tasks, events } = mergeTaskChanges(listing.tasks, page, byId(before.tasks))
  const shared = mergeDistributionChanges(listing.distributions, page, byId(before.distributions))
  const next = {
    cursor: page.nextCursor,
    tasks,
    distributions: shared.distributions,
    isFull: listing.isFull,
    taskEvents: [...listing.taskEvents, ...events],
    sharedEvents: [...listing.sharedEvents, ...shared.events],
  }
  if (listing.isFull && !page.hasMore) {
    const accounted = new Set([...next.distributions.map(({ id }) => id), ...removedIds(next)])
    const vanished = before.distributions.filter(({ id }) => !accounted.has(id))
    next.sharedEvents.push(...vanished.map((summary) => sharedEvent('removed', summary)))
  }
  return next
}

/** Cursor and lists change in one write: after a crash the pull goes on where they agree. */
function saveSyncPage(file: SyncFile, listing: Listing, serviceTime: string): void {
  file.cursor = listing.cursor
  file.tasks = listing.tasks
  file.distributions = listing.distributions
  enterServiceTime(file, serviceTime)
  for (const id of removedIds(listing)) file.sharedRemoved[id] = serviceTime
  const listed = byId(file.distributions)
  keepOnly(
    file.sharedRemoved,
    (id, removedAt) =>
      !listed.has(id) && Date.parse(serviceTime) - Date.parse(removedAt) < TOMBSTONE_MS,
  )
}

function forgetUnlisted(file: SyncFile): void {
  const tasks = byId(file.tasks)
  const distributions = byId(file.distributions)
  const isKnownShared = (id: string) => distributions.has(id) || id in file.sharedRemoved
  keepOnly(file.local, (id) => tasks.has(id))
  keepOnly(file.sharedLocal, isKnownShared)
  keepOnly(file.sharedSeen, isKnownShared)
}

function removedIds({ sharedEvents }: Listing): string[] {
  return sharedEvents.filter(({ kind }) => kind === 'removed').map((event) => event.distributionId)
}

function keepOnly<Value>(
  map: Record<string, Value>,
  isKept: (id: string, value: Value) => boolean,
): void {
  for (const [id, value] of Object.entries(map)) if (!isKept(id, value)) delete map[id]
}
