import { withoutBase } from '@/core/document/backupBase'
import type { Project } from '@/core/document/records'
import { FileServiceError } from '../files/fileErrors'
import type { FileService } from '../files/fileService'
import type { ProjectFile } from '../files/projectFiles'

/**
 * Compares the times inside the two documents: copying a project to another disk gives its file a
 * new time, which would hide the work in the backup. So would a later version of the file that
 * somebody else has written; one's own save removes the backup.
 */
export async function isBackupNewer(
  files: FileService,
  backup: Project,
  projectPath: string | null,
): Promise<boolean> {
  const backupTime = updatedTimeOf(backup)
  if (Number.isNaN(backupTime)) throw new FileServiceError('FILE_CORRUPTED')
  if (projectPath === null || !(await files.exists(projectPath))) return true
  const file = await readUnlessCorrupted(files, projectPath)
  if (file === null) return true
  const { base } = withoutBase(backup)
  if (base !== null && base !== file.sha256) return true
  const projectTime = updatedTimeOf(file.project)
  return Number.isNaN(projectTime) || backupTime > projectTime
}

function updatedTimeOf({ meta }: Project): number {
  return Date.parse(meta.updatedAt)
}

async function readUnlessCorrupted(files: FileService, path: string): Promise<ProjectFile | null> {
  try {
    return await files.read(path)
  } catch (error) {
    if (error instanceof FileServiceError && error.code === 'FILE_CORRUPTED') return null
    throw error
  }
}
