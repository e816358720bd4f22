import { withToldWork, type ToldWork } from '@/core/document/toldWork'
import { FileServiceError } from '../files/fileErrors'

/** Null stands for a project that was never saved. */
interface KeptWork {
  readonly project: string | null
  readonly document: unknown
}

/** What the page has done since its last backup, for when it ends without writing that itself. */
export function createKeptWork() {
  let told: ToldWork | null = null
  let kept: KeptWork | null = null

  return {
    current: () => kept,

    take(project: string | null, document: unknown): void {
      const whole = withToldWork(document, told)
      // The page then sends all of it.
      if (!whole) throw new FileServiceError('INVALID_ARGUMENT')
      told = whole.told
      kept = { project, document: whole.document }
    },

    /** It is safe now, or its user does without it. Later work stays. */
    drop(work: KeptWork | null): void {
      if (kept === work) kept = null
    },
  }
}
