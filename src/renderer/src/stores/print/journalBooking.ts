import { onScopeDispose, watch } from 'vue'
import type { PrintJobReport } from '@bridge/records'
import { scene } from '@/config/scene'
import { logIfFails, writeLog } from '../pageLog'
import { useProjectStore } from '../project/projectStore'
import { useActivityStore } from '../ui/activityStore'
import { bookJob, isOfOpenProject } from './bookJob'
import { usePreviewRecord } from './previewRecord'
import { useUnbookedJobs } from './unbookedJobs'

const { logs } = scene.autoClear
const { bookedLater } = scene.controlBar.directPrint

/**
 * Books the jobs that this window has not seen end: those of the preview window, and those that a
 * crash, a power cut or another project kept from being booked in their time.
 */
export function useJournalBooking(): void {
  const project = useProjectStore()
  const activity = useActivityStore()
  const unbooked = useUnbookedJobs()

  function bookReported(report: PrintJobReport): void {
    if (!isOfOpenProject(report)) {
      return project.showTransientNotice(bookedLater(report.submittedPieces))
    }
    bookJob(report, 'preview')
    void usePreviewRecord().check(report).catch(reportFailure)
  }

  onScopeDispose(
    api.preview.onJobResult((report) =>
      logIfFails(logs.handlePreviewResultFailed, () => bookReported(report)),
    ),
  )
  watch(
    [() => project.loadId, () => project.filePath, () => JSON.stringify(project.cloudSource)],
    () => void unbooked.claim().catch(reportFailure),
    { immediate: true },
  )

  // Work that was never saved has no file to be booked into after a crash, but its backup.
  watch(
    () => project.filePath === null && activity.diskPrinting(),
    (isNeeded) => isNeeded && void project.autosaveNow(),
  )
}

function reportFailure(error: unknown): void {
  writeLog('error', logs.handlePreviewResultFailed, error)
}
