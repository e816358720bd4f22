import { answerRequest, type JobRequest } from './answerRequest'
import type { JobName } from './sheetFileJobs'

// In a worker the answers go to the page that started it: there is no origin to name.
// oxlint-disable unicorn/require-post-message-target-origin
self.addEventListener('message', ({ data }: MessageEvent<JobRequest<JobName>>) =>
  answerRequest(data, (reply) => self.postMessage(reply)),
)
