import { useCommandStore } from '../commands/commandStore'
import { useUiStore } from '../ui/uiStore'
import { useTemplateStore } from './templateStore'

/** Leads to an element, for whoever has read elsewhere that something is wrong with it. */
export function showElement(elementId: string, tab: 'properties' | 'dataSource'): void {
  const store = useTemplateStore()
  const ui = useUiStore()
  const template = store.templates.find(({ elements }) =>
    elements.some(({ id }) => id === elementId),
  )
  if (!template) return
  store.setActiveTemplate(template.id)
  store.setSelection([elementId])
  ui.designerTab = tab
  useCommandStore().run('modeDesign')
}
