/*
 * Plays the office's side of distributions on the fixture set: listing, creating, revising,
 * limiting and disabling. Each operation passes the role gate, which also copies the answer, so
 * the code inside may return the live records. Changes are made in place through change, which
 * skips undefined members. Publishing a revision and setting the status also emit a shared event,
 * after the record has been changed.
 */
import { randomUUID } from 'node:crypto'
import type { CloudDistributionsApi } from '@bridge/cloud/cloudApi'
import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type {
  DistributionRevisionRequest,
  PublishedDistribution,
} from '@bridge/cloud/publishRecords'
import type { DistributionDetail, DistributionSummary } from '@contract/index'
import { now } from '@/core/identifiers'
import type { MockWorld } from '../mockWorld'
import { change, gatesOf, withItem } from './mockOffice'

type OfficeSide = Omit<CloudDistributionsApi, 'listShared' | 'openShared' | 'onSharedEvent'>

/** The printers keep lists of their own: no change made here reaches them. */
export function createDistributionOperations(world: MockWorld): OfficeSide {
  // These are the fixture arrays themselves, so a push or a change here is seen by everything that
  // reads the same world.
  const { distributions, printPoints } = world.fixtures
  const { asOffice } = gatesOf(world)

  function withDistribution<T>(
    id: string,
    work: (distribution: DistributionDetail) => CloudResult<T>,
  ) {
    // The role is checked before the id: a printer gets FORBIDDEN even for an id that does not
    // exist.
    return asOffice(() => withItem(distributions, id, work))
  }

  return {
    list: ({ status, q = '' } = {}) =>
      asOffice(() => {
        // A missing status matches all, and so does the empty q, since every name includes ''. The
        // search respects upper and lower case.
        const found = distributions.filter(
          (item) => (!status || item.status === status) && item.name.includes(q),
        )
        return ok({ items: found.map(distributionSummary), nextCursor: null })
      }),
    get: (id) => withDistribution(id, (distribution) => ok(distribution)),
    create: (request) =>
      asOffice(() => {
        // The first distribution serves as the pattern for the members not set below. With an
        // empty list there is no pattern, hence the error.
        const distribution = structuredClone(distributions[0])
        if (!distribution) return fail('INTERNAL_ERROR')
        // Starts at revision 0 with an empty history, so that addRevision makes it 1.
        change(distribution, {
          id: randomUUID(),
          name: request.name,
          status: 'active',
          revision: 0,
          revisions: [],
        })
        distributions.push(distribution)
        return ok(addRevision(distribution, request))
      }),
    publishRevision: (id, request) =>
      withDistribution(id, (distribution) => {
        if (distribution.status === 'disabled') return fail('DISTRIBUTION_DISABLED')
        // The caller must have seen the latest revision: at revision 2, a request that expects 1
        // is a conflict. A disabled distribution is refused before this, whatever number is
        // expected.
        if (distribution.revision !== request.expectedRevision) return fail('VERSION_CONFLICT')
        const published = addRevision(distribution, request)
        world.events.shared.emit({
          kind: 'revised',
          distributionId: id,
          revision: distribution.revision,
        })
        return ok(published)
      }),
    rename: (id, name) => withDistribution(id, (distribution) => change(distribution, { name })),
    setRecipients: (id) => withDistribution(id, (distribution) => ok(distribution)),
    setLimits: (id, changes) =>
      withDistribution(id, (distribution) => {
        // A recipient not named in the changes gets limits undefined, which change drops, so its
        // former limits stay.
        for (const recipient of distribution.recipients) {
          change(recipient, {
            limits: changes.find(({ recipientId }) => recipientId === recipient.id)?.limits,
          })
        }
        return ok(distribution)
      }),
    setStatus: (id, status) =>
      withDistribution(id, (distribution) => {
        const isDisabled = status === 'disabled'
        // The null is written, because change leaves out undefined only; enabling thus clears the
        // earlier time. The revision does not move.
        change(distribution, { status, disabledAt: isDisabled ? now() : null })
        world.events.shared.emit({
          kind: isDisabled ? 'disabled' : 'enabled',
          distributionId: id,
          revision: distribution.revision,
        })
        return ok(distribution)
      }),
    // Here the id is checked before the role, so an unknown id answers NOT_FOUND even when nobody
    // is logged in.
    listUsage: async (id) =>
      distributions.some((item) => item.id === id)
        ? asOffice(() => ok({ items: [], nextCursor: null }))
        : fail('NOT_FOUND'),
    getUsageSummary: (id) =>
      withDistribution(id, () =>
        ok({
          totalPieces: 0,
          reprintedPieces: 0,
          byPrintPoint: [],
          byUser: [],
          byRevision: [],
          lastPrintedAt: null,
        }),
      ),
    listPrintPoints: () => asOffice(() => ok(printPoints)),
  }
}

function addRevision(
  distribution: DistributionDetail,
  { source, printConfig, note }: Omit<DistributionRevisionRequest, 'expectedRevision'>,
): PublishedDistribution {
  // The new current starts from the previous one, so members not named here carry over. A missing
  // note becomes null instead of keeping the old note.
  const revision = distribution.revision + 1
  const current = { ...distribution.current, revision, printConfig, note: note ?? null }
  // The inner copy is needed although change copies its members: one structuredClone call keeps
  // shared references shared, so current and the last history entry would otherwise be the same
  // object.
  change(distribution, {
    revision,
    current,
    revisions: [...distribution.revisions, structuredClone(current)],
  })
  return { distribution, link: source.kind === 'project' ? source.link : null }
}

/**
 * Removes the members that belong to the detail alone. A member newly added to the detail shows up
 * in the summary unless it is named here as well.
 */
function distributionSummary(detail: DistributionDetail): DistributionSummary {
  const {
    current: _current,
    revisions: _revisions,
    recipients: _recipients,
    outOfScopeRecipientCount: _count,
    ...summary
  } = detail
  return summary
}
