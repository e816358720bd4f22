import type { ReportFraction } from '../parsedImport'
import type { JobReply, JobRequest } from './answerRequest'
import { createSheetFileWorker, loadSheetFileCode, type SheetFileCode } from './loadSheetFileCode'
import type { JobInput, JobName, JobOutput } from './sheetFileJobs'

interface SheetFileTask<Output> {
  /** Rejects with an `ImportParseCancelledError` after `cancel`. */
  readonly promise: Promise<Output>
  readonly cancel: () => void
}

interface TaskOptions {
  readonly createWorker?: (code: SheetFileCode) => Worker
  readonly onProgress?: ReportFraction
  /** The page does the work itself then, and stands still meanwhile. */
  readonly onWorkerUnavailable?: (reason: string) => void
}

export class ImportParseCancelledError extends Error {
  override readonly name = 'ImportParseCancelledError'
}

class WorkerUnavailableError extends Error {}

/** Each task has a worker of its own: its work cannot be interrupted, only ended. */
export function startSheetFileTask<Name extends JobName>(
  job: Name,
  input: JobInput<Name>,
  options: TaskOptions = {},
): SheetFileTask<JobOutput<Name>> {
  const cancellation = new AbortController()
  return {
    promise: run({ job, input }, cancellation.signal, options),
    cancel: () => cancellation.abort(new ImportParseCancelledError('导入已取消')),
  }
}

async function run<Name extends JobName>(
  request: JobRequest<Name>,
  signal: AbortSignal,
  options: TaskOptions,
): Promise<JobOutput<Name>> {
  const code = await loadSheetFileCode()
  signal.throwIfAborted()
  try {
    return await runInWorker(code, request, signal, options)
  } catch (error) {
    if (!(error instanceof WorkerUnavailableError)) throw error
    options.onWorkerUnavailable?.(error.message)
    return runOnPage(code, request, signal)
  }
}

async function runInWorker<Name extends JobName>(
  code: SheetFileCode,
  request: JobRequest<Name>,
  signal: AbortSignal,
  { createWorker = createSheetFileWorker, onProgress }: TaskOptions,
): Promise<JobOutput<Name>> {
  const worker = startWorker(() => createWorker(code))
  try {
    return await new Promise((resolve, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason))
      worker.addEventListener('error', (event) => {
        event.preventDefault()
        reject(new WorkerUnavailableError(event.message || '解析线程出错'))
      })
      worker.addEventListener('message', ({ data }: MessageEvent<JobReply<Name>>) => {
        if (data.type === 'progress') onProgress?.(data.fraction)
        else if (data.type === 'done') resolve(data.result)
        else reject(data.error)
      })
      // A worker has no origin to name.
      // oxlint-disable-next-line unicorn/require-post-message-target-origin
      worker.postMessage(request)
    })
  } finally {
    worker.terminate()
  }
}

function startWorker(createWorker: () => Worker): Worker {
  try {
    return createWorker()
  } catch (error) {
    throw new WorkerUnavailableError(String(error))
  }
}

async function runOnPage<Name extends JobName>(
  code: SheetFileCode,
  { job, input }: JobRequest<Name>,
  signal: AbortSignal,
): Promise<JobOutput<Name>> {
  // A cancel given by now still counts; none is heard during the work.
  await new Promise((resolve) => setTimeout(resolve))
  signal.throwIfAborted()
  return code().runSheetFileJob(job, input, () => {})
}
