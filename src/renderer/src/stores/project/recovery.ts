import { withoutBase } from '@/core/document/backupBase'
import { parseProject } from '@/core/document/parseProject'
import { useActivityStore } from '../ui/activityStore'
import type { ProjectContext } from './projectContext'
import type { IncomingProject } from './applyProject'

export async function hasNewerBackup(path: string | null): Promise<boolean> {
  const backup = await api.autosave.check(path)
  return backup.ok && backup.data.newer
}

/** A file that can still be read has lost nothing. */
async function isReadable(path: string | null): Promise<boolean> {
  return path !== null && (await api.file.readInShort(path, true)).ok
}

type FileVersion = Pick<IncomingProject, 'path' | 'sha256'>

/** Backups that a crash left behind. Null stands for the project that was never saved. */
export function recovery({ document, autosave }: Pick<ProjectContext, 'document' | 'autosave'>) {
  /** Null: the user does without it, or it cannot be read. */
  async function offerBackup({ path, sha256 }: FileVersion): Promise<IncomingProject | null> {
    if (!(await useActivityStore().answerOf(api.window.confirmRecovery()))) {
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
  async function recoverNewer(file: FileVersion): Promise<IncomingProject | null> {
    return (await hasNewerBackup(file.path)) ? offerBackup(file) : null
  }

  /**
   * For what takes the place of a project that is still open, and may be the same: the backup of
   * that one holds changes which its user has been asked about.
   */
  async function newestOf(incoming: IncomingProject): Promise<IncomingProject> {
    const isOpen = incoming.path === document.filePath.value
    return (isOpen ? null : await recoverNewer(incoming)) ?? incoming
  }

  return { offerBackup, recoverNewer, newestOf }
}
