import { computed, onScopeDispose, shallowRef, toRaw } from 'vue'
import { getUniqueValues, type UniqueValue } from '@/core/sheet/filterEngine'
import {
  COLUMN_HEADER_HEIGHT,
  FROZEN_COLUMNS_WIDTH,
  getColumnScreenLeft,
  getRowScreenTop,
  ROW_HEIGHT,
} from '@/core/sheet/gridGeometry'
import type { SortDirection } from '@/stores/sheet/sheetContract'
import type { SheetStore } from '@/stores/sheet/sheetStore'
import type { GridView } from '../grid/useGridView'
import type { ShownRows } from '../grid/useShownRows'
import type { PanelAnchor } from './usePanelFit'

interface PanelHost {
  readonly sheet: SheetStore
  readonly shown: ShownRows
  readonly view: GridView
  readonly hideRevealedRow: () => void
  readonly focusBody: () => void
}

interface FilterPanelState {
  readonly colIndex: number
  readonly anchor: PanelAnchor
  readonly values: readonly UniqueValue[]
  readonly appliedSelected: ReadonlySet<string> | null
}

export const FILTER_LAYER = '[data-role="filter-layer"]'
const FILTER_BUTTON = '[data-filter-column]'

export function useFilterPanel({ sheet, shown, view, hideRevealedRow, focusBody }: PanelHost) {
  const panel = shallowRef<FilterPanelState | null>(null)

  function toggle(colIndex: number): void {
    if (panel.value?.colIndex === colIndex) return dismiss()
    const condition = shown.filters.value.find((filter) => filter.colIndex === colIndex)
    panel.value = {
      colIndex,
      anchor: anchorOf(colIndex),
      values: getUniqueValues(toRaw(sheet.rows), colIndex),
      appliedSelected: condition?.selectedValues ?? null,
    }
  }

  /** The panel opens right below the column's cell in the names row. */
  function anchorOf(colIndex: number): PanelAnchor {
    const { scrollLeft, scrollTop } = view.scrollOffsets.value
    const { columnLayout, rowLayout } = view
    return {
      left: FROZEN_COLUMNS_WIDTH + getColumnScreenLeft(columnLayout.value, colIndex, scrollLeft),
      top: COLUMN_HEADER_HEIGHT + getRowScreenTop(rowLayout.value, 0, scrollTop) + ROW_HEIGHT,
    }
  }

  /** Leaves the focus where the user has put it. */
  function close(): void {
    panel.value = null
  }

  function dismiss(): void {
    close()
    focusBody()
  }

  function apply(selected: ReadonlySet<string>): void {
    if (!panel.value) return
    const { colIndex, values } = panel.value
    hideRevealedRow()
    shown.setColumnFilter(colIndex, selected, values.length)
    dismiss()
  }

  function sort(direction: SortDirection): void {
    if (panel.value) sheet.sortRows(panel.value.colIndex, direction)
    dismiss()
  }

  function clearFilters(): void {
    if (!shown.hasFilters.value) return
    // First, so that a text being typed is written to its row before others move there.
    dismiss()
    shown.clearFilters()
  }

  function closeOnPressOutside({ target }: MouseEvent): void {
    if (!panel.value || !(target instanceof Element)) return
    if (!target.closest(`${FILTER_LAYER}, ${FILTER_BUTTON}`)) close()
  }

  // In the capture phase, since what lies below may stop the event.
  window.addEventListener('mousedown', closeOnPressOutside, true)
  onScopeDispose(() => window.removeEventListener('mousedown', closeOnPressOutside, true))

  return { panel: computed(() => panel.value), toggle, close, dismiss, apply, sort, clearFilters }
}

/** The column whose filter button was pressed. */
export function filterColumnOf({ button, target }: MouseEvent): number | null {
  if (button !== 0 || !(target instanceof Element)) return null
  const pressed = target.closest<HTMLElement>(FILTER_BUTTON)
  return pressed ? Number(pressed.dataset.filterColumn) : null
}
