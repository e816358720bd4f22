import { basename, dirname, join } from 'node:path'
import { untitledBackupRoot } from '../cloud/fileGuards'

/** The same in every product: an older version's backup must still be found. */
const UNTITLED_NAME = 'untitled.bvkp.autosave'

/** A hidden file beside the project, so that it travels with its folder. */
export async function backupPath(
  projectPath: string | null,
  dataFolder: () => string,
): Promise<string> {
  if (projectPath !== null) {
    return join(dirname(projectPath), `.${basename(projectPath)}.autosave`)
  }
  const root = (await untitledBackupRoot()) ?? dataFolder()
  return join(root, 'autosave', UNTITLED_NAME)
}
