import { runSheetFileJob, type JobInput, type JobName, type JobOutput } from './sheetFileJobs'

export interface JobRequest<Name extends JobName> {
  readonly job: Name
  readonly input: JobInput<Name>
}

export type JobReply<Name extends JobName> =
  | { readonly type: 'progress'; readonly fraction: number }
  | { readonly type: 'done'; readonly result: JobOutput<Name> }
  | { readonly type: 'failed'; readonly error: unknown }

const PROGRESS_MIN_STEP = 0.01

export async function answerRequest<Name extends JobName>(
  { job, input }: JobRequest<Name>,
  reply: (reply: JobReply<Name>) => void,
): Promise<void> {
  let reported = -1
  try {
    const result = await runSheetFileJob(job, input, (fraction) => {
      if (fraction < reported + PROGRESS_MIN_STEP) return
      reported = fraction
      reply({ type: 'progress', fraction })
    })
    reply({ type: 'done', result })
  } catch (error) {
    reply({ type: 'failed', error })
  }
}
