/*
 * Covers reading and changing the permissions of members, one at a time or in a batch. A member's
 * rights are described by a preset, personal overrides and a scope, and the detail also lists the
 * effective result code by code. A single change states the permission version it expects and
 * replaces the override list, while a batch changes either the preset or the scope.
 */
import { z } from 'zod'
import { count, isDistinct, ordinal, text } from '../common/fields'
import { isoTimeSchema, userRoleSchema, uuidSchema } from '../common/primitives'
import {
  overridesSchema,
  permissionCodeSchema,
  permissionDiffSchema,
  permissionOverrideSchema,
} from './codes'
import { PERMISSION_CODES } from './codeTables'
import { dataScopeSchema, dataScopeViewSchema } from './dataScopes'
import { presetRefSchema } from './presets'

/**
 * Used for both the members requested and the members answered, so the answer has room for a line
 * on each.
 */
export const MAX_BATCH_MEMBERS = 200

/**
 * Source and blockedBy are separate, so a code can be shown as coming from the preset and still be
 * held back.
 */
export const effectivePermissionItemSchema = z.strictObject({
  code: permissionCodeSchema,
  granted: z.boolean(),
  source: z.enum(['preset', 'personal_allow', 'personal_deny', 'none']),
  blockedBy: z.enum(['identity', 'print_point']).nullable(),
})
export type EffectivePermissionItem = z.infer<typeof effectivePermissionItemSchema>

/**
 * The effective list must have exactly as many entries as there are codes, so a code that is not
 * granted is listed with granted false instead of left out. Adding a code to the table makes
 * answers of the old length fail.
 */
export const userPermissionDetailSchema = z.strictObject({
  userId: uuidSchema,
  identity: userRoleSchema,
  printPointId: uuidSchema.nullable(),
  preset: presetRefSchema.extend({ version: ordinal }),
  overrides: z.array(
    permissionOverrideSchema.extend({
      updatedAt: isoTimeSchema,
      updatedByDisplayName: text(1, 30).nullable(),
    }),
  ),
  scope: z.strictObject({ inherited: z.boolean(), value: dataScopeViewSchema }),
  effective: z.array(effectivePermissionItemSchema).length(PERMISSION_CODES.length),
  isSuperAdmin: z.boolean(),
  permissionVersion: ordinal,
})
export type UserPermissionDetail = z.infer<typeof userPermissionDetailSchema>

/** Asks for the preview and makes the change. */
export const setUserPermissionsRequestSchema = z.strictObject({
  expectedPermissionVersion: ordinal,
  presetId: uuidSchema,
  /** The complete new list. */
  overrides: overridesSchema,
  /** Null follows the preset's default scope. */
  scope: dataScopeSchema.nullable(),
})
export type SetUserPermissionsRequest = z.infer<typeof setUserPermissionsRequestSchema>

export const userPermissionDetailResponseSchema = z.strictObject({
  detail: userPermissionDetailSchema,
})

export const setUserPermissionsResponseSchema = z.strictObject({
  detail: userPermissionDetailSchema,
  diff: permissionDiffSchema,
})
export type SetUserPermissionsResponse = z.infer<typeof setUserPermissionsResponseSchema>

/**
 * One request cannot mix the two kinds of change, as each branch is strict. dryRun has no default,
 * so the caller must state it.
 */
export const batchUserPermissionsRequestSchema = z.strictObject({
  userIds: z.array(uuidSchema).min(1).max(MAX_BATCH_MEMBERS).refine(isDistinct, '员工不能重复'),
  change: z.discriminatedUnion('kind', [
    z.strictObject({ kind: z.literal('preset'), presetId: uuidSchema }),
    z.strictObject({ kind: z.literal('scope'), scope: dataScopeSchema.nullable() }),
  ]),
  dryRun: z.boolean(),
})
export type BatchUserPermissionsRequest = z.infer<typeof batchUserPermissionsRequestSchema>

/**
 * Each user line is a permission difference with the member's id and name added.
 */
export const batchUserPermissionsResponseSchema = z.strictObject({
  applied: z.boolean(),
  affectedUserCount: count,
  users: z
    .array(permissionDiffSchema.extend({ userId: uuidSchema, displayName: text(1, 30) }))
    .max(MAX_BATCH_MEMBERS),
})
export type BatchUserPermissionsResponse = z.infer<typeof batchUserPermissionsResponseSchema>
