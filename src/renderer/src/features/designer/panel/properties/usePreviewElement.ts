import { computed, type ComputedRef } from 'vue'
import type { LabelElement } from '@/core/document/records'
import { usePreviewSource } from '../../usePreviewSource'

/** The element with what it shows for the sheet's current row as its fixed text. */
export function usePreviewElement(element: ComputedRef<LabelElement | undefined>) {
  const previewSource = usePreviewSource()
  return computed(() => element.value && { ...element.value, source: previewSource(element.value) })
}
