import { withoutBase } from '@/core/document/backupBase'
import { parseProject } from '@/core/document/parseProject'
import type { ProjectContext } from './projectContext'
import type { IncomingProject } from './applyProject'

export async function hasNewerBackup(path: string | null): Promise<boolean> {
  const backup = await api.autosave.check(path)
  return backup.ok && backup.data.newer
}

/** Else nothing is lost with the file. */
async function isReadable(path: string | null): Promise<boolean> {
  return path !== null && (await api.file.readInShort(path, true)).ok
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
    const parsed = parseProject(answer.data)
    const { project, base } = withoutBase(parsed.project)
    const isOverwriting = base !== null && base !== sha256 && (await isReadable(path))
    return { ...parsed, project, path, sha256: isOverwriting ? base : sha256, isBackup: true }
  }

  /** A crash may have left newer work where a project opens; the next backup would overwrite it. */
  async function recoverNewer({ path, sha256 }: Pick<IncomingProject, 'path' | 'sha256'>) {
    return (await hasNewerBackup(path)) ? offerBackup(path, sha256) : null
  }

  return { offerBackup, recoverNewer }
}
