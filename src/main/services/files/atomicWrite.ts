import { randomUUID } from 'node:crypto'
import { renameSync, rmSync, statSync, writeFileSync, type Stats } from 'node:fs'
import { chmod, rename, rm, stat, writeFile } from 'node:fs/promises'
import { FileServiceError, mapFailure, type FailureLog } from './fileErrors'
import { outwaitHolder, outwaitHolderSync } from './heldFiles'
import { hiddenPathBeside } from './hiddenPath'
import { createWorkQueues } from './workQueues'

type FileData = string | Uint8Array
/** A file's text, one part after another. */
type FileParts = readonly Uint8Array[]
/** Runs when the new content is complete on the disk, right before it replaces the old one. */
type BeforeReplace = () => Promise<boolean>

/** A new file that must reach the disk before its name does, or a power cut leaves it empty. */
const NEW_AND_FLUSHED = { flag: 'wx', flush: true } as const

/** False when the check refused: the file is as it was. Fails with a code of the file service. */
export function writeAtomically(
  log: FailureLog,
  path: string,
  data: FileData | FileParts,
  beforeReplace?: BeforeReplace,
  mode?: number,
): Promise<boolean> {
  const reportLeftover = (error: unknown) => log.error('临时文件清理失败', error)
  return mapFailure(log, 'WRITE_FAILED', () =>
    replaceFile(path, data, beforeReplace, reportLeftover, mode),
  )
}

/** Fails with the system's own error, or because the check refused. */
export async function writeFileAtomically(
  path: string,
  data: FileData,
  beforeReplace?: BeforeReplace,
): Promise<void> {
  const isReplaced = await replaceFile(path, data, beforeReplace, () => {})
  if (!isReplaced) throw new Error('文件已变化，无法替换')
}

/** For what must be on the disk before the caller goes on, such as settings at the last close. */
export function writeFileAtomicallySync(path: string, data: FileData): void {
  const temporary = temporaryPathOf(path)
  try {
    const mode = modeOf(statSync(path, { throwIfNoEntry: false }))
    writeFileSync(temporary, data, { ...NEW_AND_FLUSHED, mode })
    outwaitHolderSync(() => renameSync(temporary, path))
  } catch (error) {
    rmSync(temporary, { force: true })
    throw error
  }
}

/** Not the right of this user: an administrator has each. */
const ANY_WRITE_BIT = 0o222

/** Between a check and its replacement no other write of ours may replace the checked file. */
const replacements = createWorkQueues()

async function replaceFile(
  path: string,
  data: FileData | FileParts,
  beforeReplace: BeforeReplace | undefined,
  onLeftover: (error: unknown) => void,
  wantedMode?: number,
): Promise<boolean> {
  const temporary = temporaryPathOf(path)
  let isReplaced = false
  try {
    const mode = wantedMode ?? (await writableMode(path))
    await writeFile(temporary, data, { ...NEW_AND_FLUSHED, mode })
    // Gives back what the user's mask took. Some disks know no modes, and must still be written.
    if (mode !== undefined) await chmod(temporary, mode).catch(() => {})
    isReplaced = await replacements.run(path, () =>
      outwaitHolder(async () => {
        // Before every try: whoever holds the file may be writing it.
        if (beforeReplace && !(await beforeReplace())) return false
        await rename(temporary, path)
        return true
      }),
    )
    return isReplaced
  } finally {
    if (!isReplaced) await rm(temporary, { force: true }).catch(onLeftover)
  }
}

/**
 * The mode of the file that is to be replaced. A rename asks for no right to it: one that its owner
 * marked read-only would go without a question, as it does on no Windows.
 */
async function writableMode(path: string): Promise<number | undefined> {
  const mode = await readMode(path)
  if (mode !== undefined && (mode & ANY_WRITE_BIT) === 0)
    throw new FileServiceError('NO_PERMISSION')
  return mode
}

/** Beside the target: a file can only be moved in one step within its own disk. */
function temporaryPathOf(path: string): string {
  return hiddenPathBeside(path, `.${randomUUID()}.tmp`)
}

/** Nothing for a file that is not there. */
export async function readMode(path: string): Promise<number | undefined> {
  return modeOf(await stat(path).catch(() => undefined))
}

/** A replaced file stays as private, or as shared, as it was. Nothing for a new one. */
function modeOf(stats: Stats | undefined): number | undefined {
  return stats && stats.mode & 0o777
}
