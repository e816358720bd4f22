import { describe, expect, it } from 'vitest'
import { useSelection, type SheetSelection } from './useSelection'

/** A grid of `x` for content and `.` for none; its rows can be taken away. */
function selectionOn(...rows: string[]) {
  const selection = useSelection({
    rowCount: () => rows.length,
    colCount: () => rows[0]?.length ?? 0,
    hasContent: (row, col) => rows[row]?.[col] === 'x',
  })
  return { rows, selection }
}

function stateOf({ ranges, anchor, currentCell }: SheetSelection) {
  const cell = (position: { row: number; col: number } | null) =>
    position && [position.row, position.col]
  return {
    ranges: ranges.value.map((range) => [
      range.startRow,
      range.startCol,
      range.endRow,
      range.endCol,
    ]),
    anchor: cell(anchor.value),
    focus: cell(currentCell.value),
  }
}

const fiveByFive = Array<string>(5).fill('.....')

describe('useSelection', () => {
  it.each<{
    name: string
    act: (selection: SheetSelection) => void
    ranges: number[][]
    anchor: number[]
    focus: number[]
  }>([
    {
      name: 'extends the last range from its anchor, backwards too',
      act: (selection) => {
        selection.selectCell(0, 0)
        selection.addCell(3, 3)
        selection.extendTo(1, 4)
        selection.extendFocus(1, -4)
      },
      ranges: [
        [0, 0, 0, 0],
        [2, 0, 3, 3],
      ],
      anchor: [3, 3],
      focus: [2, 0],
    },
    {
      name: 'drags until the button is released',
      act: (selection) => {
        selection.updateDrag(4, 4)
        selection.beginDrag(1, 1)
        selection.updateDrag(99, 2)
        selection.endDrag()
        selection.updateDrag(0, 0)
      },
      ranges: [[1, 1, 4, 2]],
      anchor: [1, 1],
      focus: [4, 2],
    },
    {
      name: 'collapses to one cell on a move, which stays inside the grid',
      act: (selection) => {
        selection.beginDrag(3, 3)
        selection.beginDrag(4, 4, true)
        selection.moveFocus(1, 0)
      },
      ranges: [[4, 4, 4, 4]],
      anchor: [4, 4],
      focus: [4, 4],
    },
    {
      name: 'keeps the current cell when all is selected',
      act: (selection) => {
        selection.selectCell(2, 3)
        selection.selectAll()
      },
      ranges: [[0, 0, 4, 4]],
      anchor: [0, 0],
      focus: [2, 3],
    },
    {
      name: 'takes whole columns and rows, and none outside',
      act: (selection) => {
        selection.selectRow(1)
        selection.selectColumn(2)
        selection.selectRow(5)
        selection.selectColumn(-1)
      },
      ranges: [[0, 2, 4, 2]],
      anchor: [0, 2],
      focus: [0, 2],
    },
    {
      name: 'starts at the first cell',
      act: (selection) => selection.jumpFocus(1, 0),
      ranges: [[0, 0, 0, 0]],
      anchor: [0, 0],
      focus: [0, 0],
    },
    {
      name: 'makes whole positions of any number',
      act: (selection) => {
        selection.selectCell(NaN, 2.7)
        selection.extendTo(-0.5, 9)
      },
      ranges: [[0, 2, 0, 4]],
      anchor: [0, 2],
      focus: [0, 4],
    },
  ])('$name', ({ act, ranges, anchor, focus }) => {
    const { selection } = selectionOn(...fiveByFive)
    act(selection)
    expect(stateOf(selection)).toEqual({ ranges, anchor, focus })
  })

  it('jumps along filled blocks and over gaps', () => {
    const { selection } = selectionOn('xxxx..xxx.')
    const jumpFrom = (col: number, delta: number) => {
      selection.selectCell(0, col)
      selection.jumpFocus(0, delta)
      return selection.currentCell.value?.col
    }
    expect([0, 3, 4, 6, 8].map((col) => jumpFrom(col, 1))).toEqual([3, 6, 6, 8, 9])
    expect([9, 8, 6, 3].map((col) => jumpFrom(col, -1))).toEqual([8, 6, 3, 0])
  })

  it('takes the selection along on a jump that extends it', () => {
    const { selection } = selectionOn('x.', 'x.', 'x.', '..')
    selection.selectCell(0, 0)
    selection.jumpFocus(1, 0, true)
    selection.jumpFocus(0, 1, true)
    expect(stateOf(selection)).toEqual({ ranges: [[0, 0, 2, 1]], anchor: [0, 0], focus: [2, 1] })
  })

  it('leaves the selection whole when a jump has nowhere to go', () => {
    const { selection } = selectionOn('xx', 'xx')
    selection.selectCell(0, 0)
    selection.extendTo(1, 1)
    selection.jumpFocus(0, 1)
    expect(stateOf(selection).ranges).toEqual([[0, 0, 1, 1]])
  })

  it('extends to the last content of the row, or to its start', () => {
    const { selection } = selectionOn('.xx..', '.....')
    selection.selectCell(0, 0)
    selection.extendToRowEnd()
    expect(stateOf(selection).focus).toEqual([0, 2])
    selection.selectCell(1, 3)
    selection.extendToRowEnd()
    expect(stateOf(selection).ranges).toEqual([[1, 0, 1, 3]])
  })

  it('cuts positions to the rows that are left, from the next operation on', () => {
    const { rows, selection } = selectionOn(...fiveByFive)
    selection.selectCell(4, 1)
    rows.length = 2
    expect([selection.isCellSelected(4, 1), selection.isRowSelected(4)]).toEqual([true, true])
    selection.moveFocus(0, 1)
    expect(stateOf(selection).focus).toEqual([1, 2])
  })

  it('selects nothing in a grid without cells', () => {
    const { selection } = selectionOn()
    selection.moveFocus(1, 0)
    selection.beginDrag(0, 0)
    selection.selectAll()
    selection.selectRow(0)
    expect(stateOf(selection)).toEqual({ ranges: [], anchor: null, focus: null })
    expect(selection.isDragging.value).toBe(false)
  })
})
