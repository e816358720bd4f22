import { createHash } from 'node:crypto'
import { basename, join } from 'node:path'
import { untitledBackupRoot } from '../cloud/fileGuards'
import { hiddenPathBeside, MAX_NAME_BYTES } from '../files/hiddenPath'

/** The same in every product: an older version's backup must still be found. */
const UNTITLED_NAME = 'untitled.bvkp.autosave'

const ENDING = '.autosave'

/** A hidden file beside the project, so that it travels with its folder. */
export async function backupPath(
  projectPath: string | null,
  dataFolder: () => string,
): Promise<string> {
  if (projectPath !== null) return hiddenPathBeside(projectPath, endingFor(basename(projectPath)))
  const root = (await untitledBackupRoot()) ?? dataFolder()
  return join(root, 'autosave', UNTITLED_NAME)
}

/** Where the name has to be cut, its digest tells it from others that begin alike. */
function endingFor(projectName: string): string {
  if (Buffer.byteLength(`.${projectName}${ENDING}`) <= MAX_NAME_BYTES) return ENDING
  return `.${createHash('sha256').update(projectName).digest('hex').slice(0, 16)}${ENDING}`
}
