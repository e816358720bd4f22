import { defineStore } from 'pinia'
import { ref, toRaw } from 'vue'
import { readClaimedJobs, type BookableJob } from '@bridge/checks/claimedJobs'
import type { PrintJobHome } from '@bridge/records'
import { scene } from '@/config/scene'
import { withQuantitiesTold } from '@/core/autoClear/sheetRest'
import { joinBetweenReprints, joinJobs, NO_JOBS, type JobSum } from '@/core/printJobs/jobSum'
import { useAutoClearApplier } from '../autoClear/autoClearApplier'
import { openCloudContent } from '../printLog/cloudHandOver'
import { useDoubtfulLabels } from '../printLog/doubtfulLabels'
import { useDueReprints } from '../printLog/dueReprints'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useProjectStore } from '../project/projectStore'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'
import { until } from '../until'

const { foundInJournal } = scene.controlBar.directPrint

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
    const { loadId } = project
    const claimed = api.print.claimJobs(loadId, homeOfProject())
    // They say what is done to the quantities.
    const [groups] = await Promise.all([claimed, useSettingsStore().load()])
    const found: BookableJob[] = []
    for (const jobIds of groups) {
      const jobs = await api.print.takeClaimedJobs(jobIds)
      if (project.loadId !== loadId) return
      found.push(...readClaimedJobs(jobs))
    }
    const unknown = found.filter(({ jobId }) => project.noteBookedJob(jobId))
    book(unknown.map(({ sum }) => sum ?? NO_JOBS))
  }

  function book(jobs: readonly JobSum[]): void {
    const { records: all, numbers, pieces, doubtfulPieces } = jobs.reduce(joinJobs, NO_JOBS)
    const printLog = usePrintLogStore()
    const autoClear = useAutoClearApplier()
    for (const { records, quantities } of joinBetweenReprints(jobs)) {
      autoClear.applyUsed(quantities)
      for (const record of records) {
        // Each start has asked about the labels of the job before.
        useDoubtfulLabels().markRead()
        autoClear.applyRest(record, project.printLogs)
        printLog.append(record)
      }
    }
    if (all.length > 0) {
      const { columns, rows, printConfig } = useSheetStore()
      const sheet = { columns, rows: toRaw(rows) }
      const ids = new Set(all.map(({ id }) => id))
      project.printLogs = withQuantitiesTold(project.printLogs, ids, sheet, printConfig)
    }
    if (numbers) printLog.continueFrom(numbers)
    useDoubtfulLabels().noteUnlogged(doubtfulPieces)
    useDueReprints().settle()
    if (pieces === 0) return
    project.showTransientNotice(foundInJournal(pieces))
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
