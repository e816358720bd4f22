import { createHash } from 'node:crypto'
import { constants, type BigIntStats } from 'node:fs'
import { lstat, open, type FileHandle } from 'node:fs/promises'
import type { FileDigest } from '@bridge/records'
import {
  DiskDigestChanged,
  FileServiceError,
  mapFailure,
  systemCodeOf,
  type FailureLog,
} from './fileErrors'

const CHUNK_BYTES = 1024 * 1024

/** Windows knows neither flag. A pipe put in the file's place would block an open without end. */
const READ_THE_FILE_ITSELF =
  constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0) | (constants.O_NONBLOCK ?? 0)

/** One digest of all the parts together. */
export function sha256Of(...parts: readonly (string | Uint8Array)[]): string {
  const hash = createHash('sha256')
  for (const part of parts) hash.update(part)
  return hash.digest('hex')
}

/** Null when there is no file. A digest belongs to one state of the file, or to none. */
export function digest(log: FailureLog, path: string): Promise<FileDigest | null> {
  return mapFailure(log, 'FILE_IO_ERROR', async () => {
    try {
      return await digestUnchanged(path)
    } catch (error) {
      if (systemCodeOf(error) === 'ENOENT') return null
      // A link took the file's place since we looked.
      if (systemCodeOf(error) === 'ELOOP') throw new FileServiceError('INVALID_ARGUMENT')
      throw error
    }
  })
}

async function digestUnchanged(path: string): Promise<FileDigest> {
  const found = await statFile(path)
  const handle = await open(path, READ_THE_FILE_ITSELF)
  try {
    const opened = await handle.stat({ bigint: true })
    if (!opened.isFile() || !isSameFile(opened, found)) {
      throw new FileServiceError('INVALID_ARGUMENT')
    }
    const sha256 = await hashContent(handle)
    if (!isSameState(opened, await statFile(path))) throw new DiskDigestChanged()
    return { sha256 }
  } finally {
    await handle.close()
  }
}

async function statFile(path: string): Promise<BigIntStats> {
  const stats = await lstat(path, { bigint: true })
  if (!stats.isFile()) throw new FileServiceError('INVALID_ARGUMENT')
  return stats
}

async function hashContent(handle: FileHandle): Promise<string> {
  const hash = createHash('sha256')
  const chunks = handle.createReadStream({ autoClose: false, highWaterMark: CHUNK_BYTES })
  for await (const chunk of chunks) hash.update(chunk)
  return hash.digest('hex')
}

function isSameFile(left: BigIntStats, right: BigIntStats): boolean {
  return left.ino === right.ino && left.dev === right.dev
}

function isSameState(left: BigIntStats, right: BigIntStats): boolean {
  return (
    isSameFile(left, right) &&
    left.size === right.size &&
    left.mtimeNs === right.mtimeNs &&
    left.ctimeNs === right.ctimeNs
  )
}
