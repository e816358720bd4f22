import { useActivityStore } from '@/stores/ui/activityStore'
import type { ProjectContext } from './projectContext'

/**
 * For an account or a right that goes without a question: whatever the user is in the middle of is
 * in the backup then. `leaveProject` is for all that can wait for an answer.
 */
export function settling({ autosave }: Pick<ProjectContext, 'autosave'>) {
  return async function settleWork(): Promise<void> {
    const activity = useActivityStore()
    activity.finishEdit()
    await autosave.backUp()
    if (!activity.diskPrinting()) return
    await activity.endPrinting()
    // With the records of the jobs.
    await autosave.backUp()
  }
}
