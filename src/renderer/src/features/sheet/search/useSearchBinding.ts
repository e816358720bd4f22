import { nextTick, onScopeDispose } from 'vue'
import { HEADER_ROW_INDEX } from '@/core/sheet/searchMatches'
import type { ShownRows } from '../grid/useShownRows'
import type { SheetSelection } from '../selection/useSelection'
import type { SheetSearch } from './useSearch'

interface JumpHost {
  readonly shown: ShownRows
  readonly selection: SheetSelection
  readonly ensureCellVisible: (row: number, col: number, alignment: 'top') => void
  readonly focusBody: () => void
}

/** Lets a search move the grid to its matches. */
export function useSearchBinding(search: SheetSearch, host: JumpHost) {
  const { shown, selection, focusBody } = host

  /** Answers whether a filter hides the row, which is then shown for the moment. */
  function jumpToMatch(storeIndex: number, colIndex: number): boolean {
    if (storeIndex === HEADER_ROW_INDEX) shown.hideRevealed()
    const { gridRow, wasHidden } =
      storeIndex === HEADER_ROW_INDEX ? { gridRow: 0, wasHidden: false } : shown.reveal(storeIndex)
    selection.selectCell(gridRow, colIndex)
    void showCell(gridRow, colIndex)
    return wasHidden
  }

  /** The row may have to be drawn first. */
  async function showCell(gridRow: number, colIndex: number): Promise<void> {
    await nextTick()
    host.ensureCellVisible(gridRow, colIndex, 'top')
    focusBody()
  }

  function hideRevealedRow(): void {
    const gridRow = shown.hideRevealed()
    if (gridRow !== null && selection.currentCell.value?.row === gridRow) selection.clear()
  }

  onScopeDispose(search.bind({ jump: jumpToMatch, clearReveal: hideRevealedRow }))

  return { jumpToMatch, hideRevealedRow }
}
