/*
 * Fetches users, print points, presets and permission definitions together and works out from the
 * signed-in user's rights which actions are open. Rows, form and batch take their lists, gates,
 * error and busy state from here, so that a message or a running request is known to them all.
 * After a change refreshAfterChange tells the owner, refreshes the session's state and loads the
 * lists again if the tab is still open.
 */
import { computed, nextTick, ref, shallowRef } from 'vue'
import type {
  PermissionCode,
  PermissionDefinition,
  PermissionPresetSummary,
  PrintPoint,
  UserSummary,
} from '@contract/index'
import { scene } from '@/config/scene'
import { hasPermissionCode } from '@/stores/cloud/cloudGates'
import { useCloud } from '@/stores/cloud/useCloud'
import { useRequests } from '../useRequests'
import { useTempPassword } from './tempPassword'

export type MemberTab = ReturnType<typeof useMemberTab>
export type MemberGates = MemberTab['gates']['value']

interface TeamLists {
  readonly users: readonly UserSummary[]
  readonly points: readonly PrintPoint[]
  readonly presets: readonly PermissionPresetSummary[]
  readonly definitions: readonly PermissionDefinition[]
}

/** What the member tab's rows, its form and its batch share: the lists, the rights, the error. */
export function useMemberTab(onChanged: () => void, isShown: () => boolean) {
  const cloud = useCloud()
  const requests = useRequests('INTERNAL_ERROR', isShown)
  const { ask, error, isOpen, showFailure } = requests
  const lists = shallowRef<TeamLists>({ users: [], points: [], presets: [], definitions: [] })
  // True from the start, so the empty lists before the first load are not taken for an empty team.
  const isLoading = ref(true)
  let newestLoad = 0

  const may = (code: PermissionCode) => hasPermissionCode(cloud.state, code)
  // Computed from the cloud state, so the gates follow a change of rights without a reload. The
  // batch opens with either of its two rights.
  const gates = computed(() => ({
    create: may('people.create'),
    edit: may('people.edit'),
    status: may('people.status'),
    reset: may('people.reset_password'),
    unbind: may('people.unbind_device'),
    assignPreset: may('people.assign_preset'),
    adjustPermissions: may('people.adjust_permissions'),
    batch: may('people.assign_preset') || may('people.adjust_permissions'),
  }))

  async function load(): Promise<void> {
    // Counted even when the right to view is missing: an earlier load still under way then finds
    // itself outdated and its lists are dropped.
    const number = ++newestLoad
    error.value = may('people.view') ? '' : scene.cloud.permissions.noAccess
    isLoading.value = !error.value
    if (error.value) return
    const answer = await ask(fetchLists)
    // If load 2 begins before load 1 answers, 1 leaves here without touching lists, error or
    // isLoading, which 2 will settle.
    if (number !== newestLoad) return
    if (answer.ok) lists.value = answer.value
    else showFailure(answer.code)
    isLoading.value = false
  }

  async function refreshAfterChange(): Promise<void> {
    onChanged()
    const refreshed = cloud.refreshState()
    // The permissions dialog answers with a new tab, which loads by itself.
    await nextTick()
    // The state's refresh was started before the tick and is only awaited here. A closed tab puts
    // false in place of a load, which Promise.all accepts.
    await Promise.all([refreshed, isOpen() && load()])
  }

  const tempPassword = useTempPassword()
  return { ...requests, lists, isLoading, gates, tempPassword, load, refreshAfterChange }
}

async function fetchLists() {
  const { team, permissions } = api.cloud
  const [users, points, presets, definitions] = await Promise.all([
    team.listUsers(),
    team.listPrintPoints(),
    permissions.listPresets(),
    permissions.listDefinitions(),
  ])
  // One failure fails the whole load, so lists of different age are never mixed. If several fail,
  // the first in this order is reported.
  if (!users.ok) return users
  if (!points.ok) return points
  if (!presets.ok) return presets
  if (!definitions.ok) return definitions
  const value: TeamLists = {
    users: await Promise.all(users.value.map(withPermissionFields)),
    points: points.value,
    presets: presets.value,
    definitions: definitions.value,
  }
  return { ok: true as const, value }
}

/** The service may leave them out of its list. */
async function withPermissionFields(user: UserSummary): Promise<UserSummary> {
  // A count of 0 is a proper value, so only undefined sends for the details. That costs one more
  // request for each such user.
  if (user.preset && user.overrideCount !== undefined) return user
  const answer = await api.cloud.permissions.getUserPermissions(user.id)
  // The user stays in the list without these fields; one failed answer does not spoil the rest.
  if (!answer.ok) return user
  const { preset, overrides, scope, permissionVersion, isSuperAdmin } = answer.value
  return {
    ...user,
    preset: { id: preset.id, name: preset.name, kind: preset.kind },
    overrideCount: overrides.length,
    scopeMode: scope.value.mode,
    permissionVersion,
    isSuperAdmin,
  }
}
