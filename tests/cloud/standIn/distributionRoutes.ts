import { randomUUID } from 'node:crypto'
import { z } from 'zod'
import { now } from '@/core/identifiers'
import {
  distributionSummarySchema,
  PROTOCOL_VERSION,
  type CreateDistributionRequest,
  type CreateDistributionRevisionRequest,
  type DistributionDetail,
  type DistributionRecipient,
  type DistributionRecipientInput,
  type DistributionRevisionView,
  type DistributionSummary,
  type RecipientLimits,
  type SharedTemplateSummary,
  type UserSummary,
} from '@contract/index'
import { datasetRefOf, packageFilesOf, templateRefOf } from './libraryRoutes'
import { find, pageOf, refuse, type Call, type RouteHandlers } from './routeHandlers'
import type { SignedFiles } from './signedFiles'
import { entriesOf, entryFor, sessionOf, type Team } from './teams'

const DEFAULT_LIMITS: RecipientLimits = {
  allowQtyEdit: true,
  allowCellEdit: false,
  allowExport: false,
}

export function distributionRoutes(files: SignedFiles): RouteHandlers {
  return {
    listDistributions({ team, query }) {
      const { status, q = '' } = query
      const found = team.distributions
        .filter((each) => each.name.includes(q) && (!status || each.status === status))
        .toSorted((a, b) => b.updatedAt.localeCompare(a.updatedAt))
      return pageOf(found.map(summaryOf), query)
    },
    createDistribution: ({ team, user, body }) => ({
      distribution: createDistribution(team, user, body),
    }),
    getDistribution: ({ team, params }) => ({ distribution: find(team.distributions, params.id) }),
    renameDistribution: (call) =>
      change(call, ({ name }) => {
        if (name !== call.body.name) assertFreeName(call.team, call.body.name)
        return call.body
      }),
    createDistributionRevision: (call) =>
      change(call, ({ status, revision, revisions }) => {
        if (status === 'disabled') refuse('DISTRIBUTION_DISABLED')
        if (call.body.expectedRevision !== revision) refuse('VERSION_CONFLICT')
        return revised(call.team, call.user, call.body, revisions)
      }),
    replaceDistributionRecipients: (call) =>
      change(call, ({ recipients }) => addressed(call.team, call.body.recipients, recipients)),
    setDistributionLimits: (call) =>
      change(call, (distribution) => {
        const recipients = structuredClone(distribution.recipients)
        for (const { recipientId, limits } of call.body.limits)
          find(recipients, recipientId).limits = limits
        return { recipients }
      }),
    disableDistribution: (call) => change(call, () => ({ status: 'disabled', disabledAt: now() })),
    enableDistribution: (call) => change(call, () => ({ status: 'active', disabledAt: null })),
    getDistributionPackage(call) {
      const { team, user, params, query } = call
      const distribution = find(team.distributions, params.id)
      const { limits } = entryFor(distribution.recipients, user) ?? refuse('NOT_FOUND')
      if (distribution.status === 'disabled') refuse('DISTRIBUTION_DISABLED')
      const wanted =
        distribution.revisions[(query.revision ?? distribution.revision) - 1] ?? refuse('NOT_FOUND')
      const { revision, printConfig, label, rowCount, extraTemplates } = wanted
      const { template, dataset } = packageFilesOf(files, call)
      const permissionVersion = sessionOf(team, user).permissions?.version ?? 1
      return {
        protocolVersion: PROTOCOL_VERSION,
        kind: 'distribution',
        distributionId: distribution.id,
        teamId: team.info.id,
        name: distribution.name,
        revision,
        printConfig,
        label,
        rowCount,
        template: template(wanted),
        extraTemplates: extraTemplates?.map(template),
        dataset: dataset(wanted),
        assets: [],
        grant: { userId: user.id, limits, permissionVersion },
        issuedAt: now(),
      }
    },
  }
}

