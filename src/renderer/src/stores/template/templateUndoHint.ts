import { templateUndoTexts } from '@/config/templateUndoTexts'
import { useUiStore } from '../ui/uiStore'
import { useTemplateStore } from './templateStore'

/** Ends the sentence about a change: outside the design pane the keys undo the sheet's last step. */
export function templateUndoHint(): string {
  if (!useTemplateStore().keepsHistory) return templateUndoTexts.never
  const isInDesigner = useUiStore().currentMenuScope() === 'designer'
  return isInDesigner ? templateUndoTexts.byKeys : templateUndoTexts.inDesigner
}
