import { Worker } from 'node:worker_threads'
import type { JoinedPdf } from './joinPdfs'

export type JoinPdfs = (files: readonly Uint8Array[]) => Promise<JoinedPdf>

/** `script` is the built `joinThread`: its library is loaded with the first long export. */
export function joinInThread(script: string): JoinPdfs {
  return async (files) => {
    const worker = new Worker(script, { workerData: files })
    try {
      return await new Promise((resolve, reject) => {
        worker.once('message', resolve)
        worker.once('error', reject)
        // Without a message before it, such as when the memory ends.
        worker.once('exit', (code) => reject(new Error(`The thread ended with ${code}`)))
      })
    } finally {
      await worker.terminate()
    }
  }
}