export function createDistribution(
  team: Team,
  user: UserSummary,
  request: CreateDistributionRequest,
): DistributionDetail {
  assertFreeName(team, request.name)
  const distribution: DistributionDetail = {
    id: randomUUID(),
    name: request.name,
    status: 'active',
    createdByDisplayName: user.displayName,
    publishedAt: now(),
    updatedAt: now(),
    disabledAt: null,
    lastPrintedAt: null,
    outOfScopeRecipientCount: 0,
    ...revised(team, user, request, []),
    ...addressed(team, request.recipients, []),
  }
  team.distributions.push(distribution)
  return distribution
}

export function sharedTemplatesOf(team: Team, user: UserSummary): SharedTemplateSummary[] {
  return team.distributions.flatMap(
    ({ id, name, status, publishedAt, updatedAt, disabledAt, current, recipients }) => {
      const limits = entryFor(recipients, user)?.limits
      const { note, label, rowCount } = current
      return limits
        ? {
            id,
            name,
            status,
            ...headOf(current),
            revisionNote: note,
            label,
            rowCount,
            limits,
            publishedAt,
            updatedAt,
            disabledAt,
          }
        : []
    },
  )
}

function change(
  { team, params }: Pick<Call<'getDistribution'>, 'team' | 'params'>,
  changesOf: (before: DistributionDetail) => Partial<DistributionDetail>,
) {
  const distribution = find(team.distributions, params.id)
  return {
    distribution: Object.assign(distribution, changesOf(distribution), { updatedAt: now() }),
  }
}

function revised(
  team: Team,
  user: UserSummary,
  request: Omit<CreateDistributionRevisionRequest, 'expectedRevision'>,
  earlier: DistributionRevisionView[],
) {
  const {
    templateVersionId,
    datasetVersionId,
    extraTemplateVersionIds = [],
    printConfig,
    note = null,
  } = request
  const { width, height } = find(team.templateVersions, templateVersionId).label
  const extraTemplates = extraTemplateVersionIds.map((id) => templateRefOf(team, id))
  const current: DistributionRevisionView = {
    revision: earlier.length + 1,
    ...templateRefOf(team, templateVersionId),
    ...datasetRefOf(team, datasetVersionId),
    ...(extraTemplates.length > 0 && { extraTemplates }),
    printConfig,
    label: { width, height },
    rowCount: find(team.datasetVersions, datasetVersionId).rowCount,
    note,
    createdBy: user.id,
    createdByDisplayName: user.displayName,
    createdAt: now(),
  }
  return { ...headOf(current), current, revisions: [...earlier, current] }
}

/** Without limits in the request, whoever was a recipient keeps those he had. */
function addressed(
  team: Team,
  inputs: DistributionRecipientInput[],
  before: DistributionRecipient[],
) {
  const recipients = inputs.flatMap((input) =>
    entriesOf(team, input).map((entry) => {
      const { limits } =
        before.find(
          ({ printPointId, userId }) =>
            printPointId === entry.printPointId && userId === entry.userId,
        ) ?? {}
      return { ...entry, limits: { ...(input.limits ?? limits ?? DEFAULT_LIMITS) } }
    }),
  )
  const points = new Map(
    recipients.map(({ printPointId, printPointName }) => [printPointId, printPointName]),
  )
  return {
    recipients,
    recipientPointCount: points.size,
    recipientPointNames: [...points.values()].slice(0, 5),
  }
}

function headOf({
  revision,
  templateName,
  templateVersionNo,
  datasetName,
  datasetVersionNo,
}: DistributionRevisionView) {
  return { revision, templateName, templateVersionNo, datasetName, datasetVersionNo }
}

function summaryOf(distribution: DistributionDetail): DistributionSummary {
  return z.object(distributionSummarySchema.shape).parse(distribution)
}

function assertFreeName({ distributions }: Team, name: string): void {
  if (distributions.some((each) => each.name === name)) refuse('NAME_TAKEN')
}
