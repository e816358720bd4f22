import { onBeforeUnmount, onMounted } from 'vue'
import { isModalOpen } from '@/controls/dialogFocus'
import { usePrinterPolicyStore } from '@/stores/printerPolicy/printerPolicyStore'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useUiStore } from '@/stores/ui/uiStore'
import { routeShortcutKeydown, type ShortcutActions } from './routeShortcut'

/** Turns the keys pressed in the main window into commands while the component is mounted. */
export function useShortcuts(actions: ShortcutActions): void {
  const ui = useUiStore()
  const project = useProjectStore()
  const sheet = useSheetStore()
  const printerPolicy = usePrinterPolicyStore()

  /** On the key's way down: the focused element would act on it first, and the grid lets none go on. */
  function offerToMenu(event: KeyboardEvent): void {
    if (actions.menuKeydown(event)) event.stopImmediatePropagation()
  }

  function onKeydown(event: KeyboardEvent): void {
    routeShortcutKeydown(event, actions, {
      isModalOpen: isModalOpen(),
      shortcutScope: ui.shortcutScope,
      isLeaving: project.isLeaving,
      undoSheet: () => void sheet.undo(),
      redoSheet: () => void sheet.redo(),
      isPrinterMode: printerPolicy.isPrinterMode,
    })
  }

  function onKeyup(event: KeyboardEvent): void {
    if (ui.shortcutScope(event) === 'designer') actions.designerKeyup(event)
  }

  onMounted(() => {
    window.addEventListener('keydown', offerToMenu, { capture: true })
    window.addEventListener('keydown', onKeydown)
    window.addEventListener('keyup', onKeyup)
  })
  onBeforeUnmount(() => {
    window.removeEventListener('keydown', offerToMenu, { capture: true })
    window.removeEventListener('keydown', onKeydown)
    window.removeEventListener('keyup', onKeyup)
  })
}
