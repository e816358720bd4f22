import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import type { PreviewSnapshot } from '@bridge/records'
import type { PrintConfig } from '@/core/document/records'

interface PreviewPages {
  readonly show: (snapshot: PreviewSnapshot) => void
  /** Takes only where the running numbers start. */
  readonly showNumbers: (printConfig: PrintConfig) => void
  readonly isBusy: () => boolean
}

/**
 * Decides when a snapshot of the main window is shown. Edits wait for the user, who may be in the
 * middle of checking pages. Another reprint, the whole sheet after one or another project do not:
 * the start button would print something that nobody asked for. Nor do numbers that other labels
 * have used up meanwhile.
 */
export function useSnapshotInbox({ show, showNumbers, isBusy }: PreviewPages) {
  const pending = shallowRef<PreviewSnapshot | null>(null)
  /** What it has replaced is not printed any more, prices above all. */
  let latestUpdate: number | undefined
  /** Waits for the end of a job only. */
  let urgent: PreviewSnapshot | null = null
  let shown: Pick<PreviewSnapshot, 'loadId' | 'reprintId'> | null = null

  function receiveDataChanged(snapshot: PreviewSnapshot): void {
    if (mayWait(snapshot)) {
      pending.value = snapshot
      showPendingNumbers()
      return
    }
    pending.value = null
    urgent = snapshot
    latestUpdate = snapshot.productUpdates
    showUrgent()
  }

  function mayWait({ loadId, reprintId, productUpdates }: PreviewSnapshot): boolean {
    if (urgent || productUpdates !== latestUpdate) return false
    return shown !== null && shown.loadId === loadId && shown.reprintId === reprintId
  }

  function showUrgent(): void {
    if (!urgent || isBusy()) return
    shown = { loadId: urgent.loadId, reprintId: urgent.reprintId }
    show(urgent)
    urgent = null
  }

  function showPendingNumbers(): void {
    if (pending.value && !isBusy()) showNumbers(pending.value.printConfig)
  }

  function refreshPreview(): void {
    if (!pending.value || isBusy()) return
    show(pending.value)
    pending.value = null
  }

  watch(isBusy, () => {
    showUrgent()
    showPendingNumbers()
  })
  onScopeDispose(api.preview.onDataChanged(receiveDataChanged))

  return { hasDataChanged: computed(() => pending.value !== null), refreshPreview }
}
