/*
 * Shapes for listing, reading, creating, copying and changing permission presets. The reference
 * grows into the summary and the summary into the detail, each step keeping the strictness of the
 * one before. A change states the version it expects, and its effect on members is described by
 * the same impact shape in the preview and in the final answer.
 */
import { z } from 'zod'
import {
  activeOrDisabled,
  count,
  filledText,
  hasChange,
  note,
  NOTHING_TO_CHANGE,
  ordinal,
  text,
} from '../common/fields'
import { idParamsSchema, isoTimeSchema, queryBooleanSchema, uuidSchema } from '../common/primitives'
import {
  builtinPresetKeySchema,
  codesSchema,
  permissionCodeSchema,
  permissionDiffSchema,
} from './codes'
import { dataScopeSchema, dataScopeViewSchema } from './dataScopes'

const presetName = text(1, 30)

/**
 * Also embedded in a member's permission detail, so a field added here appears there too.
 */
export const presetRefSchema = z.strictObject({
  id: uuidSchema,
  name: presetName,
  kind: z.enum(['builtin', 'custom']),
})

/**
 * The codes are a plain array here; the length cap and the check for repeats belong to
 * codesSchema, which requests use.
 */
export const permissionPresetSummarySchema = presetRefSchema.extend({
  builtinKey: builtinPresetKeySchema.nullable(),
  origin: z.enum(['system', 'user', 'migration']),
  description: note,
  codes: z.array(permissionCodeSchema),
  defaultScope: dataScopeViewSchema,
  version: ordinal,
  memberCount: count,
  updatedAt: isoTimeSchema,
})
export type PermissionPresetSummary = z.infer<typeof permissionPresetSummarySchema>

export const permissionPresetDetailSchema = permissionPresetSummarySchema.extend({
  members: z
    .array(
      z.strictObject({
        userId: uuidSchema,
        loginName: filledText,
        displayName: text(1, 30),
        status: activeOrDisabled,
      }),
    )
    .max(500),
})
export type PermissionPresetDetail = z.infer<typeof permissionPresetDetailSchema>

/**
 * The added and removed codes inherited from the difference concern the preset, while those under
 * users are per member, since a personal override can keep a member's rights as they were. With
 * 350 members affected, the count says 350, at most 200 are listed and truncated is true.
 */
export const permissionPresetImpactSchema = permissionDiffSchema.extend({
  affectedUserCount: count,
  users: z
    .array(
      z.strictObject({
        userId: uuidSchema,
        displayName: text(1, 30),
        effectiveAdded: z.array(permissionCodeSchema),
        effectiveRemoved: z.array(permissionCodeSchema),
      }),
    )
    .max(200),
  /** More members are affected than are listed. */
  truncated: z.boolean(),
})
export type PermissionPresetImpact = z.infer<typeof permissionPresetImpactSchema>

/**
 * A missing value becomes false, so the parsed query always has a boolean.
 */
export const listPermissionPresetsQuerySchema = z.strictObject({
  includeDeleted: queryBooleanSchema.default(false),
})
export const permissionPresetParamsSchema = idParamsSchema.strict()
export const listPermissionPresetsResponseSchema = z.strictObject({
  items: z.array(permissionPresetSummarySchema),
})
export const permissionPresetResponseSchema = z.strictObject({
  preset: permissionPresetSummarySchema,
})
export const permissionPresetDetailResponseSchema = z.strictObject({
  preset: permissionPresetDetailSchema,
})

/**
 * The update request is this one with its fields made optional and expectedVersion added, so a new
 * field here can be updated as well. An update holding only expectedVersion is refused, because
 * that key is blanked before looking for a change.
 */
export const createPermissionPresetRequestSchema = z.strictObject({
  name: presetName,
  description: note.optional(),
  codes: codesSchema,
  defaultScope: dataScopeSchema,
})
export type CreatePermissionPresetRequest = z.infer<typeof createPermissionPresetRequestSchema>

/**
 * Takes a new name and nothing else: codes or a scope sent along are refused.
 */
export const copyPermissionPresetRequestSchema = z.strictObject({ name: presetName })

/** Asks for the preview and makes the update. */
export const updatePermissionPresetRequestSchema = createPermissionPresetRequestSchema
  .partial()
  .extend({ expectedVersion: ordinal })
  .refine((request) => hasChange({ ...request, expectedVersion: undefined }), NOTHING_TO_CHANGE)
export type UpdatePermissionPresetRequest = z.infer<typeof updatePermissionPresetRequestSchema>

export const permissionPresetPreviewResponseSchema = z.strictObject({
  impact: permissionPresetImpactSchema,
})

export const permissionPresetUpdateResponseSchema = z.strictObject({
  preset: permissionPresetSummarySchema,
  impact: permissionPresetImpactSchema,
})
export type PermissionPresetUpdateResponse = z.infer<typeof permissionPresetUpdateResponseSchema>
