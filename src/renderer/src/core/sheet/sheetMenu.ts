/*
 * Turns the selection and the state of a sheet into the ordered entries of its context menu.
 * Nothing is carried out here: an entry has an action name, a finished label and a disabled flag.
 * The conditions tighten step by step, from a missing selection over running work to a read-only
 * sheet, and each command takes the one that fits it. Entries for freezing depend on the current
 * column and the frozen state alone.
 */
import { scene } from '@/config/scene'
import { sheetOpsTexts } from '@/config/sheetOpsTexts'
import { indexToColumnKey } from '../document/columnKeys'
import type { ColumnTargets, RowTargets } from './menuTargets'

export type SheetMenuAction =
  | 'copy'
  | 'cut'
  | 'paste'
  | 'sortAscending'
  | 'sortDescending'
  | 'insertRows'
  | 'deleteRows'
  | 'insertColumns'
  | 'deleteColumns'
  | 'clearContents'
  | 'freezeColumns'
  | 'unfreezeColumns'
  | 'freezeHeader'
  | 'unfreezeHeader'

interface SheetMenuCommand {
  readonly type: 'command'
  readonly action: SheetMenuAction
  readonly label: string
  /** Empty for none. */
  readonly shortcut: string
  readonly disabled: boolean
}

export type SheetMenuEntry = SheetMenuCommand | { readonly type: 'separator' }

export interface SheetMenuInput {
  /** Null without a selection, like `columns`. */
  readonly rows: RowTargets | null
  readonly columns: ColumnTargets | null
  /**
   * Zero-based, whereas `frozenColumnCount` is a count; comparing the two needs an offset of one.
   */
  readonly currentCol: number | null
  readonly columnCount: number
  readonly frozenColumnCount: number
  readonly frozenHeader: boolean
  readonly readOnly: boolean
  /** The project or the undo history of the sheet is at work. */
  readonly busy: boolean
}

/**
 * The same object stands in the list twice, so separators cannot be told apart by identity.
 */
const SEPARATOR: SheetMenuEntry = { type: 'separator' }
const { menu } = sheetOpsTexts
const { shortcuts } = scene.shellMenu

/** The commands on cells stay enabled in a read-only sheet: the store decides column by column. */
export function buildSheetMenu(input: SheetMenuInput): SheetMenuEntry[] {
  const hasSelection = input.rows !== null && input.columns !== null
  // Copying does not use this flag, since it needs only a selection and stays possible during
  // running work.
  const isBlocked = input.busy || !hasSelection
  const isStructureBlocked = isBlocked || input.readOnly
  return [
    command('copy', menu.copy, !hasSelection, shortcuts.copy),
    command('cut', menu.cut, isBlocked, shortcuts.cut),
    // A table pasted into a sheet without columns is imported.
    command(
      'paste',
      menu.paste,
      isBlocked && (input.busy || input.columnCount > 0),
      shortcuts.paste,
    ),
    command('sortAscending', menu.sortAscending, isStructureBlocked),
    command('sortDescending', menu.sortDescending, isStructureBlocked),
    SEPARATOR,
    ...structureCommands(input, isStructureBlocked),
    command('clearContents', menu.clearContents, isBlocked, menu.clearShortcut),
    SEPARATOR,
    ...freezeCommands(input),
  ]
}

function structureCommands(
  { rows, columns, columnCount }: SheetMenuInput,
  isBlocked: boolean,
): SheetMenuCommand[] {
  // Without a selection this is 0, which by itself disables the deletion of rows. The same happens
  // when only the names row is selected.
  const deletedRows = rows?.deleteIndexes.length ?? 0
  const deletedColumns = columns?.deleteIndexes.length ?? 0
  return [
    command('insertRows', menu.insertRows(rows?.insertCount ?? 1), isBlocked),
    command('deleteRows', menu.deleteRows(deletedRows), isBlocked || deletedRows === 0),
    command('insertColumns', menu.insertColumns(columns?.insertCount ?? 1), isBlocked),
    command(
      'deleteColumns',
      menu.deleteColumns(deletedColumns),
      // A sheet keeps at least one column.
      isBlocked || deletedColumns >= columnCount,
    ),
  ]
}

function freezeCommands(input: SheetMenuInput): SheetMenuCommand[] {
  const { currentCol, frozenColumnCount, frozenHeader } = input
  // With column index 2 and 3 frozen columns, 2 + 1 equals 3: the freeze already ends here and the
  // entry is disabled. No current column disables it too.
  const isFrozenHere = currentCol === null || currentCol + 1 === frozenColumnCount
  // The fallback to 0 only fills the label of an entry that is disabled in that case.
  const freeze = menu.freezeToColumn(indexToColumnKey(currentCol ?? 0))
  return [
    command('freezeColumns', freeze, isFrozenHere),
    ...(frozenColumnCount > 0 ? [command('unfreezeColumns', menu.unfreezeColumns)] : []),
    frozenHeader
      ? command('unfreezeHeader', menu.unfreezeHeader)
      : command('freezeHeader', menu.freezeHeader),
  ]
}

/**
 * The defaults make an enabled entry without a shortcut, on which the unfreeze commands rely.
 */
function command(
  action: SheetMenuAction,
  label: string,
  disabled = false,
  shortcut = '',
): SheetMenuCommand {
  return { type: 'command', action, label, shortcut, disabled }
}
