/*
 * Folds one page of a sync pull into the lists of tasks and shared templates, and works out which
 * events the page causes. Each merge returns a new list with its events and leaves its arguments
 * as they were. The list grows from `current`, while the events are judged against `known`, so the
 * two may differ within a pull.
 */
import { isDeepStrictEqual } from 'node:util'
import type { CloudSharedTemplateEvent, CloudTaskEvent } from '@bridge/cloud/cloudState'
import type { SharedTemplateSummary, SyncChangesResponse, TaskSummary } from '@contract/index'

/** Events compare with what was known before the pull, not with its earlier pages. */

export function mergeTaskChanges(
  current: readonly TaskSummary[],
  page: Pick<SyncChangesResponse, 'tasks' | 'removedTaskIds'>,
  known: ReadonlyMap<string, TaskSummary>,
) {
  const events = page.tasks.flatMap((task): CloudTaskEvent[] => {
    const kind = taskChange(known.get(task.id), task)
    return kind ? [{ kind, taskId: task.id, revision: task.revision }] : []
  })
  return { tasks: merged([...current, ...page.tasks], page.removedTaskIds), events }
}

export function mergeDistributionChanges(
  current: readonly SharedTemplateSummary[],
  page: Pick<SyncChangesResponse, 'distributions' | 'removedDistributionIds'>,
  known: ReadonlyMap<string, SharedTemplateSummary>,
) {
  const { distributions: changed = [], removedDistributionIds = [] } = page
  const listed = [...current, ...changed]
  const listedIds = new Set(listed.map(({ id }) => id))
  const events = changed.flatMap((summary) =>
    sharedChanges(known.get(summary.id), summary).map((kind) => sharedEvent(kind, summary)),
  )
  // `delete` answers true once per id, so an id that is named twice gives one event. A template
  // that came and went within the pull was not known before: it leaves the list without an event.
  for (const id of removedDistributionIds) {
    const before = known.get(id)
    if (listedIds.delete(id) && before) events.push(sharedEvent('removed', before))
  }
  return { distributions: merged(listed, removedDistributionIds), events }
}

export function sharedEvent(
  kind: CloudSharedTemplateEvent['kind'],
  { id, revision }: SharedTemplateSummary,
): CloudSharedTemplateEvent {
  return { kind, distributionId: id, revision }
}

/**
 * With a repeated id the last item counts, but it keeps the first one's position in the map.
 */
export function byId<Item extends { id: string }>(items: readonly Item[]): Map<string, Item> {
  return new Map(items.map((item) => [item.id, item]))
}

/**
 * One event at most. A task that is revoked and goes from revision 1 to 2 is only 'revoked'; one
 * first seen when no longer active gives none.
 */
function taskChange(before: TaskSummary | undefined, task: TaskSummary) {
  if (!before) return task.status === 'active' ? 'created' : null
  if (task.status === 'revoked' && before.status !== 'revoked') return 'revoked'
  return task.revision > before.revision ? 'revised' : null
}

/**
 * May give two events: from disabled at revision 3 to active at 4 is 'enabled' and 'revised'.
 * Limits that changed along with a higher revision are not reported separately.
 */
function sharedChanges(before: SharedTemplateSummary | undefined, summary: SharedTemplateSummary) {
  const kinds: CloudSharedTemplateEvent['kind'][] = []
  if (!before) {
    if (summary.status === 'active') kinds.push('received')
    return kinds
  }
  if (summary.status !== before.status)
    kinds.push(summary.status === 'disabled' ? 'disabled' : 'enabled')
  if (summary.revision > before.revision) kinds.push('revised')
  else if (!isDeepStrictEqual(summary.limits, before.limits)) kinds.push('limits_changed')
  return kinds
}

/** Of two items with one id the later takes the place of the earlier. Newest first. */
export function merged<Item extends { id: string; updatedAt: string }>(
  items: readonly Item[],
  removedIds: readonly string[] = [],
): Item[] {
  const kept = byId(items)
  for (const id of removedIds) kept.delete(id)
  // Compares the times as text, which needs one format throughout. If `a` is later, 0 - 1 puts it
  // first; equal times give 0 and keep the map's order.
  return [...kept.values()].toSorted(
    (a, b) => Number(a.updatedAt < b.updatedAt) - Number(a.updatedAt > b.updatedAt),
  )
}
