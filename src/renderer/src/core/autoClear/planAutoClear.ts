import type { SubmissionSegment } from '../document/records'
import type { PrintJobRow } from '../printJobs/printSource'
import { isPositiveCount } from '../printLogs/multiTemplatePlan'
import { handOut } from '../printLogs/submittedPieces'
import { calcRowCount } from '../quantity/rowCount'

type KeepReason =
  'not-printable' | 'planned-mismatch' | 'not-submitted' | 'templates-incomplete' | 'indivisible'

type AutoClearAction =
  | { readonly kind: 'keep'; readonly reason: KeepReason }
  | { readonly kind: 'clear' | 'remaining'; readonly target: string }

export interface AutoClearPlan {
  readonly rows: readonly (Omit<PrintJobRow, 'plannedPieces'> & { action: AutoClearAction })[]
  /** Rows whose remainder is no whole quantity. */
  readonly unresolvedRowIds: readonly string[]
}

export interface AutoClearPlanInput {
  readonly rows: readonly PrintJobRow[]
  readonly submittedPieces: number
  readonly multiplier: number
  /** Only of a job with several templates. */
  readonly submissionOrder?: readonly SubmissionSegment[]
}

const CLEAR: AutoClearAction = { kind: 'clear', target: '0' }
const keep = (reason: KeepReason): AutoClearAction => ({ kind: 'keep', reason })

/** What each quantity cell should say after a job, going by what really went out. */
export function planAutoClear(input: AutoClearPlanInput): AutoClearPlan {
  const { submittedPieces, multiplier, submissionOrder } = input
  const isUsable =
    Number.isFinite(submittedPieces) && submittedPieces > 0 && isPositiveCount(multiplier)
  const actionOf = submissionOrder ? byOrder(input, submissionOrder) : byPieces(input)
  const rows = (isUsable ? input.rows : []).map((row) => ({
    rowId: row.rowId,
    qtyCellAtStart: row.qtyCellAtStart,
    action: actionOf(row),
  }))
  return {
    rows,
    unresolvedRowIds: rows
      .filter(({ action }) => action.kind === 'keep' && action.reason === 'indivisible')
      .map(({ rowId }) => rowId),
  }
}

function byPieces({ submittedPieces, multiplier }: AutoClearPlanInput) {
  const take = handOut(submittedPieces)
  return (row: PrintJobRow): AutoClearAction => {
    // First of all: a row that is kept has used up its pieces like any other.
    const submitted = take(isPositiveCount(row.plannedPieces) ? row.plannedPieces : 0)
    const doubt = doubtAbout(row, multiplier)
    if (doubt) return keep(doubt)
    if (submitted === 0) return keep('not-submitted')
    const left = row.plannedPieces - submitted
    if (left === 0) return CLEAR
    if (left % multiplier !== 0) return keep('indivisible')
    return { kind: 'remaining', target: String(left / multiplier) }
  }
}

/** One cell cannot say that a template is done and another is not: a row is cleared whole or kept. */
function byOrder(input: AutoClearPlanInput, order: readonly SubmissionSegment[]) {
  const take = handOut(input.submittedPieces)
  const segmentsByRow = new Map<string, { pieceCount: number; submitted: number }[]>()
  for (const { rowId, pieceCount } of order) {
    if (!isPositiveCount(pieceCount)) continue
    const earlier = segmentsByRow.get(rowId) ?? []
    segmentsByRow.set(rowId, [...earlier, { pieceCount, submitted: take(pieceCount) }])
  }
  return (row: PrintJobRow): AutoClearAction => {
    const doubt = doubtAbout(row, input.multiplier)
    if (doubt) return keep(doubt)
    const own = segmentsByRow.get(row.rowId)
    if (!own?.every(({ pieceCount }) => pieceCount === row.plannedPieces)) {
      return keep('planned-mismatch')
    }
    if (own.every(({ submitted }) => submitted === 0)) return keep('not-submitted')
    const isWhole = own.every(({ submitted, pieceCount }) => submitted === pieceCount)
    return isWhole ? CLEAR : keep('templates-incomplete')
  }
}

/** Only a cell that explains the planned pieces is rewritten. */
function doubtAbout(row: PrintJobRow, multiplier: number): KeepReason | null {
  const { count } = calcRowCount(row.qtyCellAtStart, true, multiplier)
  if (count === 0) return 'not-printable'
  return count === row.plannedPieces ? null : 'planned-mismatch'
}
