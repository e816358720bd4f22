import { answerRequest, type JobRequest } from './answerRequest'
import type { JobName } from './sheetFileJobs'

/** What the script for spreadsheet files holds, for workers and for pages without one. */
export { runSheetFileJob } from './sheetFileJobs'

/** In a worker: does what the page that started it asks for. */
export function answerPage(): void {
  // There is no origin to name.
  // oxlint-disable unicorn/require-post-message-target-origin
  self.addEventListener('message', ({ data }: MessageEvent<JobRequest<JobName>>) =>
    answerRequest(data, (reply) => self.postMessage(reply)),
  )
}
