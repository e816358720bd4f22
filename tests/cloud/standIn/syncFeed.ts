import { randomUUID } from 'node:crypto'
import {
  taskSummarySchema,
  type SharedTemplateSummary,
  type SyncChangesResponse,
  type TaskSummary,
} from '@contract/index'
import { sharedTemplatesOf } from './distributionRoutes'
import type { Call } from './routeHandlers'
import { tasksSeenBy } from './taskRoutes'
import { sessionOf } from './teams'

/** What the holder of a cursor has been told: the text of each item, by its id. */
type Told = Map<string, { kind: 'task' | 'shared'; text: string }>

/** A page is the difference to what its cursor has been told, so no change can go unannounced. */
export class SyncFeed {
  /** Pages are never longer, whatever the client asks for. */
  pageSize = Infinity
  readonly #cursors = new Map<string, Told>()

  /** Every cursor that was handed out is worthless now. */
  reset(): void {
    this.#cursors.clear()
  }

  page({ team, user, query }: Call<'syncChanges'>): SyncChangesResponse {
    const before = query.cursor === undefined ? new Map() : this.#cursors.get(query.cursor)
    const told: Told = new Map(before)
    const page = {
      tasks: [] as TaskSummary[],
      distributions: [] as SharedTemplateSummary[],
      removedTaskIds: [] as string[],
      removedDistributionIds: [] as string[],
    }
    const items = [
      ...tasksSeenBy(team, user).map((task) => taskSummarySchema.parse(task)),
      ...sharedTemplatesOf(team, user),
    ]
    const changed = before
      ? items.filter((item) => told.get(item.id)?.text !== JSON.stringify(item))
      : []
    const seenIds = new Set(items.map(({ id }) => id))
    const removed = [...told].filter(([id]) => !seenIds.has(id))
    const limit = Math.min(query.limit, this.pageSize)

    for (const [id, { kind }] of removed.slice(0, limit)) {
      page[kind === 'task' ? 'removedTaskIds' : 'removedDistributionIds'].push(id)
      told.delete(id)
    }
    for (const item of changed.slice(0, Math.max(0, limit - removed.length))) {
      if ('limits' in item) page.distributions.push(item)
      else page.tasks.push(item)
      told.set(item.id, { kind: 'limits' in item ? 'shared' : 'task', text: JSON.stringify(item) })
    }
    const nextCursor = randomUUID()
    this.#cursors.set(nextCursor, told)
    return {
      ...page,
      nextCursor,
      hasMore: removed.length + changed.length > limit,
      resetRequired: !before,
      session: sessionOf(team, user),
    }
  }
}
