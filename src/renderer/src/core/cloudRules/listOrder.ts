import type { DistributionSummary, TaskSummary } from '@contract/index'

type DistributionHead = Pick<DistributionSummary, 'name' | 'status' | 'updatedAt'>

/** Made at the first need: loading the collation costs the start several milliseconds. */
let nameCollator: Intl.Collator | undefined

export function sortTasks(tasks: readonly TaskSummary[]): TaskSummary[] {
  return sortNewestFirst(
    tasks,
    ({ status }) => status === 'revoked',
    ({ publishedAt }) => publishedAt,
  )
}

/** For the office's distributions and the print operators’ shared templates alike. */
export function sortByStatusAndTime<Item extends DistributionHead>(items: readonly Item[]): Item[] {
  return sortNewestFirst(
    items,
    ({ status }) => status === 'disabled',
    ({ updatedAt }) => updatedAt,
  )
}

export function compareNames(a: { name: string }, b: { name: string }): number {
  nameCollator ??= new Intl.Collator('zh-CN')
  return nameCollator.compare(a.name, b.name)
}

function sortNewestFirst<Item extends { name: string }>(
  items: readonly Item[],
  isRetired: (item: Item) => boolean,
  timeOf: (item: Item) => string,
): Item[] {
  // A time that does not parse gives NaN, which decides as little as a tie does.
  return items.toSorted(
    (a, b) =>
      Number(isRetired(a)) - Number(isRetired(b)) ||
      Date.parse(timeOf(b)) - Date.parse(timeOf(a)) ||
      compareNames(a, b),
  )
}
