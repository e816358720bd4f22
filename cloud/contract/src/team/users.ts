/*
 * Checks the messages that list, create and change the users of a team, and the answers that carry
 * a temporary password. One summary schema serves the listing and the answers about a single user,
 * so a field added to it appears in all of them. The static types are inferred from the schemas
 * and follow by themselves.
 */
import { z } from 'zod'
import { localNameSchema } from '../account/signup'
import {
  activeOrDisabled,
  count,
  filledText,
  hasChange,
  NOTHING_TO_CHANGE,
  ordinal,
  text,
} from '../common/fields'
import { isoTimeSchema, userRoleSchema, uuidSchema } from '../common/primitives'
import { dataScopeSchema, scopeModeSchema } from '../permissions/dataScopes'
import { presetRefSchema } from '../permissions/presets'

/**
 * Shared by the summary, creation and change, so that a name accepted in one is not refused in
 * another.
 */
const displayName = text(1, 30)

export const userSummarySchema = z.object({
  id: uuidSchema,
  loginName: filledText,
  displayName,
  role: userRoleSchema,
  printPointId: uuidSchema.nullable(),
  printPointName: z.string().nullable(),
  status: activeOrDisabled,
  boundDeviceCount: count,
  lastLoginAt: isoTimeSchema.nullable(),
  createdAt: isoTimeSchema,
  preset: presetRefSchema.optional(),
  overrideCount: count.optional(),
  scopeMode: scopeModeSchema.optional(),
  permissionVersion: ordinal.optional(),
  isSuperAdmin: z.boolean().optional(),
})
export type UserSummary = z.infer<typeof userSummarySchema>
export type UserStatus = UserSummary['status']

export const listUsersQuerySchema = z.object({ status: activeOrDisabled.optional() })
export const listUsersResponseSchema = z.object({ items: z.array(userSummarySchema) })

/**
 * Strict, unlike the change below: an unknown key makes the whole request fail, where a plain
 * object schema would strip it.
 */
export const createUserRequestSchema = z.strictObject({
  localName: localNameSchema,
  displayName,
  role: userRoleSchema,
  printPointId: uuidSchema.optional(),
  presetId: uuidSchema.optional(),
  /** Absent follows the preset. */
  scope: dataScopeSchema.optional(),
})
export type CreateUserRequest = z.infer<typeof createUserRequestSchema>

export const createUserResponseSchema = z.object({
  user: userSummarySchema,
  tempPassword: filledText,
})
export type CreateUserResponse = z.infer<typeof createUserResponseSchema>

/**
 * Since a plain object drops unknown keys before the refinement runs, a body with only misspelt
 * fields reaches hasChange as an empty object.
 */
export const updateUserRequestSchema = z
  .object({
    displayName: displayName.optional(),
    role: userRoleSchema.optional(),
    /** Null takes the member out of its print point; absent leaves it there. */
    printPointId: uuidSchema.nullable().optional(),
  })
  .refine(hasChange, NOTHING_TO_CHANGE)
export type UpdateUserRequest = z.infer<typeof updateUserRequestSchema>

export const userResponseSchema = z.object({ user: userSummarySchema })

export const resetPasswordResponseSchema = z.object({ tempPassword: filledText })
export type ResetPasswordResponse = z.infer<typeof resetPasswordResponseSchema>
