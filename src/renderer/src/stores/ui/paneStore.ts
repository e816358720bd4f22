import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import type { SheetMenuAction } from '@/core/sheet/sheetMenu'

/** What other features may ask of the sheet's grid. */
export interface GridHandle {
  scrollToDataRow(rowIndex: number): void
  /** For rows that are replaced: answers how to bring the user back to the current cell. */
  notePlace(): () => void
  hasSelection(): boolean
  hasFilters(): boolean
  /** Whether a filter hides a row of this kind. */
  hidesRow(isMeant: (rowIndex: number) => boolean): boolean
  executeClipboard(command: 'copy' | 'cut' | 'paste'): void
  selectAll(): void
  clearSelectionContents(): void
  cancelOperation(): void
  menuActionDisabled(action: SheetMenuAction): boolean
  runSheetMenuAction(action: SheetMenuAction): void
}

/** What the keys and the edit menu ask of the design pane. */
interface DesignerHandle {
  handleShortcut(event: KeyboardEvent): void
  handleKeyUp(event: KeyboardEvent): void
  undo(): void
  redo(): void
  cut(): void
  copy(): void
  paste(): void
  hasClipboardContent(): boolean
}

/** The two places where the user edits; each is null while it is not shown. */
export const usePaneStore = defineStore('panes', () => ({
  grid: shallowRef<GridHandle | null>(null),
  designer: shallowRef<DesignerHandle | null>(null),
}))
