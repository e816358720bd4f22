import type { TaskSummary } from '@contract/index'

const SEEN_KEY_PREFIX = 'velmora.cloud.seenTasks.'
const SEEN_LIMIT = 500

/** With the revision, so that a revised task is new again. */
export function taskSeenKey({ id, revision }: Pick<TaskSummary, 'id' | 'revision'>): string {
  return `${id}#${revision}`
}

export function unseenTasks(
  tasks: readonly TaskSummary[],
  seen: ReadonlySet<string> | null,
): TaskSummary[] {
  return tasks.filter((task) => task.status !== 'revoked' && !seen?.has(taskSeenKey(task)))
}

export function readSeen(userId: string): Set<string> | null {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(SEEN_KEY_PREFIX + userId) ?? 'null')
    return Array.isArray(stored) ? new Set(stored.filter((key) => typeof key === 'string')) : null
  } catch {
    return null
  }
}

export function writeSeen(userId: string, seen: ReadonlySet<string>): void {
  try {
    localStorage.setItem(SEEN_KEY_PREFIX + userId, JSON.stringify([...seen].slice(-SEEN_LIMIT)))
  } catch {
    // The marks then last as long as the page.
  }
}
