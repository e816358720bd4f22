/*
 * Serves the permission calls of the demonstration cloud from the fixtures the office holds.
 * Preset calls come from createPresetOperations, while those about one member pass the admin gate
 * and then go through applyUserPermissions, which works out the member's next state without
 * storing it. A preview returns that result as it is; a set also writes it to the userPermissions
 * map, so both apply the same checks and report the same kind of difference.
 */
import type { CloudPermissionsApi } from '@bridge/cloud/cloudApi'
import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type {
  PermissionCode,
  SetUserPermissionsRequest,
  SetUserPermissionsResponse,
  UserPermissionDetail,
} from '@contract/index'
import { now } from '@/core/identifiers'
import type { MockCloudFixtures } from '../fixtures/mockCloudFixtures'
import { grantsOf } from '../fixtures/permissionFixtures'
import { scopeView } from './dataScopes'
import { gatesOf, type MockOffice } from './mockOffice'
import { createPresetOperations } from './presetOperations'

export function createPermissionsGroup(office: MockOffice): CloudPermissionsApi {
  const { fixtures } = office
  const { users, userPermissions } = fixtures
  const { asAdmin, asOffice } = gatesOf(office)

  return {
    listDefinitions: () => asOffice(() => ok(fixtures.permissionDefinitions)),
    ...createPresetOperations(office),
    getUserPermissions: (userId) =>
      asAdmin(() => {
        const detail = userPermissions.get(userId)
        return detail ? ok(detail) : fail('NOT_FOUND')
      }),
    previewUserPermissions: (userId, request) =>
      asAdmin(() => applyUserPermissions(fixtures, userId, request)),
    setUserPermissions: (userId, request) =>
      asAdmin(() => {
        // A failed result leaves the map untouched. A success replaces the stored detail with one
        // whose version is one higher, so the next request must expect that new version.
        const result = applyUserPermissions(fixtures, userId, request)
        if (result.ok) userPermissions.set(userId, result.value.detail)
        return result
      }),
    // It only says whom it would concern, and changes nobody.
    batchUserPermissions: ({ userIds, change, dryRun }) =>
      asAdmin(() => {
        // The list follows the order of the request, and ids without both a user and a permission
        // entry drop out silently. With ids a, x and b, where x is unknown, the count is 2.
        const concerned = userIds
          .flatMap((userId) => users.filter(({ id }) => id === userId && userPermissions.has(id)))
          .map(({ id, displayName }) => ({
            userId: id,
            displayName,
            added: [],
            removed: [],
            scopeChanged: change.kind === 'scope',
          }))
        return ok({ applied: !dryRun, affectedUserCount: concerned.length, users: concerned })
      }),
  }
}

/** The member as the request would leave it. Nothing is stored here. */
function applyUserPermissions(
  { userPermissions, permissionPresets, printPoints }: MockCloudFixtures,
  userId: string,
  { expectedPermissionVersion, presetId, overrides, scope }: SetUserPermissionsRequest,
): CloudResult<SetUserPermissionsResponse> {
  const before = userPermissions.get(userId)
  const preset = permissionPresets.find(({ id }) => id === presetId)
  if (!before || !preset) return fail('NOT_FOUND')
  // The caller must name the version it last saw. If the member is at version 4, a request
  // expecting 4 produces version 5, and a second one still expecting 4 is refused.
  if (before.permissionVersion !== expectedPermissionVersion) return fail('VERSION_CONFLICT')

  // Without a scope in the request the member keeps the present one, including whether it is
  // inherited; a scope that is sent becomes the member's own.
  const nextScope = scope
    ? { inherited: false, value: scopeView(scope, printPoints) }
    : before.scope
  // An empty list of overrides passes the second test, so the plain admin preset with the full
  // scope qualifies. A single override with another effect, or a narrower scope, does not.
  const isSuperAdmin =
    preset.builtinKey === 'admin' &&
    overrides.every(({ effect }) => effect === 'allow') &&
    nextScope.value.mode === 'all'
  if (before.isSuperAdmin && !isSuperAdmin) return fail('LAST_ADMIN')

  const detail = {
    ...before,
    ...grantsOf(preset, overrides, now()),
    scope: nextScope,
    isSuperAdmin,
    permissionVersion: before.permissionVersion + 1,
  }
  const had = grantedCodes(before)
  const has = grantedCodes(detail)
  // The set names a code once even if the preset and an override both carry it. With preset codes
  // a and b, an override allowing c, and a member who had a, the added codes are b and c, provided
  // grantsOf grants them.
  const candidates = new Set([...preset.codes, ...overrides.map(({ code }) => code)])
  return ok({
    detail,
    diff: {
      added: [...candidates].filter((code) => has.includes(code) && !had.includes(code)),
      removed: had.filter((code) => !has.includes(code)),
      scopeChanged: scope !== null,
    },
  })
}

function grantedCodes({ effective }: UserPermissionDetail): PermissionCode[] {
  return effective.filter(({ granted }) => granted).map(({ code }) => code)
}
