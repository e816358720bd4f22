import { basename, dirname, join, relative, resolve, sep } from 'node:path'
import { isRecord } from '@/core/document/jsonRecord'
import { ownerOf, type PrinterFacts } from '../cloudPaths'
import { markerOfProject } from './contentMarker'

/** Where printer mode may write. */

export interface WorkingCopyTarget {
  kind: 'task' | 'shared'
  id: string
  revision: number
}

const WORKING_COPY = 'working.bvkp'

/** The project extension in a product that puts shared templates on the desktop, else null. */
let desktopExtension: string | null = null
const approvedSaveAsTargets = new Set<string>()

export function setSharedDesktopMode(mode: { extension: string } | null): void {
  desktopExtension = mode?.extension.toLowerCase() ?? null
  approvedSaveAsTargets.clear()
}

export function isSharedDesktopMode(): boolean {
  return desktopExtension !== null
}

export function rememberSaveAsTarget(path: string): void {
  approvedSaveAsTargets.add(resolve(path))
}

export function workingCopyTarget(
  userFolder: string | null,
  path: string,
): WorkingCopyTarget | null {
  const [area, id, folder = '', name, ...deeper] = namesBelow(userFolder, path)
  if (!id || name !== WORKING_COPY || deeper.length > 0) return null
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

/** The account's own desktop file, or a local copy where the dialog has approved one. */
export function printerWritableOutsideCache(
  facts: PrinterFacts,
  path: string,
  project: unknown,
): boolean {
  if (desktopExtension === null || !isRecord(project)) return false
  const marker = markerOfProject(project)
  if (!marker) return project.cloud === undefined && isApprovedSaveAs(path)
  const owner = ownerOf(facts)
  return (
    backedUpFile(path.toLowerCase()).endsWith(`.${desktopExtension}`) &&
    marker.kind === 'shared' &&
    project.receivedSharedDesktop === true &&
    marker.teamId === owner?.teamId &&
    marker.userId === owner.userId
  )
}

function isApprovedSaveAs(path: string): boolean {
  return [path, backedUpFile(path)].some((file) => approvedSaveAsTargets.has(resolve(file)))
}

/** The project that a backup stands for; any other file stands for itself. */
function backedUpFile(path: string): string {
  const name = /^\.(.+)\.autosave$/s.exec(basename(path))?.[1]
  return name ? join(dirname(path), name) : path
}

/** Outside of the folder the first name is none that the callers look for. */
function namesBelow(folder: string | null, path: string): string[] {
  return folder === null ? [] : relative(folder, path).split(sep)
}
