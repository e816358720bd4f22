import { onScopeDispose, ref } from 'vue'
import { scene } from '@/config/scene'
import { toast } from '@/controls/toasts/toasts'
import type { CloudActionOutcome } from '@/stores/cloud/cloudCalls'
import type { CloudDialogId } from '@/stores/cloud/dialogState'
import { useCloud } from '@/stores/cloud/useCloud'

export type OpenRow = ReturnType<typeof useRowOpening>['openRow']

/** Opens one row of a list at a time; the dialog goes once the row is open. */
export function useRowOpening(dialog: CloudDialogId) {
  const cloud = useCloud()
  const openingId = ref<string | null>(null)
  const error = ref<string | null>(null)
  let isGone = false
  onScopeDispose(() => {
    isGone = true
    if (openingId.value !== null) toast.info(scene.cloud.taskList.openingGoesOn)
  })

  async function openRow(id: string, open: () => Promise<CloudActionOutcome>): Promise<void> {
    if (openingId.value !== null) return
    openingId.value = id
    error.value = null
    const outcome = await open()
    openingId.value = null
    if (isGone) {
      if (!outcome.ok && outcome.message !== null) toast.error(outcome.message)
    } else if (outcome.ok) cloud.closeDialogIf(dialog)
    else error.value = outcome.message
  }

  return { openingId, error, openRow }
}
