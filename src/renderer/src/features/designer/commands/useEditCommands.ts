/*
 * Gathers the editing commands from clipboard, layer order, selection and history into one table
 * keyed by name. Keys reach it through editCommandFor, which merely names a command, and the
 * context menu through its entries, so both run the same functions.
 */
import { computed } from 'vue'
import { isKnownElement } from '@/core/elements/isKnownElement'
import { useTemplateStore } from '@/stores/template/templateStore'
import { designerMenuEntries, type DesignerMenuAction } from './designerMenuEntries'
import { useElementClipboard } from './useElementClipboard'
import { useLayerOrder } from './useLayerOrder'
import { useMultiSelect } from './useMultiSelect'

export type EditCommand = DesignerMenuAction | 'undo' | 'redo'

const LETTER_COMMANDS = new Map<string, EditCommand>([
  ['z', 'undo'],
  ['y', 'redo'],
  ['c', 'copy'],
  ['v', 'paste'],
  ['x', 'cut'],
  ['d', 'duplicate'],
  ['a', 'selectAll'],
])

/** What keys, context menu and edit menu do to the selection. The store refuses what may not be. */
export function useEditCommands() {
  const store = useTemplateStore()
  // The flag is taken out because the rest is spread into the table, where each entry must be a
  // command.
  const { hasContent, ...clipboard } = useElementClipboard()
  const commands: Readonly<Record<EditCommand, () => unknown>> = {
    ...clipboard,
    ...useLayerOrder(),
    selectAll: useMultiSelect().selectAll,
    undo: store.undo,
    redo: store.redo,
  }
  const menuEntries = computed(() =>
    designerMenuEntries({
      selectedCount: store.selectedIds.length,
      elementCount: store.activeTemplate?.elements.filter(isKnownElement).length ?? 0,
      hasClipboard: hasContent.value,
      editable: !store.readOnly && !store.isTemplateLocked(store.activeTemplateId),
    }),
  )
  return { commands, menuEntries, hasClipboardContent: hasContent }
}

/** Brackets count by their place on the keyboard, letters by what they type. */
export function editCommandFor(event: KeyboardEvent): EditCommand | undefined {
  const { key, code, shiftKey } = event
  // Checked before the modifiers, since Delete works without them.
  if (key === 'Delete') return 'remove'
  if (!event.ctrlKey && !event.metaKey) return undefined
  // Shift changes the character a bracket key types, but not its code.
  if (code === 'BracketRight') return shiftKey ? 'moveToTop' : 'moveUp'
  if (code === 'BracketLeft') return shiftKey ? 'moveToBottom' : 'moveDown'
  const command = LETTER_COMMANDS.get(key.toLowerCase())
  // Shift turns Ctrl+Z into redo; for the other letters it makes no difference.
  return command === 'undo' && shiftKey ? 'redo' : command
}
