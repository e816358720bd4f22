import { parseProject } from '@/core/document/parseProject'
import type { ProjectContext } from './projectContext'
import { isForAccount } from './diskReading'
import type { IncomingProject } from './showProject'

export async function hasNewerBackup(path: string | null): Promise<boolean> {
  const backup = await api.autosave.check(path)
  return backup.ok && backup.data.newer
}

/** Backups that a crash left behind. Null stands for the project that was never saved. */
export function recovery({ autosave }: Pick<ProjectContext, 'autosave'>) {
  /** Null: the user does without it, or it cannot be read. */
  async function offerBackup(
    path: string | null,
    sha256: string | null,
  ): Promise<IncomingProject | null> {
    if (!(await api.window.confirmRecovery())) {
      await autosave.clearBackup(path)
      return null
    }
    const answer = await api.autosave.read(path)
    if (!answer.ok) return null
    const recovered = { ...parseProject(answer.data), path, sha256 }
    return isForAccount(recovered) ? null : recovered
  }

  return { offerBackup }
}
