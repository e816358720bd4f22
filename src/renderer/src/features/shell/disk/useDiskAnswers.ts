import { ref, watch } from 'vue'
import { diskChangeTexts } from '@/config/diskChangeTexts'
import type { DiskConflictAnswer } from '@/stores/project/projectContract'
import { useProjectStore } from '@/stores/project/projectStore'

interface DiskAnswers {
  isBlocked: () => boolean
  showNotice: (text: string) => void
}

/** What the user decides about a file that somebody else changed or removed. */
export function useDiskAnswers({ isBlocked, showNotice }: DiskAnswers) {
  const project = useProjectStore()
  const isAskingDiscard = ref(false)
  /** Why the last answer to a refused save did not help. */
  const conflictIssue = ref<string | null>(null)

  watch(
    () => [project.filePath, project.loadGeneration],
    () => (isAskingDiscard.value = false),
  )
  watch(
    () => project.diskConflict,
    () => (conflictIssue.value = null),
  )

  async function reload(): Promise<void> {
    if (project.isDirty) isAskingDiscard.value = true
    else await discardAndReload()
  }

  async function discardAndReload(): Promise<void> {
    isAskingDiscard.value = false
    const isReloaded = await project.reloadDiskChange(isBlocked)
    if (!isReloaded && project.errorCode === null) showNotice(diskChangeTexts.actionFailed)
  }

  async function resolveConflict(answer: DiskConflictAnswer): Promise<void> {
    conflictIssue.value = null
    const conflict = project.diskConflict
    await project.resolveDiskConflict(answer, isBlocked)
    if (answer === 'cancel' || project.diskConflict !== conflict) return
    conflictIssue.value =
      project.lastSaveIssue ?? (project.errorMessage || diskChangeTexts.actionFailed)
  }

  return { isAskingDiscard, conflictIssue, reload, discardAndReload, resolveConflict }
}
