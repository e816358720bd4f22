import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import type { PrintChannel } from '@/core/autoClear/autoClearResult'
import { onNextProject } from '../project/projectLife'
import { useProjectStore } from '../project/projectStore'

export interface LastPrintBatch {
  /** Only grows: a screen tells by it which job a batch belongs to. */
  readonly sequence: number
  readonly channel: PrintChannel
  readonly logId: string
}

/** The last finished job that has a record: its batch sheet and its scan check are on offer. */
export const useLastPrintBatch = defineStore('lastPrintBatch', () => {
  const batch = shallowRef<LastPrintBatch | null>(null)
  const direct = shallowRef<LastPrintBatch | null>(null)
  const unread = shallowRef<LastPrintBatch | null>(null)
  onNextProject(() => {
    if (!isKnown()) unread.value = null
  })

  function isKnown(): boolean {
    return useProjectStore().printLogs.some(({ id }) => id === batch.value?.logId)
  }

  function publish(channel: LastPrintBatch['channel'], logId: string): LastPrintBatch {
    batch.value = { sequence: (batch.value?.sequence ?? 0) + 1, channel, logId }
    if (channel === 'direct') direct.value = batch.value
    unread.value = channel === 'preview' ? batch.value : null
    return batch.value
  }

  return {
    batch: computed(() => batch.value),
    /** The last of the main window's own jobs: the preview may have printed since. */
    direct: computed(() => direct.value),
    /** The preview window's, until the user of this one has read how it ended. */
    unread,
    /** That one was stopped or has failed: labels are missing. */
    hasUnreadStop: computed(() =>
      useProjectStore().printLogs.some(
        ({ id, status }) => id === unread.value?.logId && status !== 'completed',
      ),
    ),
    /** Whether the open project has its record. A later version of its own project does. */
    isKnown,
    publish,
  }
})
