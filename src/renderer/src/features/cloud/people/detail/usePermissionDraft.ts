/*
 * Loads one member's permissions into an editable draft, previews the edits at the service and
 * writes the draft on save. Loading and saving both end in takeOver, which sets the stored detail,
 * the draft and the shown preview from one answer, so that the three agree. An edit replaces the
 * draft, withdraws the preview and restarts a timer; when it runs out, runPreview asks the
 * service, and the answer feeds the effective rights.
 */
import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import type {
  SetUserPermissionsRequest,
  SetUserPermissionsResponse,
  UserPermissionDetail,
  UserSummary,
} from '@contract/index'
import { scene } from '@/config/scene'
import { toast } from '@/controls/toasts/toasts'
import { accountActionTexts } from '../accountActionTexts'
import { dataScopeInput, selectedScopeIsValid } from '../rights/dataScopes'
import { effectiveByCode } from '../rights/permissionChoices'
import { usePreview } from '../usePreview'
import { useRequests } from '../useRequests'

/** A burst of clicks is previewed once. */
const PREVIEW_DELAY_MS = 160

/** One member's permissions while they are edited. Only the service says what comes of them. */
export function usePermissionDraft(user: UserSummary, onSaved: () => void) {
  const { permissions } = api.cloud
  const { error, busy, isOpen, ask, showFailure, run } = useRequests('NETWORK_OFFLINE')
  /** As last loaded or saved. */
  const detail = shallowRef<UserPermissionDetail | null>(null)
  /** It carries the version that was loaded: another administrator's change is not overwritten. */
  const draft = shallowRef<SetUserPermissionsRequest | null>(null)
  const preview = usePreview<SetUserPermissionsResponse>()
  const isPreviewing = ref(false)
  // Numbers the previews sent, so that only the newest one ends isPreviewing.
  let newestPreview = 0
  let previewTimer: ReturnType<typeof setTimeout> | undefined
  // A timer left running would still send a preview after the scope is gone.
  onScopeDispose(() => clearTimeout(previewTimer))

  // What the preview would bring goes before what is stored; with neither, the list is empty.
  const effective = computed(() =>
    effectiveByCode((preview.answer.value?.detail ?? detail.value)?.effective ?? []),
  )
  const canSave = computed(
    () =>
      busy.size === 0 &&
      !isPreviewing.value &&
      draft.value !== null &&
      selectedScopeIsValid(draft.value.scope),
  )

  // The comparison is of text, so the order of keys and overrides counts. Spreading in edit keeps
  // the keys in the order requestOf gave them.
  const isChanged = computed(
    () =>
      detail.value !== null &&
      JSON.stringify(draft.value) !== JSON.stringify(requestOf(detail.value)),
  )

  // A load changes nothing, so its detail is given an empty diff and passes through takeOver like
  // a saved answer.
  function load(): Promise<void> {
    return run(
      'load',
      () => permissions.getUserPermissions(user.id),
      (loaded) =>
        takeOver({ detail: loaded, diff: { added: [], removed: [], scopeChanged: false } }),
      isOpen,
    )
  }

  function takeOver(answer: SetUserPermissionsResponse): void {
    detail.value = answer.detail
    draft.value = requestOf(answer.detail)
    preview.answer.value = answer
  }

  function edit(change: Partial<SetUserPermissionsRequest>): void {
    if (!draft.value) return
    const request = (draft.value = { ...draft.value, ...change })
    preview.withdraw()
    clearTimeout(previewTimer)
    // The timer holds the request of this very edit. Three clicks 50 ms apart send only the third
    // draft, 160 ms after the last click.
    previewTimer = setTimeout(() => void runPreview(request), PREVIEW_DELAY_MS)
  }

  /** Answers whether the preview on show is now that of this request. */
  async function runPreview(request: SetUserPermissionsRequest): Promise<boolean> {
    // When save comes here before the timer has run out, the same request would otherwise be
    // previewed twice.
    clearTimeout(previewTimer)
    const isValid = selectedScopeIsValid(request.scope)
    error.value = isValid ? '' : scene.cloud.permissions.employees.scopeRequired
    if (!isValid) return false
    const number = ++newestPreview
    const isWanted = preview.ticket()
    isPreviewing.value = true
    const answer = await ask(() => permissions.previewUserPermissions(user.id, request))
    // If preview 1 answers while preview 2 is under way, 1 is not the newest and the flag stays
    // set until 2 is back.
    if (number === newestPreview) isPreviewing.value = false
    if (!isWanted()) return false
    if (answer.ok) preview.answer.value = answer.value
    else showFailure(answer.code)
    return answer.ok
  }

  async function save(): Promise<void> {
    const request = draft.value
    if (!request || !canSave.value) return
    // With no preview on show, one is fetched first. If it is refused or no longer wanted, nothing
    // is written.
    if (!preview.answer.value && !(await runPreview(request))) return
    await run(
      'save',
      () => permissions.setUserPermissions(user.id, request),
      (saved) => {
        takeOver(saved)
        toast.success(accountActionTexts.toast.permissionsSaved(user.displayName))
        onSaved()
      },
    )
  }

  return {
    detail,
    draft,
    preview: preview.answer,
    effective,
    error,
    busy,
    canSave,
    isChanged,
    load,
    edit,
    save,
  }
}

/** The request that would change nothing. */
function requestOf(detail: UserPermissionDetail): SetUserPermissionsRequest {
  // An inherited scope is sent as null, and overrides are cut down to code and effect.
  const { permissionVersion, preset, overrides, scope } = detail
  return {
    expectedPermissionVersion: permissionVersion,
    presetId: preset.id,
    overrides: overrides.map(({ code, effect }) => ({ code, effect })),
    scope: scope.inherited ? null : dataScopeInput(scope.value),
  }
}
