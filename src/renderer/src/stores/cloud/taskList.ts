import { computed, shallowRef } from 'vue'
import type { CloudState } from '@bridge/cloud/cloudState'
import { latestList } from './latestList'
import { readSeen, taskSeenKey, unseenTasks, writeSeen } from './seenTasks'

/** The tasks of whoever is signed in, and which of them that user has seen. */
export function taskList(isListOpen: () => boolean) {
  const list = latestList('读取专业版任务列表失败', () => api.cloud.listTasks())
  const seen = shallowRef<ReadonlySet<string> | null>(null)
  /** Seen already, but shown as new for as long as the list stays open. */
  const newInList = shallowRef<ReadonlySet<string>>(new Set())
  let currentUserId: string | null = null
  let lastSyncedAt: string | null = null

  const unseen = computed(() => unseenTasks(list.items.value, seen.value))

  function followState(state: CloudState): void {
    const userId = state.session?.user.id ?? null
    const hasSynced = state.lastSyncedAt !== lastSyncedAt
    // An open list counts what is printed meanwhile.
    if (userId === currentUserId && !hasSynced && !isListOpen()) return
    lastSyncedAt = state.lastSyncedAt
    if (userId !== currentUserId) {
      currentUserId = userId
      seen.value = userId === null ? null : readSeen(userId)
      list.clear()
    }
    if (userId !== null) void refreshTasks()
  }

  async function refreshTasks(): Promise<void> {
    if ((await list.refresh()) && isListOpen()) markTasksSeen()
  }

  function markTasksSeen(): void {
    if (currentUserId === null) return
    if (isListOpen()) {
      newInList.value = new Set([...newInList.value, ...unseen.value.map(taskSeenKey)])
    }
    seen.value = new Set([...(seen.value ?? []), ...list.items.value.map(taskSeenKey)])
    writeSeen(currentUserId, seen.value)
  }

  function noteListOpened(): void {
    newInList.value = new Set()
    markTasksSeen()
    void refreshTasks()
  }

  return {
    followState,
    noteListOpened,
    tasks: computed(() => list.items.value),
    tasksLoaded: computed(() => list.loaded.value),
    tasksError: computed(() => list.errorCode.value),
    unseenCount: computed(() => unseen.value.length),
    newInList: computed(() => newInList.value),
    refreshTasks,
  }
}
