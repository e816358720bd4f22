import { parseProject } from '@/core/document/parseProject'
import { FileServiceError } from '../files/fileErrors'
import type { FileService } from '../files/fileService'

/**
 * Compares the times inside the two documents: copying a project to another disk gives its file a
 * new time, which would hide the work in the backup.
 */
export async function isBackupNewer(
  files: FileService,
  backupText: string,
  projectPath: string | null,
): Promise<boolean> {
  const backupTime = updatedTimeOf(backupText)
  if (Number.isNaN(backupTime)) throw new FileServiceError('FILE_CORRUPTED')
  if (projectPath === null || !(await files.exists(projectPath))) return true
  const projectText = await readUnlessCorrupted(files, projectPath)
  if (projectText === null) return true
  const projectTime = updatedTimeOf(projectText)
  return Number.isNaN(projectTime) || backupTime > projectTime
}

function updatedTimeOf(projectText: string): number {
  return Date.parse(parseProject(projectText).project.meta.updatedAt)
}

async function readUnlessCorrupted(files: FileService, path: string): Promise<string | null> {
  try {
    return await files.read(path)
  } catch (error) {
    if (error instanceof FileServiceError && error.code === 'FILE_CORRUPTED') return null
    throw error
  }
}
