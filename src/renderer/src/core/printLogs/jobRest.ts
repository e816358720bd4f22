import type { PrintLog } from '../document/records'
import type { LabelBalance } from './labelBalance'
import { loggedTemplateIds } from './loggedLabels'

/** Labels that a job has left and nobody has sent since. */
export function restOfJob(job: PrintLog, balance: LabelBalance): number {
  const templateIds = loggedTemplateIds(job)
  return job.rowIds.reduce(
    (sum, rowId) => templateIds.reduce((all, id) => all + balance.leftOf(job, rowId, id), sum),
    0,
  )
}
