/*
 * Defines how distributions are shown, in layers that extend one another. A common head feeds both
 * the summary for lists and the printer's view; the detail adds revisions and recipients to the
 * summary. Each layer stays strict, so a field added to the head becomes required in all three
 * views at once.
 */
import { z } from 'zod'
import { activeOrDisabled, count, note, ordinal, publishedName, text } from '../common/fields'
import { isoTimeSchema, uuidSchema } from '../common/primitives'
import { labelSizeFields, libraryName, MAX_DATASET_ROWS } from '../library/libraryFields'
import { printConfigSchema } from '../printing/printConfig'
import { distributionRecipientSchema, recipientLimitsSchema } from './recipients'

/** The main template and its extra ones together. */
export const MAX_DISTRIBUTION_TEMPLATES = 10

/**
 * Names one exact version of a template; extra templates are listed in this form.
 */
export const distributionTemplateRefSchema = z.strictObject({
  templateId: uuidSchema,
  templateName: libraryName,
  templateVersionId: uuidSchema,
  templateVersionNo: ordinal,
})
export type DistributionTemplateRef = z.infer<typeof distributionTemplateRefSchema>

/**
 * The main template's four fields lie directly on the revision, while the extras form a list of
 * the same shape. With ten templates in all, that list holds nine.
 */
export const distributionRevisionViewSchema = distributionTemplateRefSchema.extend({
  revision: ordinal,
  datasetId: uuidSchema,
  datasetName: libraryName,
  datasetVersionId: uuidSchema,
  datasetVersionNo: ordinal,
  /** Left out rather than empty, so that desktops which do not know the key keep working. */
  extraTemplates: z
    .array(distributionTemplateRefSchema)
    .min(1)
    .max(MAX_DISTRIBUTION_TEMPLATES - 1)
    .optional(),
  printConfig: printConfigSchema,
  label: z.strictObject(labelSizeFields),
  rowCount: count.max(MAX_DATASET_ROWS),
  note: note.nullable(),
  createdBy: uuidSchema,
  createdByDisplayName: text(1, 30),
  createdAt: isoTimeSchema,
})
export type DistributionRevisionView = z.infer<typeof distributionRevisionViewSchema>

/**
 * Holds only what every reader may be shown, because the printer's view is built on it as well.
 */
const distributionHead = z.strictObject({
  id: uuidSchema,
  name: publishedName,
  status: activeOrDisabled,
  revision: ordinal,
  templateName: libraryName,
  templateVersionNo: ordinal,
  datasetName: libraryName,
  datasetVersionNo: ordinal,
  publishedAt: isoTimeSchema,
  updatedAt: isoTimeSchema,
  disabledAt: isoTimeSchema.nullable(),
})

/**
 * At most five names are carried, but the count has no such limit: 12 points may come with five
 * names. Take totals from the count, not from the length of the list.
 */
export const distributionSummarySchema = distributionHead.extend({
  recipientPointCount: count,
  recipientPointNames: z.array(text(1, 40)).max(5),
  createdByDisplayName: text(1, 30),
  lastPrintedAt: isoTimeSchema.nullable(),
})
export type DistributionSummary = z.infer<typeof distributionSummarySchema>
export type DistributionStatus = DistributionSummary['status']

/**
 * `current` has the same shape as the entries of `revisions`. The length of `recipients` is not
 * the total while some are out of scope.
 */
export const distributionDetailSchema = distributionSummarySchema.extend({
  current: distributionRevisionViewSchema,
  revisions: z.array(distributionRevisionViewSchema),
  recipients: z.array(distributionRecipientSchema),
  /** They are not listed; while there are any, the caller cannot change the distribution. */
  outOfScopeRecipientCount: count,
})
export type DistributionDetail = z.infer<typeof distributionDetailSchema>

/** A distribution as a printer sees it. */
export const sharedTemplateSummarySchema = distributionHead.extend({
  revisionNote: note.nullable(),
  label: z.strictObject(labelSizeFields),
  rowCount: count.max(MAX_DATASET_ROWS),
  limits: recipientLimitsSchema,
})
export type SharedTemplateSummary = z.infer<typeof sharedTemplateSummarySchema>
