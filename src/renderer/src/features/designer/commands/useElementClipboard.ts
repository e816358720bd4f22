import { computed, onScopeDispose, shallowRef } from 'vue'
import { appConfig } from '@/config/appConfig'
import type { Template } from '@/core/document/records'
import { useTemplateStore } from '@/stores/template/templateStore'

const OFFSET_MM = appConfig.designerPasteOffsetMm

/** The designer's own clipboard. Each command answers whether it did something. */
export function useElementClipboard() {
  const store = useTemplateStore()
  /** A template with nothing but the copied elements. The store never changes one in place. */
  const copied = shallowRef<Template | null>(null)
  /** How far the next paste moves, by template: only beside what it would cover. */
  let pasteSteps = new Map<string, number>()
  // Otherwise a paste would print whichever column has moved under the old key.
  onScopeDispose(store.keepBound(copied))

  function snapshot(): Template | null {
    const template = store.activeTemplate
    if (!template || store.selectedIds.length === 0) return null
    const elements = template.elements.filter(({ id }) => store.selectedIds.includes(id))
    return { ...template, elements }
  }

  function keep(selection: Template | null, firstStep: number): boolean {
    if (!selection) return false
    copied.value = selection
    pasteSteps = new Map([[selection.id, firstStep]])
    return true
  }

  function insert(source: Template | null, offsetMm: number): boolean {
    const ids = store.pasteElements(source?.elements ?? [], offsetMm)
    if (ids.length > 0) store.setSelection(ids)
    return ids.length > 0
  }

  /** What was cut comes back to where it was. */
  function cut(): boolean {
    const selection = snapshot()
    return remove() && keep(selection, 0)
  }

  function paste(): boolean {
    const target = store.activeTemplateId
    const step = pasteSteps.get(target) ?? 0
    const isPasted = insert(copied.value, OFFSET_MM * step)
    if (isPasted) pasteSteps.set(target, step + 1)
    return isPasted
  }

  function remove(): boolean {
    return store.removeElements(store.selectedIds)
  }

  return {
    hasContent: computed(() => copied.value !== null),
    copy: () => keep(snapshot(), 1),
    cut,
    paste,
    duplicate: () => insert(snapshot(), OFFSET_MM),
    remove,
  }
}
