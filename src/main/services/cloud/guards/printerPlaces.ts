import { readdir } from 'node:fs/promises'
import { basename, dirname, join, relative, sep } from 'node:path'
import { isRecord } from '@/core/document/jsonRecord'
import { REVISION_FILES } from '../caches/packageContent'
import { ownerOf, type PrinterFacts } from './verdicts'
import { markerOfProject } from './contentMarker'
import type { LocalFiles } from './localFiles'

/** Where printer mode may write. */

interface WorkingCopyTarget {
  kind: 'task' | 'shared'
  id: string
  revision: number
}

export function workingCopyTarget(
  userFolder: string | null,
  path: string,
): WorkingCopyTarget | null {
  const [area, id, folder = '', name, ...deeper] = namesBelow(userFolder, path)
  if (!id || name !== REVISION_FILES.workingCopy || deeper.length > 0) return null
  const revision = Number(folder.slice(1))
  if (area === 'tasks' && /^r[1-9]\d*$/.test(folder)) return { kind: 'task', id, revision }
  if (area === 'shared' && /^v[1-9]\d*$/.test(folder)) return { kind: 'shared', id, revision }
  return null
}

/** Working copies, their backups, and the backup of an untitled project. */
export function printerWritable(userFolder: string | null, path: string): boolean {
  if (workingCopyTarget(userFolder, backedUpFile(path))) return true
  const [area, name, ...deeper] = namesBelow(userFolder, path)
  return area === 'autosave' && name?.endsWith('.autosave') === true && deeper.length === 0
}

/**
 * The user's own project that was open when printer mode began. In the desktop mode also the
 * account's desktop file, and a local copy where the dialog has approved one.
 */
export async function printerWritableOutsideCache(
  { isOpenFile, isApprovedCopy }: LocalFiles,
  desktopExtension: string | null,
  facts: PrinterFacts,
  path: string,
  project: unknown,
): Promise<boolean> {
  if (!isRecord(project)) return false
  const marker = markerOfProject(project)
  if (!marker && (await isOpenFile(backedUpFile(path)))) return true
  if (desktopExtension === null) return false
  if (!marker) return project.cloud === undefined && isApprovedCopy(backedUpFile(path))
  const owner = ownerOf(facts)
  return (
    backedUpFile(path.toLowerCase()).endsWith(`.${desktopExtension.toLowerCase()}`) &&
    marker.kind === 'shared' &&
    project.receivedSharedDesktop === true &&
    marker.teamId === owner?.teamId &&
    marker.userId === owner.userId
  )
}

/** The project and its backups, whichever of them is named. */
export async function savedForms(path: string): Promise<string[]> {
  const folder = dirname(path)
  const names = await readdir(folder).catch(() => [])
  const files = names.map((name) => join(folder, name))
  return files.filter((file) => backedUpFile(file) === backedUpFile(path))
}

/** The project that a backup stands for; any other file stands for itself. */
function backedUpFile(path: string): string {
  const name = /^\.(.+?)(?:\.[0-9a-f]{8})?\.autosave$/s.exec(basename(path))?.[1]
  return name ? join(dirname(path), name) : path
}

/** Outside of the folder the first name is none that the callers look for. */
function namesBelow(folder: string | null, path: string): string[] {
  return folder === null ? [] : relative(folder, path).split(sep)
}
