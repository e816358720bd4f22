/*
 * Keeps the place of the open context menu and derives its entries from the selection and the
 * sheet. A right click first adjusts the selection through selectPointed and then sets the point,
 * so the entries already fit what was clicked. The keyboard way opens the menu at the current cell
 * instead. The menu bar shares the same entries and commands, but asks first whether an action is
 * enabled.
 */
import { computed, shallowRef } from 'vue'
import { resolveColumnTargets, resolveRowTargets } from '@/core/sheet/menuTargets'
import { buildSheetMenu, type SheetMenuAction } from '@/core/sheet/sheetMenu'
import { gridCommands, type CommandHost } from './gridCommands'
import { selectPointed, type PointedHost } from './selectPointed'

interface MenuHost extends CommandHost, PointedHost {
  readonly isBusy: () => boolean
  readonly isEditing: () => boolean
  readonly focusBody: () => void
  /** Where a menu for a cell hangs. */
  readonly cellClientAnchor: (row: number, col: number) => MenuPoint | null
}

/** In window coordinates. */
interface MenuPoint {
  readonly x: number
  readonly y: number
}

/** The context menu, and its commands for the menu bar. */
export function useGridMenu(host: MenuHost) {
  const { sheet, shown, selection, focusBody } = host
  const commands = gridCommands(host)
  // Null means that no menu is open.
  const point = shallowRef<MenuPoint | null>(null)

  const entries = computed(() =>
    buildSheetMenu({
      rows: resolveRowTargets(selection.ranges.value, shown.visibleRowIndexes.value),
      columns: resolveColumnTargets(selection.ranges.value),
      currentCol: selection.currentCell.value?.col ?? null,
      columnCount: sheet.columns.length,
      frozenColumnCount: sheet.frozenColumnCount,
      frozenHeader: sheet.frozenHeader,
      readOnly: sheet.editPolicy.readOnly,
      busy: host.isBusy(),
    }),
  )

  function handleContextMenu(event: MouseEvent): void {
    // Where nothing can be selected the point stays as it was.
    if (selectPointed(event, host)) point.value = { x: event.clientX, y: event.clientY }
  }

  function openContextMenuAtCurrentCell(): void {
    const cell = selection.currentCell.value
    // Without an anchor for the cell the point becomes null, so no menu opens.
    if (cell) point.value = host.cellClientAnchor(cell.row, cell.col)
  }

  /** Leaves the focus where it is. */
  function close(): void {
    point.value = null
  }

  function dismiss(): void {
    close()
    focusBody()
  }

  // Does not check whether the action is enabled; callers that cannot know go through
  // runSheetMenuAction.
  function run(action: SheetMenuAction): void {
    close()
    commands[action]()
    focusBody()
  }

  function menuActionDisabled(action: SheetMenuAction): boolean {
    if (host.isEditing()) return true
    // An action that is missing from the entries counts as disabled, just like one that is greyed
    // out.
    return !entries.value.some(
      (entry) => entry.type === 'command' && entry.action === action && !entry.disabled,
    )
  }

  function runSheetMenuAction(action: SheetMenuAction): void {
    if (!menuActionDisabled(action)) run(action)
  }

  return {
    point: computed(() => point.value),
    entries,
    handleContextMenu,
    openContextMenuAtCurrentCell,
    close,
    dismiss,
    run,
    menuActionDisabled,
    runSheetMenuAction,
  }
}
