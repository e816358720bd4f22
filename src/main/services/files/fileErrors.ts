import type { FileErrorCode } from '@/core/fileErrorCode'
import type { LogService } from '../log/logService'

export type FailureLog = Pick<LogService, 'error'>

/** A failure that the page can act on: it learns the code, the log the rest. */
export class FileServiceError extends Error {
  override readonly name: string = 'FileServiceError'

  constructor(readonly code: FileErrorCode) {
    super('文件操作未完成')
  }
}

export class DiskDigestChanged extends FileServiceError {
  constructor() {
    super('FILE_IO_ERROR')
  }
}

const SYSTEM_CODES: Record<string, FileErrorCode> = {
  ENOENT: 'FILE_NOT_FOUND',
  ENOSPC: 'DISK_FULL',
  EDQUOT: 'DISK_FULL',
  EACCES: 'NO_PERMISSION',
  EPERM: 'NO_PERMISSION',
}

/** Runs one step of a file operation, so that whatever fails in it leaves with a code of ours. */
export async function mapFailure<T>(
  log: FailureLog,
  fallback: FileErrorCode,
  step: () => T | Promise<T>,
): Promise<T> {
  try {
    return await step()
  } catch (error) {
    if (error instanceof FileServiceError) throw error
    log.error('文件操作失败', error)
    throw new FileServiceError(SYSTEM_CODES[systemCodeOf(error) ?? ''] ?? fallback)
  }
}

export function isDiskFull(error: unknown): boolean {
  return SYSTEM_CODES[systemCodeOf(error) ?? ''] === 'DISK_FULL'
}

export function systemCodeOf(error: unknown): string | undefined {
  if (!(error instanceof Error) || !('code' in error)) return undefined
  return typeof error.code === 'string' ? error.code : undefined
}
