import type { MultiTemplateMode, SubmissionSegment, TemplateSnapshot } from '../document/records'

interface MultiTemplatePlanInput {
  readonly rows: readonly { readonly rowId: string; readonly plannedPieces: number }[]
  readonly templates: readonly TemplateSnapshot[]
  readonly mode: MultiTemplateMode
  readonly batchSize: number
}

/** A part of one segment. */
interface MultiTemplateBatch extends SubmissionSegment {
  segmentIndex: number
  /** Pieces of the segment before it. */
  segmentOffset: number
}

interface MultiTemplatePrintPlan {
  totalPieces: number
  batches: MultiTemplateBatch[]
  mode: MultiTemplateMode
  templates: TemplateSnapshot[]
  submissionOrder: SubmissionSegment[]
}

/** Every row once with each template, in the order in which the pieces are sent. */
export function buildMultiTemplatePrintPlan(input: MultiTemplatePlanInput): MultiTemplatePrintPlan {
  assertInput(input)
  const submissionOrder = orderSegments(input)
  return {
    totalPieces: submissionOrder.reduce((sum, { pieceCount }) => sum + pieceCount, 0),
    batches: splitBatches(submissionOrder, input.batchSize),
    mode: input.mode,
    templates: input.templates.map((template) => ({ ...template })),
    submissionOrder,
  }
}

/** The one rule for the two orders: plans, pages and records must agree on it. */
export function inPrintOrder<Row, Template, Pair>(
  rows: readonly Row[],
  templates: readonly Template[],
  mode: MultiTemplateMode,
  pair: (row: Row, template: Template) => Pair,
): Pair[] {
  return mode === 'row' && templates.length > 1
    ? rows.flatMap((row) => templates.map((template) => pair(row, template)))
    : templates.flatMap((template) => rows.map((row) => pair(row, template)))
}

export function isPositiveCount(value: unknown): value is number {
  return typeof value === 'number' && Number.isSafeInteger(value) && value > 0
}

function assertInput({ rows, templates, batchSize }: MultiTemplatePlanInput): void {
  if (templates.length === 0) throw new RangeError('至少选择一个模板')
  if (new Set(templates.map(({ id }) => id)).size < templates.length) {
    throw new RangeError('不能重复选择同一个模板')
  }
  if (!isPositiveCount(batchSize)) throw new RangeError('打印批次大小必须是正整数')
  if (rows.some(({ rowId, plannedPieces }) => rowId === '' || !isPositiveCount(plannedPieces))) {
    throw new RangeError('打印行必须有稳定标识和正整数张数')
  }
}

function orderSegments({ rows, templates, mode }: MultiTemplatePlanInput): SubmissionSegment[] {
  return inPrintOrder(rows, templates, mode, ({ rowId, plannedPieces }, { id }) => ({
    rowId,
    templateId: id,
    pieceCount: plannedPieces,
  }))
}

function splitBatches(order: readonly SubmissionSegment[], size: number): MultiTemplateBatch[] {
  return order.flatMap(({ rowId, templateId, pieceCount }, segmentIndex) =>
    Array.from({ length: Math.ceil(pieceCount / size) }, (_, index) => ({
      pieceCount: Math.min(size, pieceCount - index * size),
      rowId,
      templateId,
      segmentIndex,
      segmentOffset: index * size,
    })),
  )
}
