import { lstatSync, realpathSync } from 'node:fs'
import { lstat, realpath, stat } from 'node:fs/promises'
import { extname, isAbsolute, resolve } from 'node:path'
import { FileServiceError, mapFailure, systemCodeOf, type FailureLog } from './fileErrors'

/** A NUL character would cut the path short for the system: another file than the one checked. */
export function assertPath(value: unknown): asserts value is string {
  if (typeof value !== 'string' || !isAbsolute(value) || value.includes('\0')) {
    throw new FileServiceError('INVALID_ARGUMENT')
  }
}

export function assertText(value: unknown): asserts value is string {
  if (typeof value !== 'string') throw new FileServiceError('INVALID_ARGUMENT')
}

export function hasExtension(path: string, extension: string): boolean {
  return path.toLowerCase().endsWith(`.${extension.toLowerCase()}`)
}

/** A link is no regular file, whatever it points to. */
export async function isRegularFile(path: string): Promise<boolean> {
  return (await lstat(path)).isFile()
}

/**
 * A project opened through a link goes by its file's own name: no save follows a link. Where that
 * name has another ending, which tells what a file is, the link's stays.
 */
export function withoutLink(path: string): string {
  if (!lstatSync(path, { throwIfNoEntry: false })?.isSymbolicLink()) return path
  const file = realpathSync(path)
  return hasExtension(file, extname(path).slice(1)) ? file : path
}

export function exists(log: FailureLog, path: string): Promise<boolean> {
  return mapFailure(log, 'FILE_IO_ERROR', async () => (await presentOrNull(stat(path))) !== null)
}

/** Saving a copy over its own source would pass for a save of both. */
export async function assertDifferentSaveTarget(
  log: FailureLog,
  path: string,
  source: string,
): Promise<void> {
  const isSame =
    resolve(path) === resolve(source) ||
    (await mapFailure(log, 'FILE_IO_ERROR', () => haveSameRealPath(path, source)))
  if (isSame) throw new FileServiceError('INVALID_ARGUMENT')
}

async function haveSameRealPath(path: string, source: string): Promise<boolean> {
  const [realTarget, realSource] = await Promise.all(
    [path, source].map((each) => presentOrNull(realpath(each))),
  )
  if (!realTarget || !realSource) return false
  return process.platform === 'win32'
    ? realTarget.toLowerCase() === realSource.toLowerCase()
    : realTarget === realSource
}

/** Null for what the system reports missing. */
export async function presentOrNull<T>(answer: Promise<T>): Promise<T | null> {
  try {
    return await answer
  } catch (error) {
    if (systemCodeOf(error) === 'ENOENT') return null
    throw error
  }
}
