import { computed, ref } from 'vue'
import { hasVisibleAutoClearResult, type AutoClearResult } from '@/core/autoClear/autoClearResult'
import { useAutoClearApplier } from '@/stores/autoClear/autoClearApplier'
import type { PrintLog } from '@/core/document/records'
import { usePreviewRecord } from '@/stores/print/previewRecord'
import { useLastPrintBatch, type LastPrintBatch } from '@/stores/printFollowUp/lastPrintBatch'
import { usePrintLogStore } from '@/stores/printLog/printLogStore'
import { onNextProject } from '@/stores/project/projectLife'

/** What is left to tell of a job that the preview window printed: a result, a batch or both. */
export interface PreviewNotice {
  readonly result: AutoClearResult | null
  readonly batch: LastPrintBatch | null
  /** The record of that batch. */
  readonly log: PrintLog | null
  readonly isUnrecorded: boolean
}

/** A new bar shows no earlier batch, but still a result that the user has not seen to its end. */
export function usePreviewNotice() {
  const autoClear = useAutoClearApplier()
  const last = useLastPrintBatch()
  const printLog = usePrintLogStore()
  const record = usePreviewRecord()
  const dismissedBatchSequence = ref(last.batch?.sequence ?? 0)
  onNextProject(() => (dismissedBatchSequence.value = last.batch?.sequence ?? 0))

  const result = computed(() => {
    const newest = pending(
      autoClear.lastAutoClearResult,
      autoClear.dismissedPreviewAutoClearSequence,
    )
    return hasVisibleAutoClearResult(newest) ? newest : null
  })
  const batch = computed(() => pending(last.batch, dismissedBatchSequence.value))
  const log = computed(() => printLog.logs.find(({ id }) => id === batch.value?.logId) ?? null)

  return {
    previewNotice: computed((): PreviewNotice | null =>
      result.value || batch.value
        ? {
            result: result.value,
            batch: batch.value,
            log: log.value,
            isUnrecorded: record.isMissing,
          }
        : null,
    ),
    dismissPreviewNotice(notice: PreviewNotice): void {
      if (notice.result) autoClear.markPreviewAutoClearDismissed(notice.result.sequence)
      if (notice.batch) dismissedBatchSequence.value = notice.batch.sequence
    },
  }
}

function pending<News extends AutoClearResult | LastPrintBatch>(
  news: News | null,
  dismissedSequence: number,
): News | null {
  return news?.channel === 'preview' && news.sequence > dismissedSequence ? news : null
}
