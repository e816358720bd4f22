import { z } from 'zod'
import { sessionInfoSchema } from './account/session'
import { paginationQuerySchema, uuidSchema } from './common/primitives'
import { sharedTemplateSummarySchema } from './distributions/distributionViews'
import { taskSummarySchema } from './tasks/tasks'

/** Without a cursor it asks for everything from the start. */
export const syncChangesQuerySchema = paginationQuerySchema

export const syncChangesResponseSchema = z.object({
  tasks: z.array(taskSummarySchema),
  removedTaskIds: z.array(uuidSchema),
  distributions: z.array(sharedTemplateSummarySchema).optional(),
  removedDistributionIds: z.array(uuidSchema).optional(),
  nextCursor: z.string(),
  hasMore: z.boolean(),
  /** The cursor is of no use any more: the client drops what it holds and asks without one. */
  resetRequired: z.boolean(),
  session: sessionInfoSchema,
})
export type SyncChangesResponse = z.infer<typeof syncChangesResponseSchema>
