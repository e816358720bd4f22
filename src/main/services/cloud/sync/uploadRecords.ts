import { errorCodeOf } from '../http/cloudRequestError'
import type { PrintQueue } from '../queue/printQueue'
import type { SyncEngineOptions } from './syncOptions'

/** Changes and packages wait behind an upload, and a slow line needs its time for each batch. */
const MAX_UPLOAD_BATCHES = 10

interface UploadChoices {
  /** Otherwise a queue may be waiting for the time of its next try. */
  force: boolean
  /** The most batches that one run sends of each queue. */
  maxBatches?: number
}

/** Empties both queues as far as the service takes their records. */
export async function uploadRecords(
  { files, transport, log, onStatus }: SyncEngineOptions,
  { force, maxBatches = MAX_UPLOAD_BATCHES }: UploadChoices,
): Promise<void> {
  async function drain(queue: PrintQueue, warning: string) {
    try {
      for (let batch = 0; batch < maxBatches; batch++) {
        const { uploaded, rejected, pending } = await queue.flush(
          transport.uploadPrintRecords,
          force,
        )
        if (uploaded + rejected === 0) return
        onStatus()
        if (pending === 0) return
      }
    } catch (error) {
      log.warn(warning, { code: errorCodeOf(error) })
    }
  }

  await drain(files.queue, '打印记录补传失败，稍后重试')
  await drain(files.sharedQueue, '共享模板打印记录补传失败，稍后重试')
}
