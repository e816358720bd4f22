import { errorCodeOf } from '../http/cloudRequestError'
import type { PrintQueue } from '../queue/printQueue'
import type { SyncEngineOptions } from './syncOptions'

const MAX_UPLOAD_BATCHES = 10

/** Empties both queues as far as the service takes their records. Unforced, a queue may be waiting. */
export async function uploadRecords(
  { files, transport, log, onStatus }: SyncEngineOptions,
  { force }: { force: boolean },
): Promise<void> {
  async function drain(queue: PrintQueue, warning: string) {
    try {
      for (let batch = 0; batch < MAX_UPLOAD_BATCHES; batch++) {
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
