/*
 * Builds the teams that the service works on, and derives from them what the routes ask for:
 * sessions, rights, assignments and progress. createTeams groups the demonstration's accounts by
 * team and gives each group a set of fixtures, whose content is then adapted, measured and
 * counted. Print records are the source of a task's progress: countPieces works it out from them
 * again, so it has to run after a change to the records, the plan or the status. Rights are read
 * through sessionOf, so a check sees the permissions as they are at that moment.
 */
import { randomUUID } from 'node:crypto'
import { now } from '@/core/identifiers'
import type {
  Device,
  PermissionCode,
  PrintRecordInput,
  SessionInfo,
  TaskAssignment,
  TaskAssignmentInput,
  TaskDetail,
  UserSummary,
} from '@contract/index'
import {
  createAccountDefinitions,
  type MockAccountDefinition,
} from '@main/services/cloud/demo/fixtures/accountDefinitions'
import {
  contentNamesOf,
  MOCK_IDS,
  versionIdsOf,
} from '@main/services/cloud/demo/fixtures/fixedValues'
import {
  createMockCloudFixtures,
  type MockCloudFixtures,
} from '@main/services/cloud/demo/fixtures/mockCloudFixtures'
import { mockPackageTexts } from '@main/services/cloud/demo/fixtures/packageTexts'
import { permissionFixtures } from '@main/services/cloud/demo/fixtures/permissionFixtures'
import { memberOf } from '@main/services/cloud/demo/fixtures/teamFixtures'
import { sha256Of } from '@main/services/files/digest'
import { find, refuse } from './routeHandlers'

/** What the service knows of a print that was reported. */
export interface StoredRecord {
  record: PrintRecordInput
  user: UserSummary
  device: Device
  receivedAt: string
  marks: {
    afterRevoke: boolean
    afterDisable: boolean
    afterRemoval: boolean
    permissionStale: boolean
  }
}

/** Everything of one team. A test may change any of it; the next sync brings the change. */
export interface Team extends MockCloudFixtures {
  info: SessionInfo['team']
  /** The texts of the library's versions, by version id. */
  contents: Map<string, string>
  /** By record id, in the order of arrival. */
  records: Map<string, StoredRecord>
}

const APP_VERSION = '1.0.0'

/** The demonstration's eight teams, its own first. */
export function createTeams(): Team[] {
  const accounts = createAccountDefinitions(createMockCloudFixtures())
  // A Set keeps the order of insertion, so the teams come in the order in which their accounts
  // first appear.
  const teamIds = new Set(accounts.map(({ session }) => session.team.id))
  return [...teamIds].map((id) =>
    createTeam(accounts.filter(({ session }) => session.team.id === id)),
  )
}

/**
 * Takes the team's info, and for a further team also its tasks, print point and shared templates,
 * from the first account; the other accounts add members only.
 */
function createTeam(accounts: MockAccountDefinition[]): Team {
  const [first] = accounts
  if (!first) throw new Error('A team needs a member')
  const team: Team = {
    ...createMockCloudFixtures(),
    info: first.session.team,
    contents: new Map(),
    records: new Map(),
  }
  // Must come before the loops below, because it replaces the tasks and distributions that they go
  // through.
  if (team.info.id !== MOCK_IDS.team) moveIn(team, first, accounts)
  fillLibrary(team)
  // Progress comes from print records here, and there are none yet.
  for (const task of team.tasks) countPieces(team, task)
  // A distribution at revision 2 gets an entry for revision 1, copied from the current one with
  // the names and version ids of the first. It goes in front to keep the history ascending.
  for (const { revision, current, revisions } of team.distributions) {
    if (revision > 1)
      revisions.unshift({
        ...current,
        revision: 1,
        note: null,
        ...contentNamesOf(1),
        ...versionIdsOf(1),
      })
  }
  return team
}

/** The further teams have members, a print point, tasks and shared templates of their own. */
function moveIn(
  team: Team,
  { session, tasks, sharedTemplates }: MockAccountDefinition,
  accounts: MockAccountDefinition[],
) {
  team.users = accounts.map((account) => memberOf(account.session))
  // Builds the permissions from the new members, so the users must have been replaced by then.
  Object.assign(team, permissionFixtures(team.users))
  // The print point is altered in place and may take another id from the session. The recipients
  // below therefore read point.id only after this.
  const point = Object.assign(find(team.printPoints, MOCK_IDS.factoryA), session.printPoint)
  team.tasks = tasks
  // Distributions and shared templates are paired by position. One without a partner is dropped by
  // the empty array: three distributions and two templates leave two.
  team.distributions = team.distributions.flatMap((distribution, index) => {
    const { id, name } = sharedTemplates[index] ?? {}
    const recipients = distribution.recipients.map((recipient) => ({
      ...recipient,
      printPointId: point.id,
    }))
    return id && name ? { ...distribution, id, name, recipients } : []
  })
}

