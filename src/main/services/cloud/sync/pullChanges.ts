import type { CloudSharedTemplateEvent, CloudTaskEvent } from '@bridge/cloud/cloudState'
import type { SyncChangesResponse, TaskSummary } from '@contract/index'
import { CloudRequestError } from '../http/cloudRequestError'
import {
  byId,
  merged,
  mergeDistributionChanges,
  mergeTaskChanges,
  sharedEvent,
} from './mergeChanges'
import { enterServiceTime, type SyncFile } from './syncFile'
import type { SyncEngineOptions, SyncTransport } from './syncOptions'

const MAX_PAGES = 50

/** For so long a shared template that was taken away is told from one that never came. */
const TOMBSTONE_MS = 30 * 24 * 60 * 60_000

/** What a pull has gathered, with the page that came last. */
interface Listing extends Pick<SyncFile, 'cursor' | 'tasks' | 'distributions'> {
  /** It began without a cursor: what it does not list is gone. */
  isFull: boolean
  taskEvents: CloudTaskEvent[]
  sharedEvents: CloudSharedTemplateEvent[]
  page: SyncChangesResponse
}

const NOTHING: Omit<Listing, 'page'> = {
  cursor: null,
  tasks: [],
  distributions: [],
  isFull: true,
  taskEvents: [],
  sharedEvents: [],
}

/** Saves what the change feed lists, then tells the news. Answers the service's time. */
export async function pullChanges(
  options: SyncEngineOptions,
  pageArrived: () => void,
): Promise<string> {
  const { store, queue } = options.files
  const before = await store.snapshot()
  const isAllSent = (await queue.pendingCount().catch(() => 0)) === 0
  const { cursor, tasks, distributions } = before
  const isFirst = cursor === null && tasks.length === 0 && distributions.length === 0
  let last: Listing | null = null
  for await (const listing of listings(options.transport, before, isFirst, pageArrived)) {
    await options.beforeChanges({ ...listing, session: listing.page.session })
    const { tasks: saved } = last ?? before
    await store.update((file) => {
      saveListing(file, listing, saved)
      if (isAllSent && !listing.page.hasMore) forgetCounted(file, before)
    })
    last = listing
  }
  if (!last) throw new CloudRequestError('INTERNAL_ERROR', '服务端没有列完就要求重置')
  const { session } = last.page
  await options.onSession(session)
  // To a first sync everything is new, and nothing is news.
  if (!isFirst) {
    for (const event of last.taskEvents) options.onTaskEvent(event)
    for (const event of last.sharedEvents) options.onSharedEvent(event)
  }
  return session.serverTime
}

/** Each may take the place of what is known. What 50 pages leave over, the next pull gets. */
async function* listings(
  transport: SyncTransport,
  before: SyncFile,
  isFirst: boolean,
  pageArrived: () => void,
): AsyncGenerator<Listing> {
  const { cursor, tasks, distributions } = before
  let { permissionVersion } = before
  let gathered =
    cursor === null ? NOTHING : { ...NOTHING, cursor, tasks, distributions, isFull: false }
  for (let pagesLeft = MAX_PAGES; pagesLeft > 0; pagesLeft--) {
    const page = await transport.syncChanges(gathered.cursor)
    pageArrived()
    const { version = permissionVersion } = page.session.permissions ?? {}
    // Other rights show other things, of which the feed says nothing.
    const haveRightsChanged = permissionVersion !== null && version !== permissionVersion
    permissionVersion = version
    if (page.resetRequired || (haveRightsChanged && !gathered.isFull)) {
      if (gathered.cursor === null)
        throw new CloudRequestError('INTERNAL_ERROR', '服务端在全量同步时仍要求重置')
      gathered = NOTHING
      continue
    }
    const listing = (gathered = withPage(gathered, page, before))
    // The known tasks stay until the new listing is whole: the user may be printing one of them.
    if (!listing.isFull || isFirst || !page.hasMore || pagesLeft === 1) yield listing
    if (!page.hasMore) return
  }
}

function withPage(
  listing: Omit<Listing, 'page'>,
  page: SyncChangesResponse,
  before: SyncFile,
): Listing {
  const { tasks, events } = mergeTaskChanges(listing.tasks, page, byId(before.tasks))
  const shared = mergeDistributionChanges(listing.distributions, page, byId(before.distributions))
  const next = {
    page,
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
function saveListing(file: SyncFile, listing: Listing, saved: readonly TaskSummary[]): void {
  const { session, hasMore } = listing.page
  const { serverTime, permissions } = session
  file.cursor = listing.cursor
  const [savedTasks, listedTasks] = [byId(saved), byId(listing.tasks)]
  // What was published from here while the pull ran stays in the list.
  const published = file.tasks.filter(
    ({ id, updatedAt }) =>
      savedTasks.get(id)?.updatedAt !== updatedAt &&
      (listedTasks.get(id)?.updatedAt ?? '') < updatedAt,
  )
  file.tasks = merged([...listing.tasks, ...published])
  file.distributions = listing.distributions
  file.permissionVersion = permissions?.version ?? file.permissionVersion
  enterServiceTime(file, serverTime)
  for (const id of removedIds(listing)) file.sharedRemoved[id] = serverTime
  const listed = byId(file.distributions)
  keepOnly(
    file.sharedRemoved,
    (id, removedAt) =>
      !listed.has(id) && Date.parse(serverTime) - Date.parse(removedAt) < TOMBSTONE_MS,
  )
  // Before the end of a listing, an item may only not have come yet.
  if (!hasMore) forgetUnlisted(file)
}

/** The service had all records before the pull began: its figures hold them. */
function forgetCounted({ local }: SyncFile, before: SyncFile): void {
  for (const [id, entry] of Object.entries(local)) {
    // Another figure is that of labels printed since.
    if (entry.printedPieces === before.local[id]?.printedPieces) delete entry.printedPieces
  }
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
