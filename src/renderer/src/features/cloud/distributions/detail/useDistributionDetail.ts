import { ref, shallowRef } from 'vue'
import { ok, type CloudResult } from '@bridge/cloud/cloudResult'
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

  const read = () => api.cloud.distributions.get(distributionId)
  void ask(read).then((first) => (detail.value = first))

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
      const present = await ask(readRecipients)
      // A panel that was opened meanwhile may hold input already.
      if (!present || opening !== latestOpening) return
      points.value = present.points
      detail.value = present.detail
    }
    panel.value = wanted
  }

  /** Saving replaces the whole list: it has to begin with what colleagues have made of it. */
  async function readRecipients() {
    const [list, current] = await Promise.all([api.cloud.distributions.listPrintPoints(), read()])
    if (!list.ok) return list
    return current.ok ? ok({ points: list.value, detail: current.value }) : current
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
