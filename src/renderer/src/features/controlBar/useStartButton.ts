import { computed, ref, watch } from 'vue'
import { statusMessageTexts } from '@/config/statusMessageTexts'
import { useDirectPrint } from '@/stores/print/directPrint'
import { useStartCheck } from '@/stores/print/useStartCheck'
import { useProjectStore } from '@/stores/project/projectStore'

/** Whether the button may be pressed, and the one question about warnings before it prints. */
export function useStartButton(print: () => void) {
  const directPrint = useDirectPrint()
  const project = useProjectStore()
  const { situation, blockingReason, warningMessages } = useStartCheck()
  const isConfirming = ref(false)
  watch(situation, () => (isConfirming.value = false))

  const hint = computed(() => {
    if (directPrint.isUnderWay) return statusMessageTexts.printing
    if (!project.initialized) return statusMessageTexts.initializing
    // What the last job did may stand where the reason would.
    return blockingReason.value ?? undefined
  })
  const canStartPrint = computed(
    () => project.initialized && blockingReason.value === null && !directPrint.isUnderWay,
  )

  function press(): void {
    if (!canStartPrint.value) return
    isConfirming.value = warningMessages.value.length > 0 && !isConfirming.value
    if (!isConfirming.value) print()
  }

  return {
    canStartPrint,
    hint,
    // Until the start is over there is no sheet, and no printer, to complain about.
    blockingReason: computed(() => (project.initialized ? blockingReason.value : null)),
    warningMessages,
    isConfirming,
    press,
  }
}
