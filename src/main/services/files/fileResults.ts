import type { FileResult } from '@bridge/records'
import { FileServiceError, FileTooLargeError, type FailureLog } from './fileErrors'

/** A request about a file never throws at the page: what went wrong is part of the answer. */
export async function toFileResult<T>(
  log: FailureLog,
  operation: () => T | Promise<T>,
): Promise<FileResult<T>> {
  try {
    return { ok: true, data: await operation() }
  } catch (error) {
    if (error instanceof FileServiceError) return { ok: false, error: { code: error.code } }
    log.error('文件通道失败', error)
    return { ok: false, error: { code: 'FILE_IO_ERROR' } }
  }
}

/** Only a file to import has a size limit. */
export async function toReadBinaryResult<T>(
  log: FailureLog,
  operation: () => Promise<T>,
): Promise<FileResult<T>> {
  try {
    return { ok: true, data: await operation() }
  } catch (error) {
    if (error instanceof FileTooLargeError) return { ok: false, error: { code: error.code } }
    return toFileResult(log, () => {
      throw error
    })
  }
}
