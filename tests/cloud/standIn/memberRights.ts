/*
 * Works out what a change of preset or data scope does to members' permissions, and stores it.
 * `changed` computes the new detail without touching the old one; the batch uses it first for a
 * preview of all members and then, unless it is a dry run, again through `applyChange` to write.
 * `countMembers` recounts the presets from the stored details when called, as the changes
 * themselves do not update the counts.
 */
import { isDeepStrictEqual } from 'node:util'
import { now } from '@/core/identifiers'
import type {
  BatchUserPermissionsRequest,
  BatchUserPermissionsResponse,
  PermissionPresetSummary,
  UserPermissionDetail,
} from '@contract/index'
import { grantsOf } from '@main/services/cloud/demo/fixtures/permissionFixtures'
import { scopeView } from '@main/services/cloud/demo/office/dataScopes'
import { find, refuse } from './routeHandlers'
import type { Team } from './teams'

type Change = BatchUserPermissionsRequest['change']

/** Unlike the demonstration's, this batch changes its members. */
export function changeInBatch(
  team: Team,
  { userIds, change, dryRun }: BatchUserPermissionsRequest,
): BatchUserPermissionsResponse {
  // Every member is worked out before anything is written, so one unknown id refuses the whole
  // batch with no member changed.
  const users = userIds.map((userId) => {
    const before = team.userPermissions.get(userId) ?? refuse('NOT_FOUND')
    const after = changed(team, before, change)
    // Compares effective codes, not overrides: had [a, b] and has [b, c] reports c as added and a
    // as removed.
    const [had, has] = [grantedCodes(before), grantedCodes(after)]
    return {
      userId,
      displayName: find(team.users, userId).displayName,
      added: has.filter((code) => !had.includes(code)),
      removed: had.filter((code) => !has.includes(code)),
      scopeChanged: !isDeepStrictEqual(before.scope.value, after.scope.value),
    }
  })
  if (!dryRun) for (const userId of userIds) applyChange(team, userId, change)
  return { applied: !dryRun, affectedUserCount: users.length, users }
}

export function applyChange(team: Team, userId: string, change: Change): void {
  const before = team.userPermissions.get(userId) ?? refuse('NOT_FOUND')
  team.userPermissions.set(userId, changed(team, before, change))
}

/** Brings the presets' member counts up to date. */
export function countMembers(team: Team): PermissionPresetSummary[] {
  const details = [...team.userPermissions.values()]
  for (const preset of team.permissionPresets)
    preset.memberCount = details.filter((detail) => detail.preset.id === preset.id).length
  return team.permissionPresets
}

function changed(team: Team, before: UserPermissionDetail, change: Change): UserPermissionDetail {
  const presetId = change.kind === 'preset' ? change.presetId : before.preset.id
  const preset = find(team.permissionPresets, presetId)
  // Null stands for "follows the preset", so a member without a scope of their own takes on the
  // new preset's default when the preset changes.
  const kept = before.scope.inherited ? null : before.scope.value
  // A scope change that carries no scope drops the member's own one and returns to the preset's
  // default.
  const own =
    change.kind === 'scope' ? change.scope && scopeView(change.scope, team.printPoints) : kept
  // The order matters: the spread of `before` comes first, so that the new grants, scope and
  // version replace the old ones. The version rises by one even if nothing else differs.
  return {
    ...before,
    ...grantsOf(preset, before.overrides, now()),
    scope: { inherited: own === null, value: own ?? preset.defaultScope },
    permissionVersion: before.permissionVersion + 1,
  }
}

function grantedCodes({ effective }: UserPermissionDetail) {
  return effective.filter(({ granted }) => granted).map(({ code }) => code)
}
