import { computed, ref, watch } from 'vue'
import type { PrintChannel } from '@/core/autoClear/autoClearResult'
import type { PrintJobState } from '@/core/printJobs/printStateMachine'

/** The newest of the page's numbered results, if it is the direct job's that is on show. */
export function useJobNews<News extends { channel: PrintChannel; sequence: number }>(
  newest: () => News | null,
  state: () => PrintJobState,
) {
  const floor = ref(0)
  watch(
    () => state() === 'printing' || state() === 'paused',
    (isRunning) => {
      if (isRunning) floor.value = newest()?.sequence ?? 0
    },
    { immediate: true },
  )
  return computed(() => {
    const news = newest()
    return news?.channel === 'direct' && news.sequence > floor.value ? news : null
  })
}
