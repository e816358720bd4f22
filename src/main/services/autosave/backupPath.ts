import { basename, join } from 'node:path'
import { untitledBackupRoot } from '../cloud/fileGuards'
import { sha256Of } from '../files/digest'
import { hiddenPathBeside, MAX_NAME_BYTES } from '../files/hiddenPath'

/** The same in every product: an older version's backup must still be found. */
const UNTITLED_NAME = 'untitled.bvkp'

const ENDING = '.autosave'

/** Where the backups of one project lie. */
export interface BackupPaths {
  /** Taken by the first program that writes one. */
  readonly usual: string
  /** For the program with this id alone, which looks there too. */
  readonly keptFor: (id: string) => string
}

/** Hidden files beside the project, so that they travel with its folder. */
export async function backupPaths(
  projectPath: string | null,
  dataFolder: () => string,
): Promise<BackupPaths> {
  if (projectPath !== null) {
    return {
      usual: backupBeside(projectPath, ENDING),
      keptFor: (id) => backupBeside(projectPath, `.${id}${ENDING}`),
    }
  }
  const folder = join((await untitledBackupRoot()) ?? dataFolder(), 'autosave')
  return {
    usual: join(folder, UNTITLED_NAME + ENDING),
    keptFor: (id) => join(folder, `${UNTITLED_NAME}.${id}${ENDING}`),
  }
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
