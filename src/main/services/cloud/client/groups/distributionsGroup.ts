import type { CloudDistributionsApi } from '@bridge/cloud/cloudApi'
import type {
  DistributionCreateRequest,
  DistributionRevisionRequest,
} from '@bridge/cloud/publishRecords'
import type { DistributionDetail } from '@contract/index'
import type { ClientContext } from '../cloudClientDeps'
import { call, callFor, callRoute, type Send } from '../operations'
import { publishOnce } from '../publishOnce'
import { resolveContentSource, type ResolvedContent } from '../uploadProject'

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
      const body = { ...fields, ...versions, ...extras }
      const { distribution } = await publishOnce(
        () => send(route, { params, body }),
        () => findDistribution(send, params?.id, body),
      )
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

/** With this content, as the revision that was asked for. */
async function findDistribution(
  send: Send,
  knownId: string | undefined,
  wanted: { name?: string; expectedRevision?: number } & ResolvedContent['versions'],
): Promise<{ distribution: DistributionDetail } | null> {
  const { name, expectedRevision = 0, templateVersionId, datasetVersionId } = wanted
  const idByName = async () => {
    const { items } = await send('listDistributions', { query: { q: name } })
    return items.find((each) => each.name === name)?.id
  }
  const id = knownId ?? (await idByName())
  if (id === undefined) return null
  const found = await send('getDistribution', { params: { id } })
  const { current } = found.distribution
  const isPublished =
    current.revision === expectedRevision + 1 &&
    current.templateVersionId === templateVersionId &&
    current.datasetVersionId === datasetVersionId
  return isPublished ? found : null
}
