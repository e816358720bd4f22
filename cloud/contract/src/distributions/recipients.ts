/*
 * Defines who receives a distribution and what they may do with it. Recipients are sent as a
 * complete list of print points, optionally narrowed to users, and are shown with ids of their
 * own. Limits can then be changed by those ids.
 */
import { z } from 'zod'
import { isDistinct, text } from '../common/fields'
import { uuidSchema } from '../common/primitives'

export const recipientLimitsSchema = z.strictObject({
  allowQtyEdit: z.boolean(),
  allowCellEdit: z.boolean(),
  allowExport: z.boolean(),
})
export type RecipientLimits = z.infer<typeof recipientLimitsSchema>

/**
 * Limits may be left out here, whereas a recipient that is shown always has them.
 */
export const distributionRecipientInputSchema = z.strictObject({
  printPointId: uuidSchema,
  /** Absent means the whole print point. */
  userIds: z.array(uuidSchema).max(50).refine(isDistinct, '打印员不能重复').optional(),
  limits: recipientLimitsSchema.optional(),
})
export type DistributionRecipientInput = z.infer<typeof distributionRecipientInputSchema>

/**
 * Names a single user or null, unlike the input, which takes a list of users.
 */
export const distributionRecipientSchema = z.strictObject({
  id: uuidSchema,
  printPointId: uuidSchema,
  printPointName: text(1, 40),
  userId: uuidSchema.nullable(),
  userDisplayName: text(1, 30).nullable(),
  limits: recipientLimitsSchema,
})
export type DistributionRecipient = z.infer<typeof distributionRecipientSchema>

export const recipientLimitsChangeSchema = z.strictObject({
  recipientId: uuidSchema,
  limits: recipientLimitsSchema,
})
export type RecipientLimitsChange = z.infer<typeof recipientLimitsChangeSchema>

/** The complete new list. */
export const replaceDistributionRecipientsRequestSchema = z.strictObject({
  recipients: z.array(distributionRecipientInputSchema).min(1).max(100),
})

/**
 * One recipient may appear only once: ids a, b, a give a set of two for three entries and are
 * refused, so no two limits can contradict each other.
 */
export const setDistributionLimitsRequestSchema = z.strictObject({
  limits: z
    .array(recipientLimitsChangeSchema)
    .min(1)
    .max(200)
    .refine(
      (changes) => isDistinct(changes.map(({ recipientId }) => recipientId)),
      '接收方不能重复',
    ),
})
