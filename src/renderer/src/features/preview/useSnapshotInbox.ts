import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import type { PreviewSnapshot } from '@bridge/records'
import type { PrintConfig } from '@/core/document/records'

/** What has come since the press of the start button, and its user has not seen. */
export type StartNews = 'numbers' | 'labels' | null

interface PreviewPages {
  readonly show: (snapshot: PreviewSnapshot) => void
  /** Takes only where the running numbers start. False: they started there already. */
  readonly showNumbers: (printConfig: PrintConfig) => boolean
  /** Takes only how many labels are left to print. */
  readonly showQuantities: (snapshot: PreviewSnapshot) => void
  /** Whether it would change nothing. */
  readonly isShown: (snapshot: PreviewSnapshot) => boolean
  /** Takes the result of the last job off the pages, unless that was for the same labels. */
  readonly leaveResult: (next: PreviewSnapshot) => void
  readonly isBusy: () => boolean
}

/**
 * Decides when a snapshot of the main window is shown. Edits wait for the user, who may be in the
 * middle of checking pages. What he opens the preview for anew and another project do not: the start
 * button would print something that nobody asked for. Nor do the numbers and quantities that a job
 * has used up meanwhile.
 */
export function useSnapshotInbox(pages: PreviewPages) {
  const { show, showNumbers, showQuantities, isShown, leaveResult, isBusy } = pages
  const pending = shallowRef<PreviewSnapshot | null>(null)
  /** What it has replaced is not printed any more, prices above all. */
  let latestUpdate: number | undefined
  /** Waits for the end of a job only. */
  let urgent: PreviewSnapshot | null = null
  let shown: ReturnType<typeof factsOf> | null = null

  function receiveDataChanged(snapshot: PreviewSnapshot): void {
    if (mayWait(snapshot)) {
      pending.value = snapshot
      showUsedUp()
      return
    }
    const isOpenedAnew = snapshot.openings !== (urgent ?? shown)?.openings
    pending.value = null
    urgent = snapshot
    latestUpdate = snapshot.productUpdates
    if (isOpenedAnew) leaveResult(snapshot)
    showUrgent()
  }

  function mayWait({ loadId, openings, productUpdates }: PreviewSnapshot): boolean {
    if (urgent || productUpdates !== latestUpdate) return false
    return shown !== null && shown.loadId === loadId && shown.openings === openings
  }

  function showUrgent(): void {
    if (!urgent || isBusy()) return
    shown = factsOf(urgent)
    show(urgent)
    urgent = null
  }

  function showUsedUp(): void {
    const snapshot = pending.value
    if (!snapshot || isBusy()) return
    const areNumbersMoved = showNumbers(snapshot.printConfig)
    const areJobsBooked = snapshot.bookedJobs !== shown?.bookedJobs
    if (areJobsBooked) {
      shown = factsOf(snapshot)
      showQuantities(snapshot)
    }
    // Nobody has edited anything: there is nothing to ask the user.
    if ((areNumbersMoved || areJobsBooked) && isShown(snapshot)) pending.value = null
  }

  function refreshPreview(): void {
    if (!pending.value || isBusy()) return
    show(pending.value)
    pending.value = null
  }

  /** From the press of the start button on. The answer shows the news that it tells. */
  function awaitNews(): () => StartNews {
    const known = pending.value
    return () => {
      const newest = urgent ?? pending.value
      if (!newest || newest === known || (!urgent && isShown(newest))) return null
      const areOnlyNumbersMoved = !urgent && showNumbers(newest.printConfig) && isShown(newest)
      shown = factsOf(newest)
      if (!areOnlyNumbersMoved) show(newest)
      urgent = null
      pending.value = null
      return areOnlyNumbersMoved ? 'numbers' : 'labels'
    }
  }

  watch(isBusy, () => {
    showUrgent()
    showUsedUp()
  })
  onScopeDispose(api.preview.onDataChanged(receiveDataChanged))

  return { hasDataChanged: computed(() => pending.value !== null), refreshPreview, awaitNews }
}

function factsOf({ loadId, openings, bookedJobs }: PreviewSnapshot) {
  return { loadId, openings, bookedJobs }
}
