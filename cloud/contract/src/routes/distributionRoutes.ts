/*
 * Declares the calls that create, list, read, change, disable and enable distributions, fetch
 * their package and report their usage. The table holds no behaviour: `routes.ts` spreads it into
 * the full table, where each key becomes the route's id and picks the permission rule of the same
 * name. Every entry has the role `any`, so this gate makes no difference between roles, and
 * whatever narrows the callers further has to come from that rule. Reading one distribution,
 * creating it and changing it all answer with `distributionResponseSchema`, so a change there
 * touches every one of those calls.
 */
import { emptyRequestSchema } from '../common/primitives'
import {
  distributionPackageManifestSchema,
  distributionPackageQuerySchema,
} from '../distributions/distributionPackage'
import {
  createDistributionRequestSchema,
  createDistributionRevisionRequestSchema,
  disableDistributionRequestSchema,
  distributionIdParamsSchema,
  distributionResponseSchema,
  listDistributionsQuerySchema,
  listDistributionsResponseSchema,
  renameDistributionRequestSchema,
} from '../distributions/distributionRequests'
import {
  replaceDistributionRecipientsRequestSchema,
  setDistributionLimitsRequestSchema,
} from '../distributions/recipients'
import {
  distributionUsageSummaryQuerySchema,
  distributionUsageSummarySchema,
  listDistributionUsageQuerySchema,
  listDistributionUsageResponseSchema,
} from '../distributions/usage'
import type { RouteDeclarations } from './route'

/**
 * Keys have to be unique among all route groups, not just here, because a later group replaces an
 * equal key when they are spread together. The `:id` in a path must match the one key of
 * `distributionIdParamsSchema`; renaming either alone fails the route test. Listing and creating
 * share a path and differ by method only. `enableDistribution` does not mark its empty body as
 * optional, unlike `enableUser` in the team routes, so the two are not interchangeable for a
 * client that sends no body.
 */
export const DISTRIBUTION_ROUTES = {
  listDistributions: {
    method: 'GET',
    path: '/v1/distributions',
    roles: 'any',
    request: { query: listDistributionsQuerySchema },
    response: listDistributionsResponseSchema,
  },
  createDistribution: {
    method: 'POST',
    path: '/v1/distributions',
    roles: 'any',
    request: { body: createDistributionRequestSchema },
    response: distributionResponseSchema,
  },
  getDistribution: {
    method: 'GET',
    path: '/v1/distributions/:id',
    roles: 'any',
    request: { params: distributionIdParamsSchema },
    response: distributionResponseSchema,
  },
  renameDistribution: {
    method: 'PATCH',
    path: '/v1/distributions/:id',
    roles: 'any',
    request: { params: distributionIdParamsSchema, body: renameDistributionRequestSchema },
    response: distributionResponseSchema,
  },
  createDistributionRevision: {
    method: 'POST',
    path: '/v1/distributions/:id/revisions',
    roles: 'any',
    request: { params: distributionIdParamsSchema, body: createDistributionRevisionRequestSchema },
    response: distributionResponseSchema,
  },
  replaceDistributionRecipients: {
    method: 'PUT',
    path: '/v1/distributions/:id/recipients',
    roles: 'any',
    request: {
      params: distributionIdParamsSchema,
      body: replaceDistributionRecipientsRequestSchema,
    },
    response: distributionResponseSchema,
  },
  setDistributionLimits: {
    method: 'PUT',
    path: '/v1/distributions/:id/limits',
    roles: 'any',
    request: { params: distributionIdParamsSchema, body: setDistributionLimitsRequestSchema },
    response: distributionResponseSchema,
  },
  disableDistribution: {
    method: 'POST',
    path: '/v1/distributions/:id/disable',
    roles: 'any',
    request: { params: distributionIdParamsSchema, body: disableDistributionRequestSchema },
    response: distributionResponseSchema,
  },
  enableDistribution: {
    method: 'POST',
    path: '/v1/distributions/:id/enable',
    roles: 'any',
    request: { params: distributionIdParamsSchema, body: emptyRequestSchema },
    response: distributionResponseSchema,
  },
  getDistributionPackage: {
    method: 'GET',
    path: '/v1/distributions/:id/package',
    roles: 'any',
    request: { params: distributionIdParamsSchema, query: distributionPackageQuerySchema },
    response: distributionPackageManifestSchema,
  },
  listDistributionUsage: {
    method: 'GET',
    path: '/v1/distributions/:id/usage',
    roles: 'any',
    request: { params: distributionIdParamsSchema, query: listDistributionUsageQuerySchema },
    response: listDistributionUsageResponseSchema,
  },
  getDistributionUsageSummary: {
    method: 'GET',
    path: '/v1/distributions/:id/usage/summary',
    roles: 'any',
    request: { params: distributionIdParamsSchema, query: distributionUsageSummaryQuerySchema },
    response: distributionUsageSummarySchema,
  },
} as const satisfies RouteDeclarations
