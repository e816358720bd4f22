import { computed } from 'vue'
import { isKnownElement } from '@/core/elements/isKnownElement'
import { useTemplateStore } from '@/stores/template/templateStore'

/** The selected elements in the order in which they were selected. */
export function useSelectedElements() {
  const store = useTemplateStore()
  const elements = computed(() => {
    const known = store.activeTemplate?.elements.filter(isKnownElement)
    const byId = new Map(known?.map((element) => [element.id, element]))
    return store.selectedIds.flatMap((id) => byId.get(id) ?? [])
  })
  return {
    elements,
    ids: computed(() => elements.value.map(({ id }) => id)),
    /** Stays the same object while that element does, so nothing is measured twice. */
    single: computed(() => (elements.value.length === 1 ? elements.value[0] : undefined)),
  }
}
