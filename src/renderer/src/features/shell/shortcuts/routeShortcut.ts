import { scene } from '@/config/scene'
import { shellTexts } from '@/config/shellTexts'
import type { ShortcutScope } from '@/stores/ui/shortcutScope'

type PrinterBlockedShortcut = keyof typeof shellTexts.printerShortcutBlocked

/** What the keys of the main window do there. */
export interface ShortcutActions {
  /** True when the menu bar used the key. */
  menuKeydown: (event: KeyboardEvent) => boolean
  closeMenu: () => void
  modeControl: () => void
  modeDesign: () => void
  newProject: () => void
  openProject: () => void
  saveProject: () => void
  saveProjectAs: () => void
  printPreview: () => void
  find: () => void
  selectAllSheet: () => void
  deleteSheetSelection: () => void
  cancelSheetOperation: () => void
  refreshMiniPreview: () => void
  designerKeydown: (event: KeyboardEvent) => void
  designerKeyup: (event: KeyboardEvent) => void
  printerShortcutBlocked: (shortcut: PrinterBlockedShortcut) => void
}

interface ShortcutStores {
  isModalOpen: boolean
  shortcutScope: (event: KeyboardEvent) => ShortcutScope
  /** Another project is on its way, which a change of this one would keep out. */
  isLeaving: boolean
  undoSheet: () => void
  redoSheet: () => void
  isPrinterMode: boolean
}

type Command = () => void

const SHORTCUTS = scene.shellMenu.shortcuts

/** Only one of them asks for Shift: it comes before the command that has its key without. */
const GLOBAL_COMMANDS = [
  'modeControl',
  'modeDesign',
  'newProject',
  'openProject',
  'saveProjectAs',
  'saveProject',
  'printPreview',
  'find',
] as const

/** For the keys that the menu bar left: the commands that work everywhere, then the focused pane. */
export function routeShortcutKeydown(
  event: KeyboardEvent,
  actions: ShortcutActions,
  stores: ShortcutStores,
): void {
  const command = stores.isModalOpen
    ? dialogCommand(event, actions, stores)
    : (globalCommand(event, actions, stores) ?? scopeCommand(event, actions, stores))
  if (!command) return
  event.preventDefault()
  command()
}

/** Nothing opens or changes behind a dialog, where nobody would see it. Saving is no change. */
function dialogCommand(
  event: KeyboardEvent,
  actions: ShortcutActions,
  stores: ShortcutStores,
): Command | null {
  const command = globalCommand(event, actions, stores)
  if (command && characterOf(event) === 's') return command
  // The key must not fall to the browser, which would mark the texts of the whole window.
  const selectsAll = isPrimary(event) && characterOf(event) === 'a'
  const isForBrowser = selectsAll ? stores.shortcutScope(event) === 'input' : !command
  return isForBrowser ? null : () => {}
}

/** They also work while the user types in a field. */
function globalCommand(
  event: KeyboardEvent,
  actions: ShortcutActions,
  { isPrinterMode }: ShortcutStores,
): Command | null {
  if (!isPrimary(event) || event.altKey) return null
  const command = GLOBAL_COMMANDS.find((each) => isKeyOf(each, event))
  if (!command) return event.code === 'KeyP' ? actions.printPreview : null
  if (isPrinterMode && isBlockedForPrinters(command))
    return () => actions.printerShortcutBlocked(command)
  // Held down, it would open one dialog of the system's after another.
  return event.repeat ? () => {} : actions[command]
}

/** The design pane and Escape decide by themselves whether the key goes on. */
function scopeCommand(
  event: KeyboardEvent,
  actions: ShortcutActions,
  stores: ShortcutStores,
): Command | null {
  const scope = stores.shortcutScope(event)
  if (scope === 'input') return null
  if (event.key === 'F5') return actions.refreshMiniPreview
  if (event.key === 'Escape') actions.closeMenu()
  if (scope === 'designer') {
    actions.designerKeydown(event)
    return null
  }
  if (event.key === 'Escape') {
    actions.cancelSheetOperation()
    return null
  }
  return isPrimary(event) ? sheetCommand(event, actions, stores) : deleteCommand(event, actions)
}

function deleteCommand(event: KeyboardEvent, actions: ShortcutActions): Command | null {
  return event.key === 'Delete' ? actions.deleteSheetSelection : null
}

/** Copy, cut and paste reach the sheet as events of the page. */
function sheetCommand(
  event: KeyboardEvent,
  actions: ShortcutActions,
  { isLeaving, undoSheet, redoSheet }: ShortcutStores,
): Command | null {
  if (characterOf(event) === 'a') return actions.selectAllSheet
  if (isLeaving) return null
  if (isKeyOf('redo', event)) return redoSheet
  if (!isKeyOf('undo', event)) return null
  return event.shiftKey ? redoSheet : undoSheet
}

/** The printer role works with what it was given. */
function isBlockedForPrinters(command: string): command is PrinterBlockedShortcut {
  return command in shellTexts.printerShortcutBlocked
}

/** The keys that act are those that the menus show. */
function isKeyOf(command: keyof typeof SHORTCUTS, event: KeyboardEvent): boolean {
  const [key = '', ...modifiers] = SHORTCUTS[command].split('+').toReversed()
  if (modifiers.includes('Shift') && !event.shiftKey) return false
  // Digits by their place: on some keyboards they need Shift, and the number pad has its own.
  return /\d/.test(key)
    ? event.code === `Digit${key}` || event.code === `Numpad${key}`
    : characterOf(event) === key.toLowerCase()
}

function isPrimary(event: KeyboardEvent): boolean {
  return event.ctrlKey || event.metaKey
}

function characterOf(event: KeyboardEvent): string {
  return event.key.toLowerCase()
}
