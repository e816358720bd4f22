import { useUiStore } from '../ui/uiStore'
import { useTemplateStore } from './templateStore'

/** Leads to what an element shows, for whoever has read elsewhere that something is wrong with it. */
export function showSource(elementId: string): void {
  const store = useTemplateStore()
  const ui = useUiStore()
  const template = store.templates.find(({ elements }) =>
    elements.some(({ id }) => id === elementId),
  )
  if (!template) return
  store.setActiveTemplate(template.id)
  store.setSelection([elementId])
  ui.designerTab = 'dataSource'
  ui.setMode('design')
}
