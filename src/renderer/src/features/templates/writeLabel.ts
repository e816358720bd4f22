import type { LabelLayout } from '@/core/document/records'
import { useProjectStore } from '@/stores/project/projectStore'
import { useTemplateStore } from '@/stores/template/templateStore'

/**
 * Gives the active template this layout; false when it may not be changed. The stores cannot be asked
 * afterwards: they answer a layout that the template already has like a refused one.
 */
export function writeLabel(layout: LabelLayout): boolean {
  const store = useTemplateStore()
  if (store.readOnly || store.isTemplateLocked(store.activeTemplateId)) return false
  useProjectStore().label = layout
  return true
}
