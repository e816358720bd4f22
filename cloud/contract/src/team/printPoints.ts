/*
 * Checks what is sent and answered about a team's print points: the record itself, the listing
 * with its query, and the bodies that create or change one. The types are inferred from the
 * schemas, so a changed field reaches the check at run time and the compiler together.
 */
import { z } from 'zod'
import { activeOrDisabled, count, hasChange, NOTHING_TO_CHANGE, text } from '../common/fields'
import { isoTimeSchema, queryBooleanSchema, uuidSchema } from '../common/primitives'

export const printPointSchema = z.object({
  id: uuidSchema,
  name: text(1, 40),
  /** The team's own warehouse; it cannot be deleted. */
  isInternal: z.boolean(),
  allowQtyEdit: z.boolean(),
  allowExport: z.boolean(),
  activePrinterCount: count,
  /** Present when the query asks for them. */
  printers: z
    .array(z.strictObject({ id: uuidSchema, displayName: text(1, 30), status: activeOrDisabled }))
    .optional(),
  createdAt: isoTimeSchema,
  updatedAt: isoTimeSchema,
})
export type PrintPoint = z.infer<typeof printPointSchema>

/**
 * Strict, so a misspelt parameter is refused instead of being dropped unnoticed.
 */
export const listPrintPointsQuerySchema = z.strictObject({
  includePrinters: queryBooleanSchema.optional(),
})
export const listPrintPointsResponseSchema = z.object({ items: z.array(printPointSchema) })

export const createPrintPointRequestSchema = z.object({
  name: text(1, 40),
  allowQtyEdit: z.boolean().optional(),
  allowExport: z.boolean().optional(),
})
export type CreatePrintPointRequest = z.infer<typeof createPrintPointRequestSchema>

/**
 * Built from the creation body, so a field added there can be changed too. An object that
 * hasChange refuses fails with NOTHING_TO_CHANGE.
 */
export const updatePrintPointRequestSchema = createPrintPointRequestSchema
  .partial()
  .refine(hasChange, NOTHING_TO_CHANGE)
export type UpdatePrintPointRequest = z.infer<typeof updatePrintPointRequestSchema>

export const printPointResponseSchema = z.object({ printPoint: printPointSchema })
