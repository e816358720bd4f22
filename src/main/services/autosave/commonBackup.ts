import { open, rename } from 'node:fs/promises'
import { mapFailure, type FailureLog } from '../files/fileErrors'
import { outwaitHolder } from '../files/heldFiles'
import { presentOrNull } from '../files/paths'
import { commonBackupPath, programId } from './backupPath'

/** Older versions began a backup with the id of its program, and the first ones with none. */
const SIGNATURE = /^\{\s*"backupBy": "([0-9a-f]{8}) /
const BEGINNING_BYTES = 100

/** Moves what an older version of this program has left to where this one looks. */
export async function takeFromCommonPlace(
  log: FailureLog,
  projectPath: string,
  own: string,
  dataFolder: string,
): Promise<void> {
  const common = commonBackupPath(projectPath)
  await mapFailure(log, 'FILE_IO_ERROR', async () => {
    const beginning = await beginningOf(common)
    if (beginning === null) return
    const author = SIGNATURE.exec(beginning)?.[1] ?? programId(dataFolder)
    if (author === programId(dataFolder)) await outwaitHolder(() => rename(common, own))
  })
}

/** Null for a file that is missing. */
async function beginningOf(path: string): Promise<string | null> {
  const file = await presentOrNull(open(path))
  if (!file) return null
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(BEGINNING_BYTES), 0)
    return buffer.toString('latin1', 0, bytesRead)
  } finally {
    await file.close()
  }
}
