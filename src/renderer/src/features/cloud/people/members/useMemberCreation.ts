/*
 * Holds the form for a new member, fills in what follows from the chosen location or preset,
 * checks it and creates the account. The draft comes from an ancestor if one provides it and so
 * can outlive the tab. Creation goes through createOnce, which may answer with a new account and
 * its temporary password or with one that an earlier request had already made. The first clears
 * the names and closes the form; the second is only reported.
 */
import { inject, provide, ref, shallowRef, watch, type InjectionKey, type ShallowRef } from 'vue'
import { ok } from '@bridge/cloud/cloudResult'
import type {
  CreateUserRequest,
  CreateUserResponse,
  DataScope,
  UserRole,
  UserSummary,
} from '@contract/index'
import { scene } from '@/config/scene'
import { toast } from '@/controls/toasts/toasts'
import { accountActionTexts } from '../accountActionTexts'
import { createOnce } from '../createOnce'
import { dataScopeInput, selectedScopeIsValid } from '../rights/dataScopes'
import { recommendedPreset, type WorkLocation } from '../rights/presetRules'
import type { MemberTab } from './useMemberTab'

export interface MemberDraft {
  readonly localName: string
  readonly displayName: string
  readonly location: WorkLocation
  readonly role: UserRole
  /** Both are empty until one is chosen. */
  readonly printPointId: string
  readonly presetId: string
  readonly scope: DataScope
}

const texts = scene.cloud.permissions.employees
/**
 * No hyphen is allowed, so the hyphen that findJoined looks for can only stand ahead of the local
 * name.
 */
const LOCAL_NAME = /^[a-z0-9_]{2,20}$/

const KEPT_DRAFT: InjectionKey<ShallowRef<MemberDraft>> = Symbol('member draft')

/** For a dialog that makes its tab anew after each member. */
export function provideMemberDraft(): void {
  provide(KEPT_DRAFT, firstDraft())
}

/** The form keeps all but the names from one new member to the next. */
export function useMemberCreation(tab: MemberTab) {
  const isOpen = ref(false)
  // The last argument makes inject call firstDraft for a default; without a provider each tab
  // starts its own draft.
  const draft = inject(KEPT_DRAFT, firstDraft, true)
  watch(tab.lists, ({ presets }) => {
    // The first draft has no preset, so the first lists to arrive bring the recommendation. The
    // same happens when the chosen preset vanishes from a later list.
    if (!presets.some(({ id }) => id === draft.value.presetId)) applyLocationRecommendation()
  })

  function edit(change: Partial<MemberDraft>): void {
    const before = draft.value
    draft.value = { ...before, ...change }
    // A change of location outranks a preset in the same change. The recommendation calls edit
    // again, but with role and point only, so it does not come back here a second time.
    if (draft.value.location !== before.location) applyLocationRecommendation()
    else if (draft.value.presetId !== before.presetId) onCreatePreset(draft.value.presetId)
  }

  function applyLocationRecommendation(): void {
    const { presets, points } = tab.lists.value
    const { location, role } = draft.value
    const preset = recommendedPreset(presets, location)
    if (preset) onCreatePreset(preset.id)
    if (location === 'office')
      return edit({ role: role === 'printer' ? 'designer' : role, printPointId: '' })
    // A warehouse takes the first internal point, any other location outside the office the first
    // that is not internal. If none fits, the first point of all is taken, and with no points the
    // field stays empty.
    const point = points.find(({ isInternal }) => isInternal === (location === 'warehouse'))
    edit({ role: 'printer', printPointId: (point ?? points[0])?.id ?? '' })
  }

  // Choosing a preset also resets the scope to its default, so a scope set earlier is lost. An
  // unknown id leaves the draft as it is.
  function onCreatePreset(presetId: string): void {
    const preset = tab.lists.value.presets.find(({ id }) => id === presetId)
    if (preset)
      draft.value = { ...draft.value, presetId, scope: dataScopeInput(preset.defaultScope) }
  }

  async function createUser(): Promise<void> {
    if (tab.busy.has('create')) return
    // The request is fixed here; edits made while it is under way do not reach it.
    const request = requestOf(draft.value)
    const problem = problemOf(request)
    if (problem) return void (tab.error.value = problem)
    await tab.run(
      'create',
      () =>
        createOnce(
          () => findJoined(request),
          () => api.cloud.team.createUser(request),
        ),
      (answer) =>
        'tempPassword' in answer ? showCreated(request, answer) : showCreatedBefore(answer),
    )
  }

  async function findJoined({ localName }: CreateUserRequest) {
    const present = await api.cloud.team.listUsers()
    const known = new Set(tab.lists.value.users.map(({ id }) => id))
    // The service's login name ends in a hyphen and the local name: for "wang", "team-wang"
    // matches and "team-liwang" does not. Members already in the shown list are passed over, as
    // they cannot come of a lost answer.
    const isJoined = ({ id, loginName }: UserSummary) =>
      !known.has(id) && loginName.endsWith(`-${localName}`)
    return present.ok ? ok(present.value.find(isJoined)) : present
  }

  function showCreated(request: CreateUserRequest, { user, tempPassword }: CreateUserResponse) {
    tab.tempPassword.value = { intro: texts.tempIntro(user.loginName), password: tempPassword }
    toast.success(accountActionTexts.toast.created(request.displayName))
    // The next member may have been begun meanwhile.
    if (draft.value.localName === request.localName) {
      // Location, role, point, preset and scope stay for the next member.
      edit({ localName: '', displayName: '' })
      isOpen.value = false
    }
    return tab.refreshAfterChange()
  }

  async function showCreatedBefore({ loginName }: UserSummary): Promise<void> {
    // Loading resets the error as it begins, so the message has to come after it.
    await tab.load()
    tab.tellFailure(texts.createdBefore(loginName))
  }

  return { isOpen, draft, edit, createUser }
}

function firstDraft(): ShallowRef<MemberDraft> {
  return shallowRef({
    localName: '',
    displayName: '',
    location: 'office',
    role: 'designer',
    printPointId: '',
    presetId: '',
    scope: { mode: 'all' },
  })
}

function requestOf(draft: MemberDraft): CreateUserRequest {
  const { localName, displayName, role, printPointId, presetId, scope } = draft
  // For other roles this is false, and spreading false adds no field at all.
  const place = role === 'printer' && { printPointId }
  return { localName, displayName: displayName.trim(), role, ...place, presetId, scope }
}

/**
 * Answers the first problem found, or null. The display name has been trimmed by then, so one of
 * spaces alone counts as missing.
 */
function problemOf(request: CreateUserRequest): string | null {
  if (!LOCAL_NAME.test(request.localName)) return texts.localNameInvalid
  if (!request.displayName) return texts.displayNameRequired
  if (request.role === 'printer' && !request.printPointId) return texts.pointRequired
  if (!request.presetId) return texts.presetRequired
  return selectedScopeIsValid(request.scope ?? null) ? null : texts.scopeRequired
}
