import { defineStore } from 'pinia'
import { computed } from 'vue'
import type { PrintJobReport } from '@bridge/records'
import { projectRef, sameProject } from '../project/projectLife'
import { useProjectStore } from '../project/projectStore'

/** Whether a power cut would make the labels of the preview window's last job due again. */
export const usePreviewRecord = defineStore('previewRecord', () => {
  const project = useProjectStore()
  const isRecorded = projectRef(true)

  return {
    // The project has it: the next save is the record.
    isMissing: computed(() => !isRecorded.value && project.isDirty),
    async check(report: PrintJobReport): Promise<void> {
      const isSameProject = sameProject()
      const answer = await api.print.endJob(report.jobId, report)
      if (isSameProject()) isRecorded.value = answer
    },
  }
})
