import type { LabelBalance } from './labelBalance'
import type { StartRow } from './startedAgain'

/** How the quantities of the sheet are to be read. */
interface QuantityRule {
  /** Whether it was cut to what is missing of the row. */
  readonly isRest: (rowId: string) => boolean
  /** The office has sent them all anew, of an order that may be done in part. */
  readonly areRevised: boolean
  /** Whether the row came anew with a table, whose order may be done in part or ask for less now. */
  readonly isOfTable: (rowId: string) => boolean
  /** Whether its table may be the printed one, which came again with nothing more to print. */
  readonly mayBeSame: (rowId: string) => boolean
  /** Once printed, they are cleared: what stands there was typed since, or a stopped job left it. */
  readonly areCleared: boolean
}

export interface RepeatedLabels {
  /** On garments, of those that the start would print. */
  readonly pieces: number
  /** The same for each row that has any. */
  readonly piecesOfRows: ReadonlyMap<string, number>
  /** The others that it would print. */
  readonly left: number
  /** What is left of each row that has any on garments, for each template. */
  readonly rows: ReadonlyMap<string, number>
  /** Those whose last job asked for other quantities: no record says that they are done. */
  readonly unrecorded: ReadonlySet<string>
  /** Whether templates have different shares of a row left: no quantity can say that. */
  readonly isUneven: boolean
  /** The last jobs of those rows. */
  readonly jobIds: ReadonlySet<string | null>
}

/**
 * Labels that a start would print once more beside others. Null where all of them are out: whoever
 * repeats a whole order wants just that, unless it is a table that came again.
 */
export function repeatedLabels(
  start: readonly StartRow[],
  templateIds: readonly string[],
  balance: LabelBalance,
  rule: QuantityRule,
): RepeatedLabels | null {
  const rows = start
    .filter(({ planned }) => planned > 0)
    .map((row) => outOf(row, templateIds, balance, rule))
  const repeated = rows.filter(({ pieces }) => pieces > 0)
  const others = rows.filter(({ left }) => left > 0)
  // Whoever has typed most quantities anew orders anew, and some may be what they were.
  const isNextOrder =
    others.length > repeated.length && others.every(({ isOrderedAgain }) => isOrderedAgain)
  const isWholeAgain = others.length === 0 && !repeated.some(({ rowId }) => rule.mayBeSame(rowId))
  if (repeated.length === 0 || isWholeAgain || (others.length > 0 && isNextOrder)) return null

  return {
    pieces: repeated.reduce((sum, { pieces }) => sum + pieces, 0),
    piecesOfRows: new Map(repeated.map(({ rowId, pieces }) => [rowId, pieces])),
    left: others.reduce((sum, { left }) => sum + left, 0),
    rows: new Map(repeated.map(({ rowId, planned, out }) => [rowId, planned - Math.min(...out)])),
    unrecorded: new Set(repeated.flatMap((row) => (row.isRecorded ? [] : row.rowId))),
    isUneven: repeated.some(({ out }) => new Set(out).size > 1),
    jobIds: new Set(repeated.flatMap((row) => row.jobIds)),
  }
}

function outOf(
  { rowId, planned, texts }: StartRow,
  templateIds: readonly string[],
  balance: LabelBalance,
  { isRest, areRevised, isOfTable, areCleared }: QuantityRule,
) {
  /** With the text that the row has now. */
  const everOut = templateIds.map((id, index) => {
    const text = texts[index] ?? ''
    return isOfTable(rowId)
      ? balance.outForOrder(rowId, id, text)
      : balance.out(rowId, id) - balance.older(rowId, id, text)
  })
  const last = templateIds.map((id) => balance.lastJob(rowId, id))
  const out = everOut.map((same, index) => {
    if (isOfTable(rowId)) return Math.min(planned, same)
    // More than it asks for are of an earlier order.
    if (areRevised && same <= planned) return same
    const job = last[index]
    const isDue = isRest(rowId) || (areCleared && !balance.unfinished.has(job?.jobId ?? ''))
    if (!job || isDue) return 0
    // Whoever raises the quantity of a stopped job may mean its order, unless he typed what is left.
    const isRaised = !areCleared && job.missing > 0 && planned > job.planned
    return job.planned === planned || isRaised ? Math.min(job.planned - job.missing, same) : 0
  })
  const pieces = out.reduce((sum, count) => sum + count, 0)
  // Where printed quantities are cleared, the row asks for just those.
  const isRestOfStopped = last.some(
    (job) => job && job.missing > 0 && [job.planned, job.missing].includes(planned),
  )
  return {
    rowId,
    planned,
    out,
    pieces,
    left: planned * templateIds.length - pieces,
    isOrderedAgain:
      pieces === 0 && !isRest(rowId) && !isRestOfStopped && everOut.some((same) => same > 0),
    isRecorded: last.every((job) => job?.planned === planned),
    jobIds: last.map((job) => job?.jobId ?? null),
  }
}
