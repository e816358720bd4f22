import { onScopeDispose, watch } from 'vue'
import type { PrintJobHome, PrintJobReport } from '@bridge/records'
import { scene } from '@/config/scene'
import { errorLogDetail } from '@/utils/errorMessages'
import { writeLog } from '../pageLog'
import { openCloudContent } from '../printLog/cloudHandOver'
import { useProjectStore } from '../project/projectStore'
import { useSettingsStore } from '../settings/settingsStore'
import { useActivityStore } from '../ui/activityStore'
import { bookJob, isOfOpenProject } from './bookJob'

const { logs } = scene.autoClear
const { bookedLater, foundInJournal } = scene.controlBar.directPrint

/**
 * Books the jobs that this window has not seen end: those of the preview window, and those that a
 * crash, a power cut or another project kept from being booked in their time.
 */
export function useJournalBooking(): void {
  const project = useProjectStore()
  const activity = useActivityStore()

  function bookReported(report: PrintJobReport): void {
    if (isOfOpenProject(report)) bookJob(report, 'preview')
    else project.showTransientNotice(bookedLater(report.submittedPieces))
  }

  async function claim(): Promise<void> {
    const { loadId } = project
    const claimed = api.print.claimJobs(loadId, homeOfProject())
    // They say what is done to the quantities.
    const [found] = await Promise.all([claimed, useSettingsStore().load()])
    if (project.loadId !== loadId) return
    const booked = found.filter((report) => bookJob(report, 'journal'))
    const pieces = booked.reduce((sum, { submittedPieces }) => sum + submittedPieces, 0)
    if (pieces > 0) project.showTransientNotice(foundInJournal(pieces))
  }

  onScopeDispose(api.preview.onJobResult((report) => attempt(() => bookReported(report))))
  watch(
    [() => project.loadId, () => project.filePath, () => JSON.stringify(project.cloudSource)],
    () => void claim().catch(reportFailure),
    { immediate: true },
  )

  // Work that was never saved has no file to be booked into after a crash, but its backup.
  watch(
    () => project.filePath === null && activity.diskPrinting(),
    (isNeeded) => isNeeded && void project.autosaveNow(),
  )
}

function homeOfProject(): PrintJobHome {
  const { filePath: path, meta, cloudSource } = useProjectStore()
  const context = openCloudContent()
  const isCopy = cloudSource && cloudSource.kind !== 'publisher' && context
  return {
    path,
    createdAt: meta.createdAt,
    cloud: isCopy ? { teamId: cloudSource.teamId, userId: cloudSource.userId, context } : null,
  }
}

function attempt(step: () => void): void {
  try {
    step()
  } catch (error) {
    reportFailure(error)
  }
}

function reportFailure(error: unknown): void {
  writeLog('error', logs.handlePreviewResultFailed, errorLogDetail(error))
}
