/*
 * Keeps the permission presets of the demonstration: listing, creating, copying, previewing,
 * updating and deleting them in the shared fixture list. Changes to an existing preset run through
 * nested wrappers that check admin rights, find the preset, refuse built-in ones and, for updates,
 * compare versions before the real work starts. Preview and update share presetImpact, so the
 * difference shown beforehand is calculated just as the one returned with the change.
 */
import { randomUUID } from 'node:crypto'
import type { CloudPermissionsApi } from '@bridge/cloud/cloudApi'
import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type {
  CreatePermissionPresetRequest,
  PermissionPresetImpact,
  PermissionPresetSummary,
  UpdatePermissionPresetRequest,
} from '@contract/index'
import { now } from '@/core/identifiers'
import { scopeView } from './dataScopes'
import { append, change, gatesOf, remove, withItem, type MockOffice } from './mockOffice'

/**
 * The pattern takes out the four calls whose names end in UserPermissions; createPermissionsGroup
 * supplies those and listDefinitions itself.
 */
type PresetOperations = Omit<CloudPermissionsApi, 'listDefinitions' | `${string}UserPermissions`>
type PresetWork<T> = (preset: PermissionPresetSummary) => CloudResult<T>

export function createPresetOperations(office: MockOffice): PresetOperations {
  const { permissionPresets: presets, users, userPermissions, printPoints } = office.fixtures
  const { asAdmin } = gatesOf(office)

  function createPreset({
    name,
    description = '',
    codes,
    defaultScope,
  }: CreatePermissionPresetRequest) {
    return asAdmin(() =>
      append(presets, {
        id: randomUUID(),
        kind: 'custom',
        builtinKey: null,
        origin: 'user',
        name,
        description,
        codes,
        defaultScope: scopeView(defaultScope, printPoints),
        version: 1,
        memberCount: 0,
        updatedAt: now(),
      }),
    )
  }

  function withCustomPreset<T>(presetId: string, work: PresetWork<T>) {
    return asAdmin(() =>
      withItem(presets, presetId, (preset) =>
        preset.kind === 'builtin' ? fail('PRESET_BUILTIN_READONLY') : work(preset),
      ),
    )
  }

  // The built-in check comes first, so a built-in preset is answered as read-only even when the
  // version is stale too. Deleting uses withCustomPreset directly because it carries no expected
  // version.
  function withVersion<T>(presetId: string, version: number, work: PresetWork<T>) {
    return withCustomPreset(presetId, (preset) =>
      preset.version === version ? work(preset) : fail('VERSION_CONFLICT'),
    )
  }

  // Membership is looked up from the users' own permission entries at the time of the call; a user
  // without an entry belongs to no preset.
  function membersOf(presetId: string) {
    return users
      .filter(({ id }) => userPermissions.get(id)?.preset.id === presetId)
      .map(({ id, loginName, displayName, status }) => ({
        userId: id,
        loginName,
        displayName,
        status,
      }))
  }

  return {
    listPresets: () => asAdmin(() => ok(presets)),
    getPreset: (presetId) =>
      asAdmin(() =>
        withItem(presets, presetId, (preset) => ok({ ...preset, members: membersOf(presetId) })),
      ),
    createPreset,
    async copyPreset(presetId, name) {
      const source = presets.find(({ id }) => id === presetId)
      // createPreset picks just the name, description, codes and scope out of the spread source.
      // The copy therefore gets its own id, version 1 and no members, and a copy of a built-in
      // preset is a custom one that can be edited.
      return source ? createPreset({ ...source, name }) : fail('NOT_FOUND')
    },
    previewPresetUpdate: (presetId, request) =>
      withVersion(presetId, request.expectedVersion, (preset) => ok(presetImpact(preset, request))),
    updatePreset: (presetId, request) =>
      withVersion(presetId, request.expectedVersion, (preset) => {
        // The impact has to be measured before the change, while the preset still holds its old
        // codes. Afterwards old and new codes would be the same and no difference would show.
        const impact = presetImpact(preset, request)
        const { name, description, codes } = request
        // An omitted scope stays undefined here, so scopeView is not called for it.
        const defaultScope = request.defaultScope && scopeView(request.defaultScope, printPoints)
        change(preset, {
          name,
          description,
          codes,
          defaultScope,
          version: preset.version + 1,
          updatedAt: now(),
        })
        return ok({ preset, impact })
      }),
    deletePreset: (presetId) =>
      withCustomPreset(presetId, (preset) =>
        preset.memberCount > 0 ? fail('PRESET_IN_USE') : remove(presets, preset),
      ),
  }
}

/**
 * Omitted codes fall back to the preset's own, which gives empty added and removed lists. Going
 * from codes a and b to b and c reports c as added and a as removed.
 */
function presetImpact(
  preset: PermissionPresetSummary,
  { codes = preset.codes, defaultScope }: UpdatePermissionPresetRequest,
): PermissionPresetImpact {
  return {
    affectedUserCount: preset.memberCount,
    added: codes.filter((code) => !preset.codes.includes(code)),
    removed: preset.codes.filter((code) => !codes.includes(code)),
    scopeChanged: defaultScope !== undefined,
    users: [],
    truncated: false,
  }
}