function fillLibrary(team: Team) {
  for (const version of [...team.templateVersions, ...team.datasetVersions]) {
    const { templateText, datasetText } = mockPackageTexts(APP_VERSION, version.versionNo)
    // The two kinds of version share one loop; only a template version has a templateId.
    const text = 'templateId' in version ? templateText : datasetText
    team.contents.set(version.id, text)
    // Digest and size are taken from the very text that was stored, so that a download can be
    // checked against its version.
    Object.assign(version, measure(text))
  }
}

/**
 * The size counts UTF-8 bytes, not characters: '改' has length 1 but size 3.
 */
export function measure(text: string) {
  return { sha256: sha256Of(text), size: Buffer.byteLength(text) }
}

/**
 * Reads the team afresh at each call, so changed rights show in the next session. A user without a
 * permission entry is refused.
 */
export function sessionOf(team: Team, user: UserSummary): SessionInfo {
  const { id, loginName, displayName, role } = user
  const { permissionVersion, effective, scope, preset, isSuperAdmin } =
    team.userPermissions.get(id) ?? refuse('NOT_FOUND')
  // Leaves printPoints out of the session's scope. The defaults further down stand before the
  // spread, so they fill in only what the member's scope lacks.
  const { printPoints: _, ...ownScope } = scope.value
  return {
    user: { id, loginName, displayName, role, mustChangePassword: false },
    team: team.info,
    printPoint: team.printPoints.find((point) => point.id === user.printPointId) ?? null,
    permissions: {
      version: permissionVersion,
      codes: effective.filter(({ granted }) => granted).map(({ code }) => code),
      scope: { printPointIds: [], includeOwnPrintPoint: false, ...ownScope },
      presetId: preset.id,
      presetName: preset.name,
      isSuperAdmin,
    },
    serverTime: now(),
  }
}

export function holds(team: Team, user: UserSummary, code: PermissionCode): boolean {
  return sessionOf(team, user).permissions?.codes.includes(code) ?? false
}

/** The entry that names the member, else that of the member's whole print point. */
export function entryFor<Entry extends { printPointId: string; userId: string | null }>(
  entries: Entry[],
  user: UserSummary,
): Entry | undefined {
  // The print point is matched first: an entry that names the member at another point does not
  // count.
  const ofPoint = entries.filter(({ printPointId }) => printPointId === user.printPointId)
  return (
    ofPoint.find(({ userId }) => userId === user.id) ??
    ofPoint.find(({ userId }) => userId === null)
  )
}

/** One entry for a whole print point, or one for each printer that is named. */
export function entriesOf(
  team: Team,
  { printPointId, userIds }: TaskAssignmentInput,
): TaskAssignment[] {
  // An empty list means the same as none: one entry with a null user, for the whole point.
  const users = userIds?.length ? userIds.map((id) => find(team.users, id)) : [null]
  return users.map((user) => ({
    id: randomUUID(),
    printPointId,
    printPointName: find(team.printPoints, printPointId).name,
    userId: user?.id ?? null,
    userDisplayName: user?.displayName ?? null,
  }))
}

export function recordsOf(team: Team, contentId: string): StoredRecord[] {
  return [...team.records.values()].filter(({ record }) => sourceOf(record).id === contentId)
}

/**
 * A record carries its origin either in a source object or directly, and a task's revision under
 * another name than a distribution's. Both shapes come out as one id and one revision.
 */
export function sourceOf(record: PrintRecordInput): { id: string; revision: number } {
  const source = 'source' in record ? record.source : record
  return 'taskId' in source
    ? { id: source.taskId, revision: source.taskRevision }
    : { id: source.distributionId, revision: source.revision }
}

/** Reprints do not bring a task nearer to its end. */
export function countPieces(team: Team, task: TaskDetail): void {
  // Counts from nothing each time, so a repeated call does not add twice. With a plan of 12, 5
  // pieces are in progress and 5 + 7 are completed; a null plan is never completed, and zero
  // pieces are not started even if the plan is zero.
  const printed = piecesOf(recordsOf(team, task.id).filter(({ record }) => !record.isReprint))
  const isComplete = task.plannedPieces !== null && printed >= task.plannedPieces
  task.printedPieces = printed
  if (task.status === 'revoked') task.displayStatus = 'revoked'
  else task.displayStatus = printed === 0 ? 'not_started' : isComplete ? 'completed' : 'in_progress'
}

export function piecesOf(records: StoredRecord[]): number {
  return records.reduce((sum, { record }) => sum + record.submittedPieces, 0)
}
