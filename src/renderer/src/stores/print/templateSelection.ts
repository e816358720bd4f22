import { computed, ref, shallowRef } from 'vue'
import type { MultiTemplateMode } from '@/core/document/records'
import { useTemplateStore } from '../template/templateStore'

/** The templates that print together. Neither the project nor the settings keep them. */
export function templateSelection() {
  const store = useTemplateStore()
  const ids = shallowRef<readonly string[]>([])
  const mode = ref<MultiTemplateMode>('row')

  function setSelectedTemplateIds(wanted: readonly string[]): void {
    ids.value = [...new Set(wanted)].filter((id) => store.templates.some((t) => t.id === id))
  }

  return {
    selectedTemplateIds: computed(() => ids.value),
    /** In the project's order. The active one is always among them, if need be alone. */
    selectedTemplates: computed(() => {
      const { activeTemplate } = store
      const selected = store.templates.filter(({ id }) => ids.value.includes(id))
      return !activeTemplate || selected.includes(activeTemplate) ? selected : [activeTemplate]
    }),
    multiTemplateMode: computed(() => mode.value),
    setSelectedTemplateIds,
    setMultiTemplateMode(next: MultiTemplateMode): void {
      mode.value = next
    },
  }
}
