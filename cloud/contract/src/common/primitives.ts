/*
 * Supplies the small schemas that the other contracts share: times, ids, roles, paging and query
 * flags.
 */
import { z } from 'zod'
import { filledText } from './fields'

const ISO_TIME = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}\.\d{3}Z$/

export const isoTimeSchema = z
  .string()
  .regex(ISO_TIME, '必须是 UTC ISO 8601 时间（含毫秒）')
  .refine(namesRealTime, '时间无效')

export const uuidSchema = z.uuidv4()
export const sha256HexSchema = z.string().regex(/^[0-9a-f]{64}$/)

export const userRoleSchema = z.enum(['admin', 'designer', 'printer'])
export type UserRole = z.infer<typeof userRoleSchema>

/**
 * Query numbers arrive as text, so "20" becomes 20; a missing limit becomes 50, and 201 is
 * refused, not cut down.
 */
export const paginationQuerySchema = z.object({
  cursor: filledText.optional(),
  limit: z.coerce.number().int().min(1).max(200).default(50),
})
export type PaginationQuery = z.infer<typeof paginationQuerySchema>

export function pageSchema<Item extends z.ZodType>(item: Item) {
  return z.object({ items: z.array(item), nextCursor: z.string().nullable() })
}

export interface Page<Item> {
  items: Item[]
  /** Null on the last page. */
  nextCursor: string | null
}

export const idParamsSchema = z.object({ id: uuidSchema })
export const userIdParamsSchema = z.object({ userId: uuidSchema })
export const emptyRequestSchema = z.strictObject({})
/** The answer is HTTP 204. */
export const noContentSchema = z.undefined()

/**
 * Compares the text, since plain coercion would turn "false" into true.
 */
export const queryBooleanSchema = z
  .union([z.boolean(), z.enum(['true', 'false'])])
  .transform((value) => value === true || value === 'true')

/**
 * Writing the date back exposes a rollover: 2023-02-30 comes back as 2023-03-02 and is refused.
 * Text of another form that still parses passes here, leaving the pattern to report it.
 */
function namesRealTime(value: string): boolean {
  const time = new Date(value)
  if (Number.isNaN(time.getTime())) return false
  // Dates take 30 February for a day in March.
  return !ISO_TIME.test(value) || time.toISOString() === value
}
