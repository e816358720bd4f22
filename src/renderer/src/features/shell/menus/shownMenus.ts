import { tidySeparators } from '@/core/menuItems'
import type { MenuAction } from '@/stores/commands/commandIds'
import { menuDefinition, type BarItem, type Menu } from './menuDefinition'

/** Print operators work with what the office sent them: a new entry is hidden from them. */
const SHOWN_TO_PRINTERS: ReadonlySet<MenuAction> = new Set([
  'saveProject',
  'exit',
  'undo',
  'redo',
  'cut',
  'copy',
  'paste',
  'insertRows',
  'deleteRows',
  'insertColumns',
  'deleteColumns',
  'find',
  'modeControl',
  'guideLines',
  'clearFilters',
  'printPreview',
  'startPrint',
  'printLogs',
  'printStats',
  'systemPrint',
  'printerSettings',
  'guide',
  'printTestPage',
  'exportDiagnostics',
  'about',
])

const EXPORTS: ReadonlySet<MenuAction> = new Set(['exportSheet', 'exportPdf', 'exportImage'])

interface MenuRights {
  readonly isPrinterMode: boolean
  readonly canExport: boolean
}

/** The menus as this account sees them; one that has lost all its entries goes too. */
export function shownMenus({ isPrinterMode, canExport }: MenuRights): readonly Menu[] {
  if (!isPrinterMode) return menuDefinition
  const isShown = (item: BarItem) =>
    item.kind === 'command'
      ? printerMenuActionVisible(item.action, canExport)
      : item.kind === 'separator'
  return menuDefinition
    .map((menu) => ({ ...menu, items: tidySeparators(menu.items.filter(isShown)) }))
    .filter(({ items }) => items.length > 0)
}

function printerMenuActionVisible(action: MenuAction, canExport: boolean): boolean {
  return SHOWN_TO_PRINTERS.has(action) || (canExport && EXPORTS.has(action))
}
