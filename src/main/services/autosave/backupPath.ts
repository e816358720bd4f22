import { hostname } from 'node:os'
import { basename, join } from 'node:path'
import type { Guards } from '../cloud/fileGuards'
import { sha256Of } from '../files/digest'
import { hiddenPathBeside, MAX_NAME_BYTES } from '../files/hiddenPath'

/** The same in every product: an older version's backup must still be found. */
const UNTITLED_NAME = 'untitled.bvkp'

const ENDING = '.autosave'

/**
 * A hidden file beside the project, so that it travels with its folder. Computers share folders: each
 * program has a file of its own, and touches no other.
 */
export async function backupPath(
  projectPath: string | null,
  dataFolder: string,
  { untitledBackupRoot }: Guards,
): Promise<string> {
  if (projectPath !== null) return backupBeside(projectPath, `.${programId(dataFolder)}${ENDING}`)
  return join((await untitledBackupRoot()) ?? dataFolder, 'autosave', UNTITLED_NAME + ENDING)
}

/** Where older versions put the backup of whichever program came first. */
export function commonBackupPath(projectPath: string): string {
  return backupBeside(projectPath, ENDING)
}

/** A program is known by its computer and its data folder, which each user has for themselves. */
export function programId(dataFolder: string): string {
  return sha256Of(hostname(), '\n', dataFolder).slice(0, 8)
}

/** Where the name has to be cut, its digest tells it from others that begin alike. */
function backupBeside(projectPath: string, ending: string): string {
  const name = basename(projectPath)
  const isWhole = Buffer.byteLength(`.${name}${ending}`) <= MAX_NAME_BYTES
  return hiddenPathBeside(
    projectPath,
    isWhole ? ending : `.${sha256Of(name).slice(0, 16)}${ending}`,
  )
}
