import { withDelta, type SentWork } from '@/core/document/workDelta'
import { FileServiceError } from '../files/fileErrors'

/** Null stands for a project that was never saved. */
interface LiveWork {
  readonly project: string | null
  readonly document: unknown
}

/** What the page has done since its last backup, for when it ends without writing that itself. */
export function createLiveBackup() {
  let sent: SentWork | null = null
  let kept: LiveWork | null = null

  return {
    current: () => kept,

    take(project: string | null, document: unknown): void {
      const whole = withDelta(document, sent)
      // The page then sends all of it.
      if (!whole) throw new FileServiceError('INVALID_ARGUMENT')
      sent = whole.sent
      kept = { project, document: whole.document }
    },

    /** It is safe now, or its user does without it. Later work stays. */
    drop(work: LiveWork | null): void {
      if (kept === work) kept = null
    },
  }
}
