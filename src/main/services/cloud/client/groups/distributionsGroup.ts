import type { CloudDistributionsApi } from '@bridge/cloud/cloudApi'
import type {
  DistributionCreateRequest,
  DistributionRevisionRequest,
} from '@bridge/cloud/publishRecords'
import type { ClientContext } from '../cloudClientDeps'
import { call, callFor, callRoute } from '../operations'
import { resolveContentSource } from '../uploadProject'

type OfficeSide = Omit<CloudDistributionsApi, 'listShared' | 'openShared' | 'onSharedEvent'>

export function createDistributionsGroup(context: ClientContext): OfficeSide {
  function publish(
    route: 'createDistribution' | 'createDistributionRevision',
    { source, ...fields }: DistributionCreateRequest | DistributionRevisionRequest,
    params?: { id: string },
  ) {
    return call(context, async (send, { teamId }) => {
      const { versions, extraTemplateVersionIds, link } = await resolveContentSource(
        send,
        teamId,
        source,
      )
      const extras = extraTemplateVersionIds.length > 0 && { extraTemplateVersionIds }
      const { distribution } = await send(route, {
        params,
        body: { ...fields, ...versions, ...extras },
      })
      return { distribution, link }
    })
  }

  return {
    list: (query) => callRoute(context, 'listDistributions', { query: { ...query } }),
    get: (id) => callFor(context, 'getDistribution', 'distribution', { params: { id } }),
    create: (request) => publish('createDistribution', request),
    publishRevision: (id, request) => publish('createDistributionRevision', request, { id }),
    rename: (id, name) =>
      callFor(context, 'renameDistribution', 'distribution', { params: { id }, body: { name } }),
    setRecipients: (id, recipients) =>
      callFor(context, 'replaceDistributionRecipients', 'distribution', {
        params: { id },
        body: { recipients },
      }),
    setLimits: (id, limits) =>
      callFor(context, 'setDistributionLimits', 'distribution', {
        params: { id },
        body: { limits },
      }),
    setStatus: (id, status, reason) =>
      status === 'disabled'
        ? callFor(context, 'disableDistribution', 'distribution', {
            params: { id },
            body: { reason },
          })
        : callFor(context, 'enableDistribution', 'distribution', { params: { id }, body: {} }),
    listUsage: (id, query) =>
      callRoute(context, 'listDistributionUsage', { params: { id }, query }),
    getUsageSummary: (id, query) =>
      callRoute(context, 'getDistributionUsageSummary', { params: { id }, query }),
    listPrintPoints: () =>
      callFor(context, 'listPrintPoints', 'items', { query: { includePrinters: true } }),
  }
}
