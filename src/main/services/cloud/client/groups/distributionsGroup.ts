/*
 * Serves the office's side of distributions: publishing them, changing them and reading their
 * usage. Most methods pass their arguments straight to one route. Creating and revising share
 * `publish`, which resolves the content, marks the request with its publication and sends it
 * through `publishOnce`. `findDistribution` gives that step a way to recognise a distribution that
 * an earlier send has already made.
 */
import type { CloudDistributionsApi } from '@bridge/cloud/cloudApi'
import type {
  DistributionCreateRequest,
  DistributionRevisionRequest,
} from '@bridge/cloud/publishRecords'
import type { DistributionDetail } from '@contract/index'
import type { ClientContext } from '../cloudClientDeps'
import { assertMaySend, call, callFor, callRoute, type Send } from '../operations'
import { Publications, type Publication } from '../publication'
import { allPages, publishOnce } from '../publishOnce'
import { resolveContentSource } from '../uploadProject'

/**
 * The three omitted members are not provided by this group; the compiler still demands all the
 * others.
 */
type OfficeSide = Omit<CloudDistributionsApi, 'listShared' | 'openShared' | 'onSharedEvent'>

export function createDistributionsGroup(context: ClientContext): OfficeSide {
  // Shared by both publishing methods for as long as the group lives. One made inside `publish`
  // would know nothing of an earlier attempt.
  const publications = new Publications()

  function publish(
    route: 'createDistribution' | 'createDistributionRevision',
    request: DistributionCreateRequest | DistributionRevisionRequest,
    params?: { id: string },
  ) {
    return call(context, async (send, runtime) => {
      const { teamId, userId } = runtime
      const { source, ...fields } = request
      // Only a request to create carries a name. For a revision this stays undefined, and the
      // lookup goes by `params.id` instead.
      const name = 'name' in fields ? fields.name : undefined
      // Stands before the content is resolved, which is handed `send` as well: an account that is
      // refused here has sent nothing for this call.
      assertMaySend(runtime, route)
      // The user, the target and the whole request identify a publication. The same content sent
      // as a revision of another distribution differs in `params`, and for another user in
      // `userId`.
      return publications.run([userId, params, request], async (publication) => {
        const { versions, extraTemplateVersionIds, link } = await resolveContentSource(
          send,
          teamId,
          source,
          name,
        )
        // Without extra versions this is `false`, and spreading `false` adds nothing: the field is
        // then absent from the body, not an empty list.
        const extras = extraTemplateVersionIds.length > 0 && { extraTemplateVersionIds }
        const body = publication.marked({ ...fields, ...versions, ...extras })
        // Both callbacks yield an object with a `distribution`, so it does not matter below
        // whether the answer comes from the send or from the lookup.
        const { distribution } = await publishOnce(
          () => send(route, { params, body }),
          () => findDistribution(send, publication, params?.id, name),
        )
        // The link comes from resolving the content, not from the service's answer about the
        // distribution.
        return { distribution, link }
      })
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
    // Every status but `disabled` enables, and the reason is dropped in that case.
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

/**
 * Null means that this publication was not found, even if a distribution of that name exists: the
 * name merely leads to a candidate, and the publication's mark in one of its revisions decides.
 */
async function findDistribution(
  send: Send,
  publication: Publication,
  knownId: string | undefined,
  name: string | undefined,
): Promise<{ distribution: DistributionDetail } | null> {
  const idByName = async () => {
    const found = await allPages((cursor) =>
      send('listDistributions', { query: { status: 'active', q: name, cursor } }),
    )
    // Compared exactly, since the query is just a search: if it returned "Spring 2" for "Spring",
    // that one would be passed over.
    return found.find((each) => each.name === name)?.id
  }
  // A revision knows its distribution, so the pages are listed only for a new one.
  const id = knownId ?? (await idByName())
  if (id === undefined) return null
  const found = await send('getDistribution', { params: { id } })
  const { current, revisions } = found.distribution
  return publication.isIn(current, ...revisions) ? found : null
}
