/*
 * Defines how finished print jobs are reported in batches, answered one by one and listed again
 * later. A common strict record is extended in two ways: with task fields at the top level, or
 * with a source object that names a task or a distribution. The listed form builds on the task
 * variant and adds what the service knows about user, device and print point.
 */
import { z } from 'zod'
import { errorCodeSchema } from '../common/errors'
import { count, filledText, ordinal, text } from '../common/fields'
import { isoTimeSchema, pageSchema, paginationQuerySchema, uuidSchema } from '../common/primitives'
import { MAX_DATASET_ROWS } from '../library/libraryFields'

export const printJobStatusSchema = z.enum(['completed', 'stopped', 'failed'])

/**
 * Planned and submitted are kept apart so that a job that stopped early can be told: 10 planned
 * and 4 submitted, for example.
 */
export const printRecordRowSchema = z.object({
  rowId: filledText,
  planned: count,
  submitted: count,
})
export type PrintRecordRow = z.infer<typeof printRecordRowSchema>

export const scanCheckFailureSchema = z.object({
  /** A Data Matrix symbol holds up to 3,116 digits. */
  value: text(0, 4096),
  reason: z.enum(['not-in-batch', 'invalid-format', 'duplicate']),
  scannedAt: isoTimeSchema,
})
export type ScanCheckFailure = z.infer<typeof scanCheckFailureSchema>

/**
 * Each failed piece needs its own entry: 10 checked and 8 passed demand exactly 2 failures. The
 * list therefore cannot be shortened without breaking the sum.
 */
export const scanCheckSchema = z
  .object({
    checkedPieces: count,
    passedPieces: count,
    failures: z.array(scanCheckFailureSchema).max(20_000),
    lastCheckedAt: isoTimeSchema,
  })
  .refine(
    (check) => check.passedPieces + check.failures.length === check.checkedPieces,
    '扫码核对的通过数与失败明细必须等于核对张数',
  )
export type ScanCheck = z.infer<typeof scanCheckSchema>

/**
 * The revision is called taskRevision for a task but plain revision for a distribution, and
 * strictness refuses the wrong name.
 */
export const printRecordSourceSchema = z.discriminatedUnion('kind', [
  z.strictObject({ kind: z.literal('task'), taskId: uuidSchema, taskRevision: ordinal }),
  z.strictObject({
    kind: z.literal('distribution'),
    distributionId: uuidSchema,
    revision: ordinal,
  }),
])
export type PrintRecordSource = z.infer<typeof printRecordSourceSchema>

/**
 * Both input forms inherit this strictness, and the union below depends on it to tell them apart.
 * The last two fields may be missing or null.
 */
export const printRecordCommonSchema = z.strictObject({
  /** The id of the print log entry; the service knows a repeat by it. */
  id: uuidSchema,
  templateVersionId: uuidSchema,
  datasetVersionId: uuidSchema,
  status: printJobStatusSchema,
  startedAt: isoTimeSchema,
  finishedAt: isoTimeSchema,
  plannedPieces: count,
  submittedPieces: count,
  rows: z.array(printRecordRowSchema).max(MAX_DATASET_ROWS),
  isReprint: z.boolean(),
  reprintOf: uuidSchema.nullable(),
  printerName: text(1, 120),
  clientAppVersion: text(1, 20),
  permissionVersion: ordinal.nullable().optional(),
  scanCheck: scanCheckSchema.nullable().optional(),
})

/** The form in which a task's record travels. */
export const legacyPrintRecordInputSchema = printRecordCommonSchema.extend({
  taskId: uuidSchema,
  taskRevision: ordinal,
})
export type LegacyPrintRecordInput = z.infer<typeof legacyPrintRecordInputSchema>

/** The form in which a shared template's record travels. */
export const sourcedPrintRecordInputSchema = printRecordCommonSchema.extend({
  source: printRecordSourceSchema,
})
export type SourcedPrintRecordInput = z.infer<typeof sourcedPrintRecordInputSchema>

/**
 * Exactly one form can match: a record with both taskId and source fails each branch on the extra
 * key, and a record with neither lacks required fields.
 */
export const printRecordWireInputSchema = z.union([
  legacyPrintRecordInputSchema,
  sourcedPrintRecordInputSchema,
])
export const printRecordInputSchema = printRecordWireInputSchema
export type PrintRecordInput = z.infer<typeof printRecordInputSchema>

/**
 * A single malformed record fails the parse of the whole batch, so the outcomes per record apply
 * only to batches that are well formed.
 */
export const printRecordBatchRequestSchema = z.strictObject({
  records: z.array(printRecordInputSchema).max(100),
})

/**
 * Each result repeats the record's id, so a sender can match outcomes without relying on order.
 */
export const printRecordBatchResponseSchema = z.object({
  results: z.array(
    z.object({
      id: uuidSchema,
      outcome: z.enum(['accepted', 'duplicate', 'rejected']),
      code: errorCodeSchema.optional(),
    }),
  ),
})
export type PrintRecordBatchResponse = z.infer<typeof printRecordBatchResponseSchema>

/** What the service adds to a record that it lists. */
export const printRecordViewFields = {
  scanCheck: scanCheckSchema.nullable(),
  userId: uuidSchema,
  userDisplayName: filledText,
  deviceId: uuidSchema,
  deviceName: filledText,
  printPointId: uuidSchema.nullable(),
  printPointName: z.string().nullable(),
  afterRevoke: z.boolean(),
  afterDisable: z.boolean().optional(),
  afterRemoval: z.boolean().optional(),
  permissionStale: z.boolean().optional(),
  permissionVersion: ordinal.nullable().optional(),
  receivedAt: isoTimeSchema,
  source: printRecordSourceSchema.optional(),
}

/**
 * The added fields replace those of the same name: scanCheck may be missing in the input, but must
 * be present here, if only as null. taskId and taskRevision stay required, even when source is
 * given.
 */
export const printRecordViewSchema = legacyPrintRecordInputSchema.extend(printRecordViewFields)
export type PrintRecordView = z.infer<typeof printRecordViewSchema>

export const listPrintRecordsQuerySchema = paginationQuerySchema
export const listPrintRecordsResponseSchema = pageSchema(printRecordViewSchema)
