import { Worker } from 'node:worker_threads'

/** `script` is a built file that answers its `workerData` with one message. */
export function runInThread<Input, Output>(script: string): (input: Input) => Promise<Output> {
  return async (input) => {
    const worker = new Worker(script, { workerData: input })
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
