import { expect, it } from 'vitest'
import { rangeOf, type CellPosition } from '@/core/sheet/cellRange'
import { readPaste } from '@/core/sheet/data/readPaste'
import { openSheet } from '@/stores/sheet/testing/openSheet'
import { useSelection } from '../selection/useSelection'
import { gridWrites } from './gridWrites'
import { useShownRows } from './useShownRows'

/** Of its five rows only b and d are shown. */
function openFiltered() {
  const { store, cells, names } = openSheet(
    ['名', '数'],
    ...['a', 'b', 'c', 'd', 'e'].map((name) => [name, '1']),
  )
  store.setPrintConfig({ ...store.printConfig, barcodeColumnKey: 'A' })
  const shown = useShownRows(store)
  shown.setColumnFilter(0, new Set(['b', 'd']), 5)
  store.onStructureChange(shown.follow)
  const selection = useSelection({ rowCount: () => 3, colCount: () => 2 })
  const writes = gridWrites(store, shown, selection)
  function paste(at: CellPosition, lines: readonly string[]): void {
    const { columns, rows, printConfig } = store
    const shownRows = shown.visibleRowIndexes.value
    const sheet = { columns, rows, printConfig, shownRows, isAllOut: () => false }
    const copied = lines.map((line) => line.split(' '))
    writes.applyPaste(readPaste(copied, rangeOf(at, at), sheet))
  }
  return { cells, names, shown, selection, writes, paste }
}

it('pastes into the rows shown, and below them into new rows at the end of the sheet', () => {
  const { cells, names, paste } = openFiltered()
  paste({ row: 0, col: 1 }, ['0', '1', '2', '3', '4'])
  expect(names()).toEqual(['名', '0'])
  expect(cells()).toEqual(['a 1', 'b 1', 'c 1', 'd 2', 'e 1', ' 3', ' 4'])
})

it('keeps in view what was pasted, whether the filter lets it pass or not', () => {
  const { cells, shown, paste } = openFiltered()
  paste({ row: 2, col: 0 }, ['f', 'f'])
  expect(shown.visibleRowIndexes.value.map((index) => cells()[index])).toEqual(['b 1', 'f 1', 'f '])
})

it.each([
  {
    name: 'another table whole',
    rows: ['d 2', 'b 2'],
    cells: ['d 2', 'b 2'],
    shownRows: [0, 1],
  },
  {
    name: 'all rows where they come back',
    rows: ['a 2', 'b 2', 'c 2', 'd 2', 'e 2'],
    cells: ['a 2', 'b 2', 'c 2', 'd 2', 'e 2'],
    shownRows: [0, 1, 2, 3, 4],
  },
  {
    name: 'all rows where those in view come back',
    rows: ['b 2', 'd 2'],
    cells: ['a 1', 'b 2', 'c 1', 'd 2', 'e 1'],
    shownRows: [0, 1, 2, 3, 4],
  },
  {
    name: 'all rows where an order further down comes back',
    row: 2,
    rows: ['d 2'],
    cells: ['a 1', 'b 1', 'c 1', 'd 2', 'e 1'],
    shownRows: [0, 1, 2, 3, 4],
  },
  {
    name: 'new rows below those',
    row: 3,
    rows: ['f 2'],
    cells: ['a 1', 'b 1', 'c 1', 'd 1', 'e 1', 'f 2'],
    shownRows: [1, 3, 5],
  },
])('shows $name', ({ row = 0, rows, shownRows, ...expected }) => {
  const { cells, shown, paste } = openFiltered()
  paste({ row, col: 0 }, ['名 数', ...rows])
  expect(cells()).toEqual(expected.cells)
  expect(shown.visibleRowIndexes.value).toEqual(shownRows)
})

it('clears column names and the cells shown, nothing past the last row in view', () => {
  const { cells, names, selection, writes } = openFiltered()
  selection.selectColumn(1)
  writes.clearSelectionContents()
  expect([names(), cells()]).toEqual([
    ['名', ''],
    ['a 1', 'b ', 'c 1', 'd ', 'e 1'],
  ])
  writes.applyClear({ startRow: 7, startCol: 0, endRow: 7, endCol: 0 })
  expect(cells().at(-1)).toBe('e 1')
})
