/*
 * Turns the plain code tables into validators and builds the shapes for overrides, definitions and
 * differences on them. Because the enums are made from the tables, an unknown code fails wherever
 * one of these schemas is used.
 */
import { z } from 'zod'
import { filledText, isDistinct, ordinal } from '../common/fields'
import { BUILTIN_PRESET_KEYS, PERMISSION_CODES } from './codeTables'

const REPEATED_CODE = '权限代码不能重复'

export const permissionCodeSchema = z.enum(PERMISSION_CODES)
export const builtinPresetKeySchema = z.enum(BUILTIN_PRESET_KEYS)

/** In the order in which the groups are shown. */
export const permissionGroupSchema = z.enum([
  'people',
  'library',
  'tasks',
  'distributions',
  'print',
  'team',
])
export type PermissionGroup = z.infer<typeof permissionGroupSchema>

/**
 * With repeats refused, a valid list can never be longer than the table, so the cap turns away no
 * legitimate request.
 */
export const codesSchema = z
  .array(permissionCodeSchema)
  .max(PERMISSION_CODES.length)
  .refine(isDistinct, REPEATED_CODE)

export const permissionOverrideSchema = z.strictObject({
  code: permissionCodeSchema,
  effect: z.enum(['allow', 'deny']),
})
export type PermissionOverride = z.infer<typeof permissionOverrideSchema>

/**
 * Only the code is compared, not the effect: an allow and a deny for the same code count as a
 * repeat, so no code can carry two contradicting overrides.
 */
export const overridesSchema = z
  .array(permissionOverrideSchema)
  .max(PERMISSION_CODES.length)
  .refine((overrides) => isDistinct(overrides.map(({ code }) => code)), REPEATED_CODE)

export const permissionDefinitionSchema = z.strictObject({
  code: permissionCodeSchema,
  group: permissionGroupSchema,
  name: filledText,
  description: filledText,
  /** The code is limited by its holder's data scope. */
  scopeApplicable: z.boolean(),
  identity: z.enum(['office', 'any']),
  sortOrder: ordinal,
})
export type PermissionDefinition = z.infer<typeof permissionDefinitionSchema>

export const listPermissionDefinitionsResponseSchema = z.strictObject({
  items: z.array(permissionDefinitionSchema),
})

export const permissionDiffSchema = z.strictObject({
  added: z.array(permissionCodeSchema),
  removed: z.array(permissionCodeSchema),
  scopeChanged: z.boolean(),
})
export type PermissionDiff = z.infer<typeof permissionDiffSchema>
