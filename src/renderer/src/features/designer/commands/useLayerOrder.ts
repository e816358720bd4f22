import type { StackingMove } from '@/core/templates/stacking'
import { useTemplateStore } from '@/stores/template/templateStore'

/** The selected elements move one after another, in the order in which they were selected. */
export function useLayerOrder() {
  const store = useTemplateStore()
  const moving = (move: StackingMove) => () => {
    for (const id of store.selectedIds) store.reorder(id, move)
  }
  return {
    moveUp: moving('up'),
    moveDown: moving('down'),
    moveToTop: moving('top'),
    moveToBottom: moving('bottom'),
  }
}
