/*
 * Registers the edit commands and sends each one to the pane that the current scope names. Undo
 * and redo on cells go to the sheet store, the clipboard actions to the grid, and everything in
 * the designer to the designer pane. The scope is asked for at each call, so one command serves
 * both panes. Paste on the sheet also depends on a flag that says whether the clipboard held text
 * when last seen.
 */
import { onScopeDispose, ref } from 'vue'
import { provideCommands, type Command } from '@/stores/commands/commandStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { usePaneStore } from '@/stores/ui/paneStore'
import { useUiStore } from '@/stores/ui/uiStore'
import type { SheetStructureAction } from './menuDefinition'

type EditAction = 'undo' | 'redo' | 'cut' | 'copy' | 'paste'

/** The edit menu acts where the user was working: on the cells, on the elements, never in a field. */
export function useEditMenu() {
  const panes = usePaneStore()
  const sheet = useSheetStore()
  const templates = useTemplateStore()
  const { currentMenuScope } = useUiStore()
  const { clipboardHasText, readClipboard } = useClipboardText()

  function runScopedEdit(action: EditAction): void {
    const scope = currentMenuScope()
    if (scope === 'designer') panes.designer?.[action]()
    if (scope !== 'sheet') return
    // History belongs to the sheet store and works without a mounted grid; the clipboard actions
    // need the grid.
    if (action === 'undo' || action === 'redo') void sheet[action]()
    else panes.grid?.executeClipboard(action)
  }

  function scoped(
    action: EditAction,
    canRun: Record<'designer' | 'sheet', () => boolean>,
  ): Command {
    return {
      run: () => runScopedEdit(action),
      isDisabled() {
        const scope = currentMenuScope()
        // The check for `input` comes first, as `canRun` has no entry for that scope.
        return scope === 'input' || !canRun[scope]()
      },
    }
  }

  function structure(action: SheetStructureAction): Command {
    return {
      run: () => panes.grid?.runSheetMenuAction(action),
      // Unlike the scoped commands, these stay available while a field has the focus. Without a
      // grid they are disabled.
      isDisabled: () =>
        currentMenuScope() === 'designer' || (panes.grid?.menuActionDisabled(action) ?? true),
    }
  }

  const hasMenuSelection = {
    designer: () => templates.selectedIds.length > 0,
    sheet: () => panes.grid?.hasSelection() ?? false,
  }

  provideCommands({
    undo: scoped('undo', { designer: () => templates.canUndo, sheet: () => sheet.canUndo }),
    redo: scoped('redo', { designer: () => templates.canRedo, sheet: () => sheet.canRedo }),
    cut: scoped('cut', hasMenuSelection),
    copy: scoped('copy', hasMenuSelection),
    paste: scoped('paste', {
      designer: () => panes.designer?.hasClipboardContent() ?? false,
      // The flag may be out of date until `readClipboard` has run, for example after a copy in
      // another program.
      sheet: () => clipboardHasText.value,
    }),
    insertRows: structure('insertRows'),
    deleteRows: structure('deleteRows'),
    insertColumns: structure('insertColumns'),
    deleteColumns: structure('deleteColumns'),
  })

  // Handed out so that the caller can refresh the flag at the right moment, such as when the menu
  // opens.
  return { readClipboard }
}

/** Reading the clipboard takes a moment; what passes through the window is known before that. */
function useClipboardText() {
  const clipboardHasText = ref(false)

  async function readClipboard(): Promise<void> {
    // A refused or failed read counts as an empty clipboard, so paste is disabled instead of an
    // error being thrown.
    const text = await navigator.clipboard.readText().catch(() => '')
    clipboardHasText.value = text !== ''
  }

  // The listeners sit on the window in the bubbling phase, so handlers further down have already
  // filled in the data of a copy or cut. An event without plain text leaves the flag as it was.
  function follow({ clipboardData }: ClipboardEvent): void {
    if (!clipboardData?.types.includes('text/plain')) return
    clipboardHasText.value = clipboardData.getData('text/plain') !== ''
  }

  // One signal removes all three listeners when the scope ends.
  const listeners = new AbortController()
  for (const type of ['copy', 'cut', 'paste'] as const) {
    window.addEventListener(type, follow, { signal: listeners.signal })
  }
  onScopeDispose(() => listeners.abort())

  return { clipboardHasText, readClipboard }
}
