/*
 * Defines the requests that list, create, revise, rename and disable distributions, and the
 * answers to them. Creating and revising share one content schema, and the answers reuse the view
 * schemas. Unknown keys are refused throughout, not dropped.
 */
import { z } from 'zod'
import { activeOrDisabled, isDistinct, note, ordinal, publishedName, text } from '../common/fields'
import { idParamsSchema, pageSchema, paginationQuerySchema, uuidSchema } from '../common/primitives'
import { printConfigSchema } from '../printing/printConfig'
import {
  distributionDetailSchema,
  distributionSummarySchema,
  MAX_DISTRIBUTION_TEMPLATES,
} from './distributionViews'
import { replaceDistributionRecipientsRequestSchema } from './recipients'

/**
 * Nine at most, since the main template takes one of the ten places.
 */
export const extraTemplateVersionIdsSchema = z
  .array(uuidSchema)
  .max(MAX_DISTRIBUTION_TEMPLATES - 1)
  .refine(isDistinct, '附加模板不能重复')

export const distributionIdParamsSchema = idParamsSchema.strict()

/**
 * Replaces the shared cursor rule, which refuses an empty text, with one that accepts it; `limit`
 * keeps its default of 50.
 */
export const listDistributionsQuerySchema = paginationQuerySchema
  .extend({
    cursor: z.string().optional(),
    status: activeOrDisabled.optional(),
    q: text(0, 100).optional(),
  })
  .strict()
export const listDistributionsResponseSchema = pageSchema(distributionSummarySchema).strict()

/**
 * Extending keeps it strict, so both requests built on it refuse unknown keys too.
 */
const revisionContent = z.strictObject({
  templateVersionId: uuidSchema,
  extraTemplateVersionIds: extraTemplateVersionIdsSchema.optional(),
  datasetVersionId: uuidSchema,
  printConfig: printConfigSchema,
  note: note.optional(),
})

/**
 * Takes over the recipients field with its bounds: a new distribution needs between 1 and 100
 * entries.
 */
export const createDistributionRequestSchema = revisionContent.extend({
  name: publishedName,
  ...replaceDistributionRecipientsRequestSchema.shape,
})
export type CreateDistributionRequest = z.infer<typeof createDistributionRequestSchema>

/**
 * Takes no name and no recipients; sending either fails the request.
 */
export const createDistributionRevisionRequestSchema = revisionContent.extend({
  expectedRevision: ordinal,
})
export type CreateDistributionRevisionRequest = z.infer<
  typeof createDistributionRevisionRequestSchema
>

export const distributionResponseSchema = z.strictObject({ distribution: distributionDetailSchema })
export const renameDistributionRequestSchema = z.strictObject({ name: publishedName })
export const disableDistributionRequestSchema = z.strictObject({ reason: note.optional() })
