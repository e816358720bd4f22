/*
 * Defines the audit entry, the list of actions it can record, and the query and page for reading
 * entries back.
 */
import { z } from 'zod'
import { filledText, freeRecord } from '../common/fields'
import { isoTimeSchema, pageSchema, paginationQuerySchema, uuidSchema } from '../common/primitives'

/**
 * A closed list, used both for entries and for the query's filter. A new action has to be added
 * here first, or entries that carry it fail to parse; removing one does the same to entries
 * already stored with it.
 */
export const auditActionSchema = z.enum([
  'auth.login',
  'auth.login_failed',
  'auth.locked',
  'auth.logout',
  'auth.password_changed',
  'auth.refresh_reused',
  'device.bound',
  'device.unbound',
  'user.created',
  'user.updated',
  'user.password_reset',
  'user.disabled',
  'user.enabled',
  'print_point.created',
  'print_point.updated',
  'print_point.deleted',
  'asset.committed',
  'template.created',
  'template.updated',
  'template.version_published',
  'template.version_restored',
  'dataset.created',
  'dataset.updated',
  'dataset.version_published',
  'dataset.version_restored',
  'task.published',
  'task.revised',
  'task.assignments_changed',
  'task.revoked',
  'print.reported',
  'permission_preset.created',
  'permission_preset.copied',
  'permission_preset.updated',
  'permission_preset.deleted',
  'user.permissions_changed',
  'team.permissions_migrated',
  'team.signed_up',
  'distribution.created',
  'distribution.revised',
  'distribution.renamed',
  'distribution.recipients_changed',
  'distribution.limits_changed',
  'distribution.disabled',
  'distribution.enabled',
])
export type AuditAction = z.infer<typeof auditActionSchema>

/**
 * The id is a string of digits: `42` passes, while an empty string and `-1` do not. As text it
 * keeps its exact value beyond the range in which JavaScript numbers are precise. `actorUserId`
 * may be null, but `actorLabel` is required for every type of actor.
 */
export const auditEntrySchema = z.object({
  id: z.string().regex(/^\d+$/),
  actorType: z.enum(['user', 'ops', 'system']),
  actorUserId: uuidSchema.nullable(),
  actorLabel: filledText,
  action: auditActionSchema,
  targetType: z.string().nullable(),
  targetId: z.string().nullable(),
  deviceId: uuidSchema.nullable(),
  ip: z.string().nullable(),
  detail: freeRecord,
  createdAt: isoTimeSchema,
})
export type AuditEntry = z.infer<typeof auditEntrySchema>

export const listAuditQuerySchema = paginationQuerySchema.extend({
  from: isoTimeSchema.optional(),
  to: isoTimeSchema.optional(),
  actorUserId: uuidSchema.optional(),
  action: auditActionSchema.optional(),
})
export const listAuditResponseSchema = pageSchema(auditEntrySchema)
