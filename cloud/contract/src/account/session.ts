/*
 * Describes what the service tells a client about the signed-in user: the account, its team, its
 * print point and its permissions. The login answer embeds this schema.
 */
import { z } from 'zod'
import { filledText, ordinal, text } from '../common/fields'
import { isoTimeSchema, userRoleSchema, uuidSchema } from '../common/primitives'
import { permissionCodeSchema } from '../permissions/codes'
import { sessionScopeSchema } from '../permissions/dataScopes'

/**
 * Strict, unlike the session around it: an unknown key here fails the whole session, while one
 * beside `user` or `team` is merely dropped.
 */
export const sessionPermissionsSchema = z.strictObject({
  version: ordinal,
  codes: z.array(permissionCodeSchema),
  scope: sessionScopeSchema,
  presetId: uuidSchema,
  presetName: text(1, 30),
  isSuperAdmin: z.boolean(),
})
export type SessionPermissions = z.infer<typeof sessionPermissionsSchema>

/**
 * `printPoint` must be present even when it is null; only `permissions` may be left out.
 */
export const sessionInfoSchema = z.object({
  user: z.object({
    id: uuidSchema,
    loginName: filledText,
    displayName: filledText,
    role: userRoleSchema,
    mustChangePassword: z.boolean(),
  }),
  team: z.object({ id: uuidSchema, code: filledText, name: filledText }),
  printPoint: z
    .object({
      id: uuidSchema,
      name: filledText,
      isInternal: z.boolean(),
      allowQtyEdit: z.boolean(),
      allowExport: z.boolean(),
    })
    .nullable(),
  /** Absent when the service does not report them. */
  permissions: sessionPermissionsSchema.optional(),
  serverTime: isoTimeSchema,
})
export type SessionInfo = z.infer<typeof sessionInfoSchema>
