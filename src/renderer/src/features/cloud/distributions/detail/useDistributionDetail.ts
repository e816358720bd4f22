import { ref, shallowRef } from 'vue'
import type { CloudResult } from '@bridge/cloud/cloudResult'
import type { DistributionDetail, PrintPoint } from '@contract/index'
import { scene } from '@/config/scene'
import { toast } from '@/controls/toasts/toasts'
import { askCloud } from '@/stores/cloud/cloudCalls'
import { useActivityStore } from '@/stores/ui/activityStore'
import { failureTeller } from '../../parts/formError'
import { distributionErrorText } from '../distributionErrorText'

export type DetailPanel = 'revise' | 'recipients' | 'limits' | 'rename' | 'disable' | 'enable'

/** What the panels need of the view that shows them. */
export type DistributionChanges = ReturnType<typeof useDistributionDetail>

/** One distribution as the service last answered it: every change is answered with the whole. */
export function useDistributionDetail(distributionId: string, onChanged: () => void) {
  const detail = shallowRef<DistributionDetail | null>(null)
  const panel = ref<DetailPanel | null>(null)
  const points = shallowRef<readonly PrintPoint[]>([])
  const isBusy = ref(false)
  const error = ref('')
  const tellFailure = failureTeller(error)
  const notice = ref('')
  let latestOpening = 0

  void ask(() => api.cloud.distributions.get(distributionId)).then((read) => (detail.value = read))

  /** Null after a failure, which then stands in `error`. */
  async function ask<Value>(request: () => Promise<CloudResult<Value>>): Promise<Value | null> {
    isBusy.value = true
    const result = await askCloud('模板分发的请求失败', request)
    isBusy.value = false
    if (!result.ok) error.value = distributionErrorText(result.code)
    return result.ok ? result.value : null
  }

  async function openPanel(wanted: DetailPanel): Promise<void> {
    const opening = ++latestOpening
    error.value = ''
    notice.value = ''
    if (wanted === 'recipients' || wanted === 'limits') {
      const read = await ask(api.cloud.distributions.listPrintPoints)
      // A panel that was opened meanwhile may hold input already.
      if (!read || opening !== latestOpening) return
      points.value = read
    }
    panel.value = wanted
  }

  function closePanel(): void {
    panel.value = null
  }

  /** After a failure the panel stays, with what was entered. */
  async function run(change: () => Promise<CloudResult<DistributionDetail>>): Promise<void> {
    if (isBusy.value) return
    error.value = ''
    const opening = latestOpening
    const changed = await ask(() => useActivityStore().arrivalOf(change()))
    if (changed) showChanged(changed, scene.cloud.distributions.recipients.saved, opening)
    else tellFailure(error.value)
  }

  function showChanged(changed: DistributionDetail, message: string, opening?: number): void {
    detail.value = changed
    finish(message, opening)
    toast.success(message)
    onChanged()
  }

  /** A panel that was opened after the one that is done stays. */
  function finish(message: string, opening = latestOpening): void {
    if (opening === latestOpening) closePanel()
    notice.value = message
  }

  return {
    detail,
    panel,
    points,
    isBusy,
    error,
    notice,
    openPanel,
    closePanel,
    run,
    showChanged,
    finish,
    refuse: (reason: string) => void (error.value = reason),
  }
}
