import { computed } from 'vue'
import { statusMessageTexts } from '@/config/statusMessageTexts'
import { useDirectPrint } from '@/stores/print/directPrint'
import { useStartCheck } from '@/stores/print/useStartCheck'
import { useProjectStore } from '@/stores/project/projectStore'

/** Whether the button may be pressed, and why not. */
export function useStartButton() {
  const directPrint = useDirectPrint()
  const project = useProjectStore()
  const { blockingReason } = useStartCheck()

  const hint = computed(() => {
    if (directPrint.isUnderWay) return statusMessageTexts.printing
    if (!project.initialized) return statusMessageTexts.initializing
    // What the last job did may stand where the reason would.
    return blockingReason.value ?? undefined
  })

  return {
    canStartPrint: computed(
      () => project.initialized && blockingReason.value === null && !directPrint.isUnderWay,
    ),
    hint,
    // Until the start is over there is no sheet, and no printer, to complain about.
    blockingReason: computed(() => (project.initialized ? blockingReason.value : null)),
  }
}
