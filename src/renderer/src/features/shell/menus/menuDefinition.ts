/*
 * Lays down the menus of the bar, their order and their entries as plain data. The types tie the
 * entries to the known actions, and the menu for the recent files stands as an item of its own
 * kind because its contents are known only at run time. Other code filters this list by the rights
 * of the account and walks it by index.
 */
import { command, separator, type MenuItem } from '@/core/menuItems'
import type { MenuAction } from '@/stores/commands/commandIds'

/** The recent files have their names for labels. */
export type LabelledAction = Exclude<MenuAction, 'openRecent'>

/**
 * The `recent` item carries no action, so code must check `kind` before it reads `action`.
 */
export type BarItem = MenuItem<LabelledAction> | { readonly kind: 'recent' }

export interface Menu {
  /**
   * A key for the menu's title, not the title itself.
   */
  readonly labelKey: 'file' | 'edit' | 'view' | 'template' | 'print' | 'tools' | 'help'
  readonly items: readonly BarItem[]
}

/**
 * Kept apart so that one list yields both the entries of the edit menu and the type below; `as
 * const` keeps the names as literals.
 */
const SHEET_STRUCTURE_MENU_ACTIONS = [
  'insertRows',
  'deleteRows',
  'insertColumns',
  'deleteColumns',
] as const

export type SheetStructureAction = (typeof SHEET_STRUCTURE_MENU_ACTIONS)[number]

/**
 * For accounts outside printer mode this array is shown as it stands, without tidying, so
 * separators must not be doubled or left at an end. A new command also needs a label, since the
 * label table is typed over all labelled actions.
 */
export const menuDefinition: readonly Menu[] = [
  {
    labelKey: 'file',
    items: [
      command('newProject'),
      command('openProject'),
      command('saveProject'),
      command('saveProjectAs'),
      separator(),
      command('exportPdf'),
      command('exportImage'),
      separator(),
      { kind: 'recent' },
      separator(),
      command('exit'),
    ],
  },
  {
    labelKey: 'edit',
    items: [
      command('undo'),
      command('redo'),
      separator(),
      command('cut'),
      command('copy'),
      command('paste'),
      separator(),
      ...SHEET_STRUCTURE_MENU_ACTIONS.map((action) => command(action)),
      separator(),
      command('find'),
    ],
  },
  {
    labelKey: 'view',
    items: [
      command('modeControl', { checkable: true }),
      command('modeDesign', { checkable: true }),
      separator(),
      command('guideLines', { checkable: true }),
      separator(),
      command('clearFilters'),
    ],
  },
  {
    labelKey: 'template',
    items: [
      command('designCurrentTemplate'),
      command('newTemplate'),
      command('renameTemplate'),
      command('resizeTemplate'),
      command('deleteTemplate'),
      separator(),
      command('exportTemplate'),
      command('importTemplate'),
      command('templateLibrary'),
      separator(),
      command('templateLock'),
      separator(),
      command('checkBindings'),
    ],
  },
  {
    labelKey: 'print',
    items: [
      command('printPreview'),
      command('startPrint'),
      separator(),
      command('printLogs'),
      command('printStats'),
      separator(),
      command('systemPrint'),
    ],
  },
  {
    labelKey: 'tools',
    items: [
      command('importExcel'),
      command('lastImportReport'),
      separator(),
      command('exportSheet'),
      separator(),
      command('paperSettings'),
      command('printerSettings'),
    ],
  },
  {
    labelKey: 'help',
    items: [
      command('guide'),
      command('printTestPage'),
      command('exportDiagnostics'),
      separator(),
      command('about'),
    ],
  },
]
