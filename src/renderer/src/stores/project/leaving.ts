import { isWorkingCopy } from '@/core/document/cloudSource'
import { useActivityStore } from '@/stores/ui/activityStore'
import type { ProjectContext } from './projectContext'
import type { Saving } from './saving'

export type LeaveProject = ReturnType<typeof leaving>

/**
 * The one way out of the open project, so that no work goes without a question: for another project,
 * another account and the end of the program. What cannot wait for an answer goes through `settling`.
 */
export function leaving(
  { lifecycle, document, changes, autosave, conflict }: ProjectContext,
  { persist }: Pick<Saving, 'persist'>,
) {
  /**
   * Settles the open project and removes its backup. `prepare` gets what comes next while all is
   * still in place. Null, also from `prepare`: the project stays open.
   */
  return async function leaveProject<T>(prepare: () => Promise<T | null>): Promise<T | null> {
    lifecycle.isLeaving.value = true
    if (!(await confirmLeaving())) return null
    const isUntouched = changes.untouched()
    await autosave.settled()
    if (!isUntouched()) return null
    const next = await prepare()
    if (next === null || !isUntouched()) return null
    if (!(await autosave.clearBackup(document.filePath.value))) return null
    return isUntouched() ? next : null
  }

  async function confirmLeaving(): Promise<boolean> {
    if (conflict.open.value) return false
    // What is still in an editor may be the only change.
    useActivityStore().finishEdit()
    if (!changes.isDirty.value) return true
    // Who goes home without an answer finds it all again.
    void autosave.backUp()
    const answer = await useActivityStore().answerOf(api.window.confirmSave(unsavedPieces()))
    if (answer !== 'save') return answer === 'discard'
    const isSaved = (await persist()) || (await isSettledByUser())
    return isSaved && !changes.isDirty.value
  }

  /** Printed labels that the file does not know of. A copy of cloud content has them all the same. */
  function unsavedPieces(): number {
    const { cloudSource, filePath, printLogs, unsavedJobs } = document
    if (filePath.value === null || isWorkingCopy(cloudSource.value)) return 0
    return printLogs.value
      .filter(({ id }) => unsavedJobs.has(id))
      .reduce((sum, { submittedPieces }) => sum + submittedPieces, 0)
  }

  /** The save may have found another version on the disk: the user decides in the dialog. */
  async function isSettledByUser(): Promise<boolean> {
    return conflict.open.value !== null && conflict.outcome()
  }
}
