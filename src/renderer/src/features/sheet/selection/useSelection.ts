import { computed, readonly, ref, shallowRef } from 'vue'
import {
  hasColumn,
  hasRow,
  rangeOf,
  type CellPosition,
  type CellRange,
} from '@/core/sheet/cellRange'
import {
  clampCell,
  jumpTarget,
  lastFilledColumn,
  type SelectionLimits,
} from '@/core/sheet/selectionLimits'

export type SheetSelection = ReturnType<typeof useSelection>

interface Selection {
  /** Oldest first. Extending, copying and inserting work on the last, the active one. */
  readonly ranges: readonly CellRange[]
  /** The corner of the active range that stays. */
  readonly anchor: CellPosition | null
  /** The corner that moves: the current cell. */
  readonly focus: CellPosition | null
}

const EMPTY: Selection = { ranges: [], anchor: null, focus: null }

/**
 * The selected cells of a grid. Positions are cut to the limits when they are stored, not when rows
 * disappear later: a range may reach past the last row that is shown.
 */
export function useSelection(limits: SelectionLimits) {
  const selection = shallowRef(EMPTY)
  const isDragging = ref(false)

  function selectCell(row: number, col: number): void {
    const cell = clampCell(limits, row, col)
    if (cell) selection.value = { ranges: [rangeOf(cell, cell)], anchor: cell, focus: cell }
  }

  function addCell(row: number, col: number): void {
    const cell = clampCell(limits, row, col)
    if (!cell) return
    const ranges = [...selection.value.ranges, rangeOf(cell, cell)]
    selection.value = { ranges, anchor: cell, focus: cell }
  }

  function extendTo(row: number, col: number): void {
    const { ranges, anchor } = selection.value
    if (!anchor) return selectCell(row, col)
    const focus = clampCell(limits, row, col)
    if (!focus) return
    selection.value = { ranges: [...ranges.slice(0, -1), rangeOf(anchor, focus)], anchor, focus }
  }

  function beginDrag(row: number, col: number, additive = false): void {
    if (!clampCell(limits, row, col)) return
    if (additive) addCell(row, col)
    else selectCell(row, col)
    isDragging.value = true
  }

  function updateDrag(row: number, col: number): void {
    if (isDragging.value) extendTo(row, col)
  }

  function endDrag(): void {
    isDragging.value = false
  }

  /** Every key starts at the first cell when none is current. */
  function fromFocus(move: (focus: CellPosition) => void): void {
    const { focus } = selection.value
    if (focus) move(focus)
    else selectCell(0, 0)
  }

  function moveFocus(deltaRow: number, deltaCol: number): void {
    fromFocus(({ row, col }) => selectCell(row + deltaRow, col + deltaCol))
  }

  function extendFocus(deltaRow: number, deltaCol: number): void {
    fromFocus(({ row, col }) => extendTo(row + deltaRow, col + deltaCol))
  }

  function extendToRowStart(): void {
    fromFocus(({ row }) => extendTo(row, 0))
  }

  function extendToRowEnd(): void {
    fromFocus(({ row }) => extendTo(row, lastFilledColumn(limits, row)))
  }

  function jumpFocus(deltaRow: number, deltaCol: number): void {
    fromFocus((focus) => {
      const target = jumpTarget(limits, focus, deltaRow, deltaCol)
      if (target) selectCell(target.row, target.col)
    })
  }

  function selectRow(row: number): void {
    const lastCol = limits.colCount() - 1
    if (row >= 0 && row < limits.rowCount()) selectFrom({ row, col: 0 }, { row, col: lastCol })
  }

  function selectColumn(col: number): void {
    const lastRow = limits.rowCount() - 1
    if (col >= 0 && col < limits.colCount()) selectFrom({ row: 0, col }, { row: lastRow, col })
  }

  function selectAll(): void {
    const { focus } = selection.value
    const current = clampCell(limits, focus?.row ?? 0, focus?.col ?? 0)
    const last = { row: limits.rowCount() - 1, col: limits.colCount() - 1 }
    if (current) selectFrom({ row: 0, col: 0 }, last, current)
  }

  function selectFrom(first: CellPosition, last: CellPosition, focus = first): void {
    if (last.row < 0 || last.col < 0) return
    selection.value = { ranges: [rangeOf(first, last)], anchor: first, focus }
  }

  function clear(): void {
    selection.value = EMPTY
    isDragging.value = false
  }

  const ranges = computed(() => selection.value.ranges)
  const anchor = computed(() => selection.value.anchor)
  const currentCell = computed(() => selection.value.focus)

  return {
    ranges,
    anchor,
    currentCell,
    isDragging: readonly(isDragging),
    selectCell,
    addCell,
    extendTo,
    beginDrag,
    updateDrag,
    endDrag,
    moveFocus,
    extendFocus,
    extendToRowStart,
    extendToRowEnd,
    jumpFocus,
    selectRow,
    selectColumn,
    selectAll,
    clear,
    isCellSelected: (row: number, col: number) =>
      ranges.value.some((range) => hasRow(range, row) && hasColumn(range, col)),
    isCurrentCell: (row: number, col: number) =>
      currentCell.value?.row === row && currentCell.value.col === col,
    isRowSelected: (row: number) => ranges.value.some((range) => hasRow(range, row)),
    isColumnSelected: (col: number) => ranges.value.some((range) => hasColumn(range, col)),
  }
}
