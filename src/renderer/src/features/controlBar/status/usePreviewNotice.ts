import { computed } from 'vue'
import { hasVisibleAutoClearResult, type AutoClearResult } from '@/core/autoClear/autoClearResult'
import { useAutoClearApplier } from '@/stores/autoClear/autoClearApplier'
import type { PrintLog } from '@/core/document/records'
import { usePreviewRecord } from '@/stores/print/previewRecord'
import { useLastPrintBatch, type LastPrintBatch } from '@/stores/printFollowUp/lastPrintBatch'
import { usePrintLogStore } from '@/stores/printLog/printLogStore'

/** What is left to tell of a job that the preview window printed: a result, a batch or both. */
export interface PreviewNotice {
  readonly result: AutoClearResult | null
  readonly batch: LastPrintBatch | null
  /** The record of that batch. */
  readonly log: PrintLog | null
  readonly isUnrecorded: boolean
}

/** A new bar shows no earlier batch that is complete, but still what the user has not read to its end. */
export function usePreviewNotice() {
  const autoClear = useAutoClearApplier()
  const last = useLastPrintBatch()
  const printLog = usePrintLogStore()
  const record = usePreviewRecord()

  const result = computed(() => {
    const newest = autoClear.lastAutoClearResult
    const isPending =
      newest?.channel === 'preview' && newest.sequence > autoClear.dismissedPreviewAutoClearSequence
    return isPending ? newest : null
  })
  const earlier = last.hasUnreadStop ? null : last.unread
  const batch = computed(() => (last.unread === earlier ? null : last.unread))
  const log = computed(() => printLog.logs.find(({ id }) => id === batch.value?.logId) ?? null)

  return {
    previewNotice: computed((): PreviewNotice | null =>
      hasVisibleAutoClearResult(result.value) || batch.value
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
      last.unread = null
    },
  }
}
