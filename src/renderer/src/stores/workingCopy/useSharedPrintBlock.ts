import { computed } from 'vue'
import { sharedPrintBlock } from '../cloud/sharedBanner'
import { usePrinterPolicyStore } from '../printerPolicy/printerPolicyStore'
import { useProjectStore } from '../project/projectStore'

/** Why the open shared template may not be printed; null when it may, and for any other project. */
export function useSharedPrintBlock() {
  const project = useProjectStore()
  const printerPolicy = usePrinterPolicyStore()
  return computed(() =>
    project.cloudSource?.kind === 'shared'
      ? sharedPrintBlock(project.sharedTemplate, printerPolicy.policy)
      : null,
  )
}
