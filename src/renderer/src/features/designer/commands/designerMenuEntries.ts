/*
 * Lists the entries of the designer's context menu in display order and decides from a snapshot of
 * the state which are disabled. Wording comes from the configuration, whose keys also define the
 * possible actions.
 */
import { designerOperationTexts } from '@/config/designerOperationTexts'
import type { ContextMenuEntry } from '@/controls/contextMenu'

const { entries } = designerOperationTexts.contextMenu

export type DesignerMenuAction = keyof typeof entries

interface DesignerMenuState {
  readonly selectedCount: number
  readonly elementCount: number
  readonly hasClipboard: boolean
  /** The label is neither read-only nor behind a password. */
  readonly editable: boolean
}

export function designerMenuEntries(
  state: DesignerMenuState,
): ContextMenuEntry<DesignerMenuAction>[] {
  const hasSelection = state.selectedCount > 0
  // Copying leaves the label as it is, so it needs a selection alone; commands that change the
  // selection also need an editable label.
  const canChange = hasSelection && state.editable
  return [
    entry('cut', canChange),
    entry('copy', hasSelection),
    entry('paste', state.hasClipboard && state.editable),
    entry('duplicate', canChange),
    entry('remove', canChange),
    { type: 'separator' },
    entry('moveUp', canChange),
    entry('moveDown', canChange),
    entry('moveToTop', canChange),
    entry('moveToBottom', canChange),
    { type: 'separator' },
    entry('selectAll', state.elementCount > 0),
  ]
}

function entry(action: DesignerMenuAction, isEnabled: boolean) {
  // The disabled flag comes after the spread, so the configuration cannot override it.
  return { type: 'command' as const, action, ...entries[action], disabled: !isEnabled }
}
