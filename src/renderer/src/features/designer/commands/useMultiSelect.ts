import { computed } from 'vue'
import { isKnownElement } from '@/core/elements/isKnownElement'
import { elementsIntersecting, toggleId } from '@/core/geometry/elementPicking'
import type { MmRect } from '@/core/geometry/mmRect'
import { useTemplateStore } from '@/stores/template/templateStore'

export function useMultiSelect() {
  const store = useTemplateStore()
  const selected = computed(() => new Set(store.selectedIds))
  const elements = () => store.activeTemplate?.elements ?? []

  /** Not what only a newer version can show: the next key could delete it unseen. */
  function selectAll(): void {
    const known = elements().filter(isKnownElement)
    store.setSelection(known.map(({ id }) => id))
  }

  function selectIntersecting(rect: MmRect, baseIds: readonly string[] = []): void {
    store.setSelection([...baseIds, ...elementsIntersecting(elements(), rect)])
  }

  return {
    toggle: (id: string) => store.setSelection(toggleId(store.selectedIds, id)),
    selectAll,
    selectIntersecting,
    isSelected: (id: string) => selected.value.has(id),
  }
}
