import { defineStore } from 'pinia'
import { ref } from 'vue'
import type { PrintJobHome } from '@bridge/records'
import { scene } from '@/config/scene'
import { isWorkingCopy } from '@/core/document/cloudSource'
import { openCloudContent } from '../printLog/cloudHandOver'
import { useProjectStore } from '../project/projectStore'
import { useSettingsStore } from '../settings/settingsStore'
import { until } from '../until'
import { bookJob } from './bookJob'

const { foundInJournal } = scene.controlBar.directPrint

/** Their labels are no longer at hand to be scanned. */
const ignore = () => {}

/**
 * Jobs that the open project does not know of, for no window saw them end in it. Until they are
 * booked, its sheet offers quantities and numbers that are used up.
 */
export const useUnbookedJobs = defineStore('unbookedJobs', () => {
  const project = useProjectStore()
  const claimCount = ref(0)

  async function claim(): Promise<void> {
    claimCount.value++
    try {
      await bookClaimed()
    } finally {
      claimCount.value--
    }
  }

  async function bookClaimed(): Promise<void> {
    const { loadId, isDirty: hasChanges } = project
    const claimed = api.print.claimJobs(loadId, homeOfProject())
    // They say what is done to the quantities.
    const [jobIds] = await Promise.all([claimed, useSettingsStore().load()])
    let pieces = 0
    for (const jobId of jobIds) {
      const reports = await api.print.claimedJobs(jobId)
      if (project.loadId !== loadId) return
      const booked = reports.filter((report) => bookJob(report, 'journal', ignore))
      pieces += booked.reduce((sum, { submittedPieces }) => sum + submittedPieces, 0)
    }
    if (pieces === 0) return
    // Whoever left a copy without a save is not asked about the same labels again.
    if (isWorkingCopy(project.cloudSource) && !hasChanges) void project.save()
    else project.showTransientNotice(foundInJournal(pieces))
  }

  return {
    claim,
    /** Settles when the project knows of all its labels. */
    booked: () => until(() => claimCount.value === 0),
  }
})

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
