import type { PrintLog } from '../document/records'
import { loggedTemplateIds, type LabelBalance } from './labelBalance'

/** What a start would print now. */
export interface PlannedRows {
  readonly templateIds: readonly string[]
  /** For each template. */
  readonly pieces: ReadonlyMap<string, number>
}

/** Labels that a job has left and nobody has sent since. */
export function restOfJob(job: PrintLog, balance: LabelBalance): number {
  const templateIds = loggedTemplateIds(job)
  return job.rowIds.reduce(
    (sum, rowId) => templateIds.reduce((all, id) => all + balance.leftOf(job, rowId, id), sum),
    0,
  )
}

/** Labels that a start would print again, because their job was stopped and its quantities stayed. */
export function repeatedByStart(
  balance: LabelBalance,
  { templateIds, pieces }: PlannedRows,
): { readonly jobId: string; readonly pieces: number } | null {
  const repeated = new Map<string, number>()
  for (const [rowId, count] of pieces) {
    for (const templateId of templateIds) {
      const { jobId = null, planned = 0, missing = 0 } = balance.lastJob(rowId, templateId) ?? {}
      if (jobId === null || !balance.unfinished.has(jobId) || count !== planned) continue
      repeated.set(jobId, (repeated.get(jobId) ?? 0) + planned - missing)
    }
  }
  const [most] = [...repeated].toSorted(([, one], [, other]) => other - one)
  return most && most[1] > 0 ? { jobId: most[0], pieces: most[1] } : null
}
