import type { LabelBalance } from './labelBalance'

/** A row of the next start. */
export interface StartRow {
  readonly rowId: string
  /** For each template. */
  readonly planned: number
  /** What its labels say, by template. */
  readonly texts: readonly string[]
}

/** A start that asks for just what the last jobs of its rows were to print. */
export interface StartedAgain {
  /** Jobs among them that were stopped: it begins them anew, from their first label. */
  readonly stoppedIds: ReadonlySet<string | null>
  /** Labels on garments of their orders. Those of this start take their place. */
  readonly repeated: number
  /** For each template and row the others that it prints. */
  readonly newPieces: number[][]
  /** Whether labels on garments of these orders, if any was stopped of that, say something else. */
  readonly isChanged: boolean
}

/** Null when anything is ordered anew. A quantity that was cut to what is missing is no order. */
export function startedAgain(
  start: readonly StartRow[],
  templateIds: readonly string[],
  balance: LabelBalance,
  isRest: (rowId: string) => boolean,
): StartedAgain | null {
  const labels = start.flatMap(({ rowId, planned, texts }) =>
    planned === 0 || isRest(rowId)
      ? []
      : templateIds.map((id, index) => {
          return { planned, text: texts[index], job: balance.lastJob(rowId, id) }
        }),
  )
  const jobs = labels.flatMap(({ planned, text, job }) =>
    job?.planned === planned ? { ...job, now: text } : [],
  )
  if (jobs.length < labels.length) return null

  // Another of its templates may be the one that lacks labels.
  const stoppedIds = new Set(
    jobs.flatMap(({ jobId, inSheet }) =>
      inSheet.some((one) => one.jobId === jobId && one.missing > 0) ? jobId : [],
    ),
  )
  const stopped = jobs.filter(({ jobId }) => stoppedIds.has(jobId))
  const freshOf = ({ rowId, planned }: StartRow, templateId: string) => {
    const job = isRest(rowId) ? null : balance.lastJob(rowId, templateId)
    return job && stoppedIds.has(job.jobId)
      ? Math.min(planned, job.missing - job.repeated)
      : planned
  }
  const newPieces = templateIds.map((id) => start.map((row) => freshOf(row, id)))
  return {
    stoppedIds,
    repeated: stopped.reduce(
      (sum, { planned, missing, repeated }) => sum + planned - (missing - repeated),
      0,
    ),
    newPieces,
    isChanged: (stopped.length > 0 ? stopped : jobs).some(({ garments, orderId, now }) =>
      garments.some((one) => one.orderId === orderId && one.text !== null && one.text !== now),
    ),
  }
}
