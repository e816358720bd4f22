/*
 * Declares print record reporting, change sync, the audit list and the health check, for
 * `routes.ts` to merge with the other groups.
 */
import { z } from 'zod'
import {
  printRecordBatchRequestSchema,
  printRecordBatchResponseSchema,
} from '../printing/printRecords'
import { syncChangesQuerySchema, syncChangesResponseSchema } from '../sync'
import { listAuditQuerySchema, listAuditResponseSchema } from '../team/audit'
import { admin, type RouteDeclarations } from './route'

const upOrDown = z.enum(['ok', 'down'])
/**
 * Database and storage are reported separately, so an answer can show which of the two is down.
 */
const healthResponseSchema = z.object({
  ok: z.boolean(),
  version: z.string(),
  db: upOrDown,
  storage: upOrDown,
})

/**
 * Only the audit list is kept to admins. `health` is public and stands outside `/v1`. One report
 * takes up to 100 records; 101 are refused as a whole.
 */
export const SERVICE_ROUTES = {
  reportPrintRecords: {
    method: 'POST',
    path: '/v1/print-records/batch',
    roles: 'any',
    request: { body: printRecordBatchRequestSchema },
    response: printRecordBatchResponseSchema,
  },
  syncChanges: {
    method: 'GET',
    path: '/v1/sync/changes',
    roles: 'any',
    request: { query: syncChangesQuerySchema },
    response: syncChangesResponseSchema,
  },
  listAudit: {
    method: 'GET',
    path: '/v1/audit',
    roles: admin,
    request: { query: listAuditQuerySchema },
    response: listAuditResponseSchema,
  },
  health: {
    method: 'GET',
    path: '/health',
    roles: 'public',
    request: {},
    response: healthResponseSchema,
  },
} as const satisfies RouteDeclarations
