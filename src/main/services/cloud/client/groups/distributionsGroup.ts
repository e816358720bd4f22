import type { CloudDistributionsApi } from '@bridge/cloud/cloudApi'
import type {
  DistributionCreateRequest,
  DistributionRevisionRequest,
} from '@bridge/cloud/publishRecords'
import type { DistributionDetail } from '@contract/index'
import type { ClientContext } from '../cloudClientDeps'
import { assertMaySend, call, callFor, callRoute, type Send } from '../operations'
import { allPages, publishOnce } from '../publishOnce'
import { isDistributionRevision, isAddressedTo } from '../samePublication'
import { resolveContentSource } from '../uploadProject'

type Published = Partial<Pick<DistributionCreateRequest, 'name' | 'recipients'>> &
  Partial<Pick<DistributionRevisionRequest, 'expectedRevision'>> &
  Parameters<typeof isDistributionRevision>[2]
type OfficeSide = Omit<CloudDistributionsApi, 'listShared' | 'openShared' | 'onSharedEvent'>

export function createDistributionsGroup(context: ClientContext): OfficeSide {
  function publish(
    route: 'createDistribution' | 'createDistributionRevision',
    { source, ...fields }: DistributionCreateRequest | DistributionRevisionRequest,
    params?: { id: string },
  ) {
    return call(context, async (send, runtime) => {
      const { teamId, userId } = runtime
      assertMaySend(runtime, route)
      const { versions, extraTemplateVersionIds, link } = await resolveContentSource(
        send,
        teamId,
        source,
        'name' in fields ? fields.name : undefined,
      )
      const extras = extraTemplateVersionIds.length > 0 && { extraTemplateVersionIds }
      const body = { ...fields, ...versions, ...extras }
      const { distribution } = await publishOnce(
        () => send(route, { params, body }),
        () => findDistribution(send, params?.id, { ...body, createdBy: userId }),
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

/** As the revision that was asked for, and a new one for whom it was meant. */
async function findDistribution(
  send: Send,
  knownId: string | undefined,
  wanted: Published,
): Promise<{ distribution: DistributionDetail } | null> {
  const { name, recipients, expectedRevision = 0 } = wanted
  const idByName = async () => {
    const found = await allPages((cursor) =>
      send('listDistributions', { query: { status: 'active', q: name, cursor } }),
    )
    return found.find((each) => each.name === name)?.id
  }
  const id = knownId ?? (await idByName())
  if (id === undefined) return null
  const found = await send('getDistribution', { params: { id } })
  const { distribution } = found
  const isPublished =
    isDistributionRevision(distribution, expectedRevision + 1, wanted) &&
    (!recipients || isAddressedTo(distribution.recipients, recipients))
  return isPublished ? found : null
}
