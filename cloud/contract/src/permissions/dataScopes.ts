/*
 * Describes which print points a holder's rights reach, in three shapes: as sent, as answered and
 * as carried by a session. The sent form has ids only where the mode needs them, the answered form
 * adds names, and the session form is flat.
 */
import { z } from 'zod'
import { isDistinct, text } from '../common/fields'
import { uuidSchema } from '../common/primitives'

const MAX_SCOPE_POINTS = 200
/**
 * Holds the limit common to all three shapes. Only the sent form adds the check for repeats.
 */
const printPointIds = z.array(uuidSchema).max(MAX_SCOPE_POINTS)

/**
 * The two unions spell these modes out again, so a new mode has to be added there too.
 */
export const scopeModeSchema = z.enum(['all', 'selected_print_points', 'assigned_only'])
export type ScopeMode = z.infer<typeof scopeModeSchema>

/** The form in which a scope is sent. */
export const dataScopeSchema = z.discriminatedUnion('mode', [
  z.strictObject({ mode: z.literal('all') }),
  z.strictObject({
    mode: z.literal('selected_print_points'),
    printPointIds: printPointIds.refine(isDistinct, '打印点不能重复'),
    includeOwnPrintPoint: z.boolean(),
  }),
  z.strictObject({ mode: z.literal('assigned_only') }),
])
export type DataScope = z.infer<typeof dataScopeSchema>

export const printPointRefSchema = z.strictObject({ id: uuidSchema, name: text(1, 40) })
export type PrintPointRef = z.infer<typeof printPointRefSchema>

/**
 * Lets the key be present but only ever empty, so a reader can use printPoints without looking at
 * the mode first.
 */
const noPrintPoints = z.array(printPointRefSchema).max(0)

/** The form in which a scope is answered. */
export const dataScopeViewSchema = z.discriminatedUnion('mode', [
  z.strictObject({ mode: z.literal('all'), printPoints: noPrintPoints }),
  z.strictObject({
    mode: z.literal('selected_print_points'),
    printPointIds,
    includeOwnPrintPoint: z.boolean(),
    printPoints: z.array(printPointRefSchema).max(MAX_SCOPE_POINTS),
  }),
  z.strictObject({ mode: z.literal('assigned_only'), printPoints: noPrintPoints }),
])
export type DataScopeView = z.infer<typeof dataScopeViewSchema>

/** The form in which a session carries it: all three keys, whatever the mode. */
export const sessionScopeSchema = z.strictObject({
  mode: scopeModeSchema,
  printPointIds,
  includeOwnPrintPoint: z.boolean(),
})
export type SessionScope = z.infer<typeof sessionScopeSchema>
