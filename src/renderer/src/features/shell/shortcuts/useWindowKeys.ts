import type { ShallowRef } from 'vue'
import { shellTexts } from '@/config/shellTexts'
import { useCommandStore } from '@/stores/commands/commandStore'
import { useProjectStore } from '@/stores/project/projectStore'
import { usePaneStore } from '@/stores/ui/paneStore'
import { useStatusStore } from '@/stores/ui/statusStore'
import { holdDialogsWhileTyping } from './holdDialogsWhileTyping'
import { useShortcuts } from './useShortcuts'

interface MenuKeys {
  handleKeydown: (event: KeyboardEvent) => boolean
  close: () => void
}

/** Leads each key of the main window to its command or its pane. */
export function useWindowKeys(menuBar: Readonly<ShallowRef<MenuKeys | null>>): void {
  const commands = useCommandStore()
  const panes = usePaneStore()
  const project = useProjectStore()
  const status = useStatusStore()

  holdDialogsWhileTyping()
  useShortcuts({
    menuKeydown: (event) => menuBar.value?.handleKeydown(event) ?? false,
    closeMenu: () => menuBar.value?.close(),
    modeControl: () => commands.run('modeControl'),
    modeDesign: () => commands.run('modeDesign'),
    newProject: () => commands.runMenuAction('newProject'),
    openProject: () => commands.runMenuAction('openProject'),
    saveProject: () => commands.runMenuAction('saveProject'),
    saveProjectAs: () => commands.runMenuAction('saveProjectAs'),
    printPreview() {
      if (project.initialized) commands.run('printPreview')
    },
    find: () => commands.runMenuAction('find'),
    selectAllSheet: () => panes.grid?.selectAll(),
    deleteSheetSelection: () => panes.grid?.clearSelectionContents(),
    cancelSheetOperation: () => panes.grid?.cancelOperation(),
    refreshMiniPreview: () => commands.run('refreshMiniPreview'),
    designerKeydown: (event) => panes.designer?.handleShortcut(event),
    designerKeyup: (event) => panes.designer?.handleKeyUp(event),
    printerShortcutBlocked: (shortcut) =>
      status.showSheetNotice(shellTexts.printerShortcutBlocked[shortcut]),
  })
}
