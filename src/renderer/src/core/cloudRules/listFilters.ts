/*
 * Narrows the cloud lists by a search text and, for some, by status or preset. Each filter builds
 * one predicate from the query with `searchFor` and runs it over the items, joining the other
 * conditions with "and". The result is a new array in the order of the input.
 */
import type { DistributionSummary, TaskSummary, UserSummary } from '@contract/index'

export type StatusFilter = 'all' | 'active' | 'disabled'

export function filterTasks(tasks: readonly TaskSummary[], query: string): TaskSummary[] {
  const matches = searchFor(query)
  return tasks.filter((task) => matches(task.name, task.templateName, task.datasetName))
}

export function filterSharedTemplates<Item extends { name: string }>(
  items: readonly Item[],
  query: string,
): Item[] {
  const matches = searchFor(query)
  return items.filter(({ name }) => matches(name))
}

export function filterDistributions(
  distributions: readonly DistributionSummary[],
  query: string,
  status: StatusFilter,
): DistributionSummary[] {
  const matches = searchFor(query)
  return distributions.filter(
    (item) => hasStatus(item, status) && matches(item.name, item.templateName, item.datasetName),
  )
}

/** An empty `presetId` stands for any preset. */
export function filterPermissionUsers(
  users: readonly UserSummary[],
  query: string,
  status: StatusFilter,
  presetId: string,
): UserSummary[] {
  const matches = searchFor(query)
  return users.filter(
    (user) =>
      hasStatus(user, status) &&
      (presetId === '' || user.preset?.id === presetId) &&
      matches(user.loginName, user.displayName),
  )
}

/** Answers whether any of the fields holds the query, whatever its case and surrounding blanks. */
function searchFor(query: string): (...fields: string[]) => boolean {
  // A blank query becomes the empty string, which every text includes, so the search then lets all
  // items through.
  const needle = query.trim().toLocaleLowerCase()
  // Fields are tested one by one, so a query that spans the end of one and the start of the next
  // finds nothing.
  return (...fields) => fields.some((field) => field.toLocaleLowerCase().includes(needle))
}

function hasStatus(item: { status: string }, status: StatusFilter): boolean {
  return status === 'all' || item.status === status
}
