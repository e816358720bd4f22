import { z } from 'zod'
import { count, ordinal } from '../common/fields'
import { uuidSchema } from '../common/primitives'

/** The lines of a task's progress and of a distribution's usage. */

export const piecesOfPrintPoint = z.object({
  printPointId: uuidSchema.nullable(),
  name: z.string(),
  pieces: count,
})
export const piecesOfUser = z.object({ userId: uuidSchema, displayName: z.string(), pieces: count })
export const piecesOfRevision = z.object({ revision: ordinal, pieces: count })
