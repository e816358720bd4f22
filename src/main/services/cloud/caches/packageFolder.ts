import { lstat, readdir, readFile, rename, rm, rmdir } from 'node:fs/promises'
import { join } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import { parseProject } from '@/core/document/parseProject'
import { systemCodeOf } from '@main/services/files/fileErrors'
import { presentOrNull } from '@main/services/files/paths'
import { markerOfProject, type CloudContentMarker } from '../guards/contentMarker'
import { exists } from '../storage/stateFiles'
import { REVISION_FILES } from './packageContent'

/** What a file or a folder in the place of another gives, besides a missing one. */
const DAMAGE_CODES = ['ENOENT', 'EISDIR', 'ENOTDIR', 'ELOOP']

/** A disk or another program that refuses a file for the moment says nothing of what is in it. */
export function isUnreadable(error: unknown): boolean {
  const code = systemCodeOf(error)
  return code !== undefined && !DAMAGE_CODES.includes(code)
}

/** A revision is complete exactly when its manifest exists. */
export function isComplete(folder: string): Promise<boolean> {
  return exists(join(folder, REVISION_FILES.manifest))
}

/**
 * Removes what can be fetched again. The working copy and its backup stay: only they hold the
 * quantities.
 */
export async function clearPackage(folder: string): Promise<void> {
  await remove(join(folder, REVISION_FILES.manifest))
  for (const name of await readdir(folder).catch(() => [])) {
    if (!name.includes(REVISION_FILES.workingCopy)) await remove(join(folder, name))
  }
  await rmdir(folder).catch(() => {})
}

/**
 * The text is null also for a file that is damaged or another account's. It is set aside: quantities
 * in it may still be read by somebody who knows how.
 */
export async function readOwnWorkingCopy(folder: string, owner: CloudContentMarker) {
  const workingCopyPath = join(folder, REVISION_FILES.workingCopy)
  const entry = await presentOrNull(lstat(workingCopyPath))
  if (!entry) return { workingCopyPath, workingCopyText: null }
  // A link in its place could lead the next save anywhere.
  const text = entry.isFile() ? await readFile(workingCopyPath, 'utf8') : ''
  if (isProjectOf(owner, text)) return { workingCopyPath, workingCopyText: text }
  const aside = `${workingCopyPath}.unusable`
  await remove(aside)
  await rename(workingCopyPath, aside)
  return { workingCopyPath, workingCopyText: null }
}

function isProjectOf(owner: CloudContentMarker, text: string): boolean {
  try {
    return isDeepStrictEqual(markerOfProject(parseProject(text).project), owner)
  } catch {
    return false
  }
}

export function remove(folder: string): Promise<void> {
  return rm(folder, { recursive: true, force: true })
}
