import type { PrintResult } from '@bridge/records'
import { isDiskFull } from '../files/fileErrors'
import { errorMessage } from './errorMessage'
import { userFacingFailure } from './raster/failureText'
import type { PrintSink } from './types'

const DOUBT_HINT = '这一批里已经发出的标签可能还会打出来，请先核对实物。'

/** Else the user would look for the fault at the printer. */
const DISK_FULL = '磁盘空间已经不够了，请清理一些空间再打'

/** The batch has failed, and yet its labels, or some of them, may come out of the printer. */
export class MayBeOutError extends Error {
  constructor(
    message: string,
    readonly pages: number | 'all' = 'all',
  ) {
    super(message)
  }
}

/** Ends what the sink has begun, and answers the error that its batch fails with. */
export async function abandonBatch(sink: PrintSink, error: unknown): Promise<unknown> {
  const pages = await sink.abort()
  return pages > 0 ? new MayBeOutError(errorMessage(error), pages) : error
}

export function failedResult(error: unknown, inWords: (message: string) => string): PrintResult {
  const message = isDiskFull(error) ? DISK_FULL : errorMessage(error)
  if (!(error instanceof MayBeOutError)) return { success: false, failureReason: inWords(message) }
  const failureReason = userFacingFailure(message, DOUBT_HINT)
  return { success: false, failureReason, mayBeOut: error.pages }
}
