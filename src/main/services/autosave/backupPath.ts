import { basename, join } from 'node:path'
import { untitledBackupRoot } from '../cloud/fileGuards'
import { sha256Of } from '../files/digest'
import { hiddenPathBeside, MAX_NAME_BYTES } from '../files/hiddenPath'

/** The same in every product: an older version's backup must still be found. */
const UNTITLED_NAME = 'untitled.bvkp.autosave'

const ENDING = '.autosave'

/** A hidden file beside the project, so that it travels with its folder. */
export async function backupPath(
  projectPath: string | null,
  dataFolder: () => string,
): Promise<string> {
  if (projectPath !== null) return backupBeside(projectPath, ENDING)
  const root = (await untitledBackupRoot()) ?? dataFolder()
  return join(root, 'autosave', UNTITLED_NAME)
}

/** For a program that finds the backup of another one in the usual place. */
export function secondBackupPath(projectPath: string, owner: string): string {
  return backupBeside(projectPath, `.${owner}${ENDING}`)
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
