import type { Project } from '@/core/document/records'
import { FileServiceError } from '../files/fileErrors'
import type { FileService } from '../files/fileService'

/**
 * Compares the times inside the two documents: copying a project to another disk gives its file a
 * new time, which would hide the work in the backup.
 */
export async function isBackupNewer(
  files: FileService,
  backup: Project,
  projectPath: string | null,
): Promise<boolean> {
  const backupTime = updatedTimeOf(backup)
  if (Number.isNaN(backupTime)) throw new FileServiceError('FILE_CORRUPTED')
  if (projectPath === null || !(await files.exists(projectPath))) return true
  const project = await readUnlessCorrupted(files, projectPath)
  if (project === null) return true
  const projectTime = updatedTimeOf(project)
  return Number.isNaN(projectTime) || backupTime > projectTime
}

function updatedTimeOf({ meta }: Project): number {
  return Date.parse(meta.updatedAt)
}

async function readUnlessCorrupted(files: FileService, path: string): Promise<Project | null> {
  try {
    return (await files.read(path)).project
  } catch (error) {
    if (error instanceof FileServiceError && error.code === 'FILE_CORRUPTED') return null
    throw error
  }
}
