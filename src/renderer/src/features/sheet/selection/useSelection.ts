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
  readonly isTabbed?: boolean
}

/** Below the last row, however many there are by now: rows that come must not lie under the cell. */
const NEW_ROW = Number.MAX_SAFE_INTEGER

const EMPTY: Selection = { ranges: [], anchor: null, focus: null }

/**
 * The selected cells of a grid. Positions are cut to the limits when they are stored, not when rows
 * disappear later: a range may reach past the last row that is shown.
 */
export function useSelection(limits: SelectionLimits) {
  const selection = shallowRef(EMPTY)
  const isDragging = ref(false)

  function placeAt(row: number, col: number): CellPosition | null {
    const cell = clampCell(limits, row, col)
    if (!cell) return null
    return {
      row: limits.hasNewRow && row >= limits.rowCount() ? NEW_ROW : cell.row,
      col: limits.hasNewColumn?.() && col >= limits.colCount() ? limits.colCount() : cell.col,
    }
  }

  const isBeside = ({ col }: Pick<CellPosition, 'col'>) => col >= limits.colCount()

  function selectCell(row: number, col: number): void {
    const cell = placeAt(row, col)
    if (cell) selection.value = { ranges: [rangeOf(cell, cell)], anchor: cell, focus: cell }
  }

  function addCell(row: number, col: number): void {
    const cell = placeAt(row, col)
    if (!cell) return
    const ranges = [...selection.value.ranges, rangeOf(cell, cell)]
    selection.value = { ranges, anchor: cell, focus: cell }
  }

  function extendTo(row: number, col: number): void {
    const { anchor } = selection.value
    if (!anchor) return selectCell(row, col)
    const focus = reachFrom(anchor, row, col)
    if (focus) replaceActive(anchor, focus)
  }

  /** No range lies both in the sheet and below it, or beside it. */
  function reachFrom(anchor: CellPosition, row: number, col: number): CellPosition | null {
    const [inside, cell] = [clampCell(limits, row, col), placeAt(row, col)]
    if (!inside || !cell) return null
    return {
      row: anchor.row === NEW_ROW ? cell.row : inside.row,
      col: isBeside(anchor) ? cell.col : inside.col,
    }
  }

  function replaceActive(from: CellPosition, focus: CellPosition, corner = focus): void {
    const anchor = {
      row: from.row === NEW_ROW && focus.row !== NEW_ROW ? limits.rowCount() - 1 : from.row,
      col: isBeside(from) && !isBeside(focus) ? limits.colCount() - 1 : from.col,
    }
    const ranges = [...selection.value.ranges.slice(0, -1), rangeOf(anchor, corner)]
    selection.value = { ranges, anchor, focus }
  }

  function beginDrag(row: number, col: number, additive = false): void {
    if (!clampCell(limits, row, col)) return
    if (additive) addCell(row, col)
    else selectCell(row, col)
    dragOn()
  }

  /** From what is selected already. */
  function dragOn(): void {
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
    if (currentCell.value) move(currentCell.value)
    else selectCell(0, 0)
  }

  /** A key that is held stops at the last column: whoever looks for it would write beside it. */
  function moveFocus(deltaRow: number, deltaCol: number, isHeld = false): void {
    fromFocus(({ row, col }) => {
      const isAtEdge = isHeld && col + deltaCol === limits.colCount()
      selectCell(row + deltaRow, isAtEdge ? col : col + deltaCol)
    })
  }

  function tabOn(step: number): void {
    moveFocus(0, step)
    selection.value = { ...selection.value, isTabbed: true }
  }

  /** Right after a Tab past the last column, on in that one: the next number is a quantity, too. */
  function enterOn(step: number): void {
    const cell = currentCell.value
    const isPast = selection.value.isTabbed && cell && isBeside(cell)
    moveFocus(step, isPast ? -1 : 0)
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

  function jumpFocus(deltaRow: number, deltaCol: number, isExtending = false): void {
    fromFocus((focus) => {
      const target = jumpTarget(limits, focus, deltaRow, deltaCol)
      const goTo = isExtending ? extendTo : selectCell
      if (target) goTo(target.row, target.col)
    })
  }

  function selectRow(row: number): void {
    const first = row < limits.rowCount() || limits.hasNewRow ? placeAt(row, 0) : null
    if (row >= 0 && first) selectFrom(first, { ...first, col: limits.colCount() - 1 })
  }

  /** Whole rows, from that of the anchor on. */
  function extendToRow(row: number): void {
    const { anchor } = selection.value
    const focus = anchor && reachFrom(anchor, row, 0)
    if (!anchor || !focus) return selectRow(row)
    replaceActive({ ...anchor, col: 0 }, focus, { ...focus, col: limits.colCount() - 1 })
    stayWherePressed()
  }

  function selectColumn(col: number): void {
    const lastRow = limits.rowCount() - 1
    if (limits.hasNewColumn?.() && isBeside({ col })) selectCell(0, col)
    else if (col >= 0 && !isBeside({ col })) selectFrom({ row: 0, col }, { row: lastRow, col })
  }

  function extendToColumn(col: number): void {
    const { anchor } = selection.value
    const focus = anchor && reachFrom(anchor, 0, col)
    if (!anchor || !focus) return selectColumn(col)
    replaceActive({ ...anchor, row: 0 }, focus, { ...focus, row: limits.rowCount() - 1 })
    stayWherePressed()
  }

  /** Whoever types after a drag over numbers or letters means the row or column that he pressed. */
  function stayWherePressed(): void {
    const { ranges: dragged, anchor: pressed } = selection.value
    if (isDragging.value) selection.value = { ranges: dragged, anchor: pressed, focus: pressed }
  }

  function selectAll(): void {
    const { focus } = selection.value
    const current = placeAt(focus?.row ?? 0, focus?.col ?? 0)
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

  const isInNewRow = () => selection.value.focus?.row === NEW_ROW
  const gridRowOf = (row: number) => (row === NEW_ROW ? limits.rowCount() : row)
  /** Columns may have gone since, or the right to begin one: what is typed next has its place. */
  function gridColOf(col: number): number {
    const lastCol = limits.colCount() - (limits.hasNewColumn?.() ? 0 : 1)
    return Math.max(0, Math.min(col, lastCol))
  }
  const inGrid = (cell: CellPosition | null) =>
    cell && { row: gridRowOf(cell.row), col: gridColOf(cell.col) }

  const ranges = computed(() =>
    selection.value.ranges.map((range) => ({
      startRow: gridRowOf(range.startRow),
      startCol: gridColOf(range.startCol),
      endRow: gridRowOf(range.endRow),
      endCol: gridColOf(range.endCol),
    })),
  )
  const anchor = computed(() => inGrid(selection.value.anchor))
  const currentCell = computed(() => inGrid(selection.value.focus))

  return {
    ranges,
    anchor,
    currentCell,
    isInNewRow,
    isDragging: readonly(isDragging),
    selectCell,
    addCell,
    extendTo,
    beginDrag,
    dragOn,
    updateDrag,
    endDrag,
    moveFocus,
    tabOn,
    enterOn,
    extendFocus,
    extendToRowStart,
    extendToRowEnd,
    jumpFocus,
    selectRow,
    extendToRow,
    selectColumn,
    extendToColumn,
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
