import { useActivityStore } from '@/stores/ui/activityStore'
import type { ProjectContext } from './projectContext'

/**
 * For an account, a right or a session that ends without a question: whatever the user is in the
 * middle of is in the backup then. `leaveProject` is for all that can wait for an answer.
 */
export function settling({ autosave }: Pick<ProjectContext, 'autosave'>) {
  return async function settleWork(endsJobs: boolean): Promise<void> {
    const activity = useActivityStore()
    // No more than that: the rest of a number would become another one.
    activity.handOverEdit()
    await autosave.backUp()
    if (!endsJobs || !activity.diskPrinting()) return
    await activity.endPrinting()
    // The backup then has the records of the jobs, too.
    await autosave.backUp()
  }
}
