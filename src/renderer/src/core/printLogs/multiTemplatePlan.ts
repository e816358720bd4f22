/*
 * Settles in which order a job sends its rows and templates. `orderSegments` checks the job, then
 * has `inPrintOrder` pair rows with templates and makes a segment of every pair. The pairing is
 * generic, so that `loggedLabels` can rebuild the same order from a record.
 */
import type { MultiTemplateMode, SubmissionSegment, TemplateSnapshot } from '../document/records'

interface MultiTemplateJob {
  readonly rows: readonly { readonly rowId: string; readonly plannedPieces: number }[]
  readonly templates: readonly TemplateSnapshot[]
  readonly mode: MultiTemplateMode
}

/** Every row once with each template, in the order in which the pieces are sent. */
export function orderSegments(job: MultiTemplateJob): SubmissionSegment[] {
  assertCountable(job)
  return inPrintOrder(job.rows, job.templates, job.mode, ({ rowId, plannedPieces }, { id }) => ({
    rowId,
    templateId: id,
    pieceCount: plannedPieces,
  }))
}

/** The one rule for the two orders: plans, pages and records must agree on it. */
export function inPrintOrder<Row, Template, Pair>(
  rows: readonly Row[],
  templates: readonly Template[],
  mode: MultiTemplateMode,
  pair: (row: Row, template: Template) => Pair,
): Pair[] {
  // Rows A and C with T1 and T2 give A1 A2 C1 C2 by row, and A1 C1 A2 C2 by template. With one
  // template both come to the same.
  return mode === 'row' && templates.length > 1
    ? rows.flatMap((row) => templates.map((template) => pair(row, template)))
    : templates.flatMap((template) => rows.map((row) => pair(row, template)))
}

export function isPositiveCount(value: unknown): value is number {
  return typeof value === 'number' && Number.isSafeInteger(value) && value > 0
}

function assertCountable({ rows, templates }: MultiTemplateJob): void {
  if (templates.length === 0) throw new RangeError('至少选择一个模板')
  if (new Set(templates.map(({ id }) => id)).size < templates.length) {
    throw new RangeError('不能重复选择同一个模板')
  }
  // No rows at all pass and give an empty plan, but a row of zero pieces throws: callers must
  // leave it out.
  if (rows.some(({ rowId, plannedPieces }) => rowId === '' || !isPositiveCount(plannedPieces))) {
    throw new RangeError('打印行必须有稳定标识和正整数张数')
  }
}
