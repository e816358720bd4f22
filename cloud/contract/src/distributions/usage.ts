/*
 * Schemas for reporting the pieces printed from a distribution: single records, totals, and the
 * queries that ask for both. The list query extends the summary query, so one time window of from
 * and to serves both. Records come back in pages, while the summary is one object with its
 * breakdowns inside. The objects are strict, so an unknown key fails the parse instead of being
 * dropped.
 */
import { z } from 'zod'
import { count, ordinal, ordinalFromText, text } from '../common/fields'
import { isoTimeSchema, pageSchema, paginationQuerySchema, uuidSchema } from '../common/primitives'
import { piecesOfPrintPoint, piecesOfRevision, piecesOfUser } from '../printing/pieceTotals'
import { printJobStatusSchema } from '../printing/printRecords'

export const distributionUsageRecordSchema = z.strictObject({
  id: uuidSchema,
  revision: ordinal,
  status: printJobStatusSchema,
  startedAt: isoTimeSchema,
  finishedAt: isoTimeSchema,
  submittedPieces: count,
  isReprint: z.boolean(),
  printerName: text(1, 120),
  userId: uuidSchema,
  userDisplayName: text(1, 30),
  deviceName: text(1, 60),
  printPointId: uuidSchema.nullable(),
  printPointName: z.string().nullable(),
  afterDisable: z.boolean(),
  afterRemoval: z.boolean(),
  /** Printed offline after the member's permissions had changed. */
  permissionStale: z.boolean(),
  receivedAt: isoTimeSchema,
})
export type DistributionUsageRecord = z.infer<typeof distributionUsageRecordSchema>

/**
 * The line shapes are plain objects shared with task progress, so strict() is applied here to make
 * them refuse extra keys like the summary around them.
 */
export const distributionUsageSummarySchema = z.strictObject({
  totalPieces: count,
  reprintedPieces: count,
  byPrintPoint: z.array(piecesOfPrintPoint.strict()),
  byUser: z.array(piecesOfUser.strict()),
  byRevision: z.array(piecesOfRevision.strict()),
  lastPrintedAt: isoTimeSchema.nullable(),
})
export type DistributionUsageSummary = z.infer<typeof distributionUsageSummarySchema>

export const distributionUsageSummaryQuerySchema = z.strictObject({
  from: isoTimeSchema.optional(),
  to: isoTimeSchema.optional(),
})
export type DistributionUsageSummaryQuery = z.infer<typeof distributionUsageSummaryQuerySchema>

/**
 * Extending a strict object keeps it strict, so a filter not listed here is refused. A revision
 * arrives as query text, hence ordinalFromText where the record has ordinal.
 */
export const listDistributionUsageQuerySchema = distributionUsageSummaryQuerySchema.extend({
  ...paginationQuerySchema.shape,
  printPointId: uuidSchema.optional(),
  userId: uuidSchema.optional(),
  revision: ordinalFromText.optional(),
})
export type ListDistributionUsageQuery = z.infer<typeof listDistributionUsageQuerySchema>

/**
 * strict() reaches only the page object itself; the records are strict through their own schema.
 */
export const listDistributionUsageResponseSchema = pageSchema(
  distributionUsageRecordSchema,
).strict()
