/*
 * Keeps a selection of members and one change to make to them, a preset or a data scope, and sends
 * both as one batch request. A dry run puts the service's answer into the preview; a real run
 * reports the number of members affected, clears the selection and refreshes the tab. Busy state,
 * error and lists are those of the tab, so a batch shares them with the rows and the form.
 */
import { ref, shallowRef, watch } from 'vue'
import type {
  BatchUserPermissionsRequest,
  BatchUserPermissionsResponse,
  DataScope,
  UserSummary,
} from '@contract/index'
import { MAX_BATCH_MEMBERS } from '@/config/cloudLimits'
import { scene } from '@/config/scene'
import { toast } from '@/controls/toasts/toasts'
import { accountActionTexts } from '../accountActionTexts'
import { selectedScopeIsValid } from '../rights/dataScopes'
import { usePreview } from '../usePreview'
import type { MemberTab } from './useMemberTab'

type BatchChange = BatchUserPermissionsRequest['change']
export type BatchKind = BatchChange['kind']

const texts = scene.cloud.permissions.employees

/** One preset or one data scope for many members. Only what was previewed can be applied. */
export function useBatchChange(tab: MemberTab) {
  const selection = shallowRef<ReadonlySet<string>>(new Set())
  const kind = ref<BatchKind>('preset')
  const presetId = ref('')
  const scope = shallowRef<DataScope | null>(null)
  const preview = usePreview<BatchUserPermissionsResponse>()
  // With sync flush the preview is withdrawn within the assignment itself, so code that follows a
  // change does not run ahead of the withdrawal.
  watch([selection, kind, presetId, scope], preview.withdraw, { flush: 'sync' })

  watch(tab.lists, ({ users }) => {
    const kept = [...selection.value].filter((id) => users.some((user) => user.id === id))
    // Members gone from the reloaded list leave the selection. It is replaced only when it has
    // shrunk, since any new set withdraws the preview.
    if (kept.length < selection.value.size) selection.value = new Set(kept)
  })

  watch(
    tab.gates,
    ({ assignPreset, adjustPermissions }) => {
      // With just one of the two rights the kind is forced to the one allowed; with both, the
      // user's choice stands; with neither, nothing may stay selected.
      if (assignPreset !== adjustPermissions) kind.value = assignPreset ? 'preset' : 'scope'
      else if (!assignPreset) clearSelection()
    },
    { immediate: true },
  )

  /** Members that are not named keep their state. */
  function setSelected(users: readonly UserSummary[], isOn: boolean): void {
    // A shallowRef notices only a new value, so the set is copied and not changed in place.
    const next = new Set(selection.value)
    for (const { id } of users) {
      if (isOn) next.add(id)
      else next.delete(id)
    }
    selection.value = next
  }

  function clearSelection(): void {
    selection.value = new Set()
  }

  // Null means that the choice is incomplete: no preset picked, or a scope that is not valid.
  function batchChange(): BatchChange | null {
    if (kind.value === 'preset')
      return presetId.value ? { kind: 'preset', presetId: presetId.value } : null
    return selectedScopeIsValid(scope.value) ? { kind: 'scope', scope: scope.value } : null
  }

  async function runBatch({ dryRun }: { dryRun: boolean }): Promise<void> {
    if (tab.busy.has('batch')) return
    if (selection.value.size === 0) return void (tab.error.value = texts.noSelection)
    if (selection.value.size > MAX_BATCH_MEMBERS)
      return void (tab.error.value = texts.tooManySelected(MAX_BATCH_MEMBERS))
    const change = batchChange()
    if (!change) {
      tab.error.value = kind.value === 'scope' ? texts.scopeRequired : texts.choosePreset
      return
    }
    const request = { userIds: [...selection.value], change, dryRun }
    const send = () => api.cloud.permissions.batchUserPermissions(request)
    if (!dryRun) return tab.run('batch', send, finishApplying)
    // The ticket is drawn as the request goes out, so it belongs to the selection and change that
    // were sent.
    await tab.run('batch', send, (answer) => (preview.answer.value = answer), preview.ticket())
  }

  function finishApplying({ affectedUserCount }: BatchUserPermissionsResponse): Promise<void> {
    toast.success(accountActionTexts.toast.batchApplied(affectedUserCount))
    // The new set also sets off the watcher above, which withdraws the preview just applied.
    clearSelection()
    return tab.refreshAfterChange()
  }

  return {
    selection,
    kind,
    presetId,
    scope,
    preview: preview.answer,
    setSelected,
    clearSelection,
    runBatch,
  }
}
