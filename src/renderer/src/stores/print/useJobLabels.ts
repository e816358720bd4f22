import { computed } from 'vue'
import { useProjectStore } from '../project/projectStore'
import { usePrintStore } from './printStore'

/** The label of each template that the next job prints every row with. */
export function useJobLabels() {
  const project = useProjectStore()
  const print = usePrintStore()
  return computed(() => {
    const { selectedTemplates } = print
    if (selectedTemplates.length < 2) return [project.label]
    return selectedTemplates.map(({ label }) => label ?? project.label)
  })
}
