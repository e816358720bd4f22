import { randomUUID } from 'node:crypto'
import { renameSync, rmSync, writeFileSync } from 'node:fs'
import { rename, rm, writeFile } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { errorLogDetail } from '@/utils/errorMessages/errorLogDetail'
import { mapFailure, type FailureLog } from './fileErrors'
import { createWorkQueues } from './workQueues'

type FileData = string | Uint8Array
/** Runs when the new content is complete on the disk, right before it replaces the old one. */
type BeforeReplace = () => Promise<boolean>

/** A new file that must reach the disk before its name does, or a power cut leaves it empty. */
const NEW_AND_FLUSHED = { flag: 'wx', flush: true } as const

/** Longer names are refused by the file systems in use. */
const MAX_NAME_BYTES = 255

/** False when the check refused: the file is as it was. Fails with a code of the file service. */
export function writeAtomically(
  log: FailureLog,
  path: string,
  data: FileData,
  beforeReplace?: BeforeReplace,
): Promise<boolean> {
  const reportLeftover = (error: unknown) => log.error('临时文件清理失败', errorLogDetail(error))
  return mapFailure(log, 'WRITE_FAILED', () =>
    replaceFile(path, data, beforeReplace, reportLeftover),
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
    writeFileSync(temporary, data, NEW_AND_FLUSHED)
    renameSync(temporary, path)
  } catch (error) {
    rmSync(temporary, { force: true })
    throw error
  }
}

/** Between a check and its replacement no other write of ours may replace the checked file. */
const replacements = createWorkQueues()

async function replaceFile(
  path: string,
  data: FileData,
  beforeReplace: BeforeReplace | undefined,
  onLeftover: (error: unknown) => void,
): Promise<boolean> {
  const temporary = temporaryPathOf(path)
  let isReplaced = false
  try {
    await writeFile(temporary, data, NEW_AND_FLUSHED)
    isReplaced = await replacements.run(path, async () => {
      if (beforeReplace && !(await beforeReplace())) return false
      await rename(temporary, path)
      return true
    })
    return isReplaced
  } finally {
    if (!isReplaced) await rm(temporary, { force: true }).catch(onLeftover)
  }
}

/** Beside the target: a file can only be moved in one step within its own disk. */
function temporaryPathOf(path: string): string {
  const ending = `.${randomUUID()}.tmp`
  const name = Buffer.from(`.${basename(path)}`).subarray(0, MAX_NAME_BYTES - ending.length)
  // Streaming leaves out a last character that was cut in two.
  return join(dirname(path), new TextDecoder().decode(name, { stream: true }) + ending)
}
