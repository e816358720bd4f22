import { expect, it } from 'vitest'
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
  return { cells, names, shown, selection, writes: gridWrites(store, shown, selection) }
}

it('pastes into the rows shown, and below them into new rows at the end of the sheet', () => {
  const { cells, names, writes } = openFiltered()
  const lines = ['0', '1', '2', '3', '4'].map((text) => [text])
  writes.applyPaste({ kind: 'columns', start: { row: 0, col: 1 }, lines })
  expect(names()).toEqual(['名', '0'])
  expect(cells()).toEqual(['a 1', 'b 1', 'c 1', 'd 2', 'e 1', ' 3', ' 4'])
})

it('keeps in view what was pasted, whether the filter lets it pass or not', () => {
  const { cells, shown, writes } = openFiltered()
  writes.applyPaste({ kind: 'cells', start: { row: 2, col: 0 }, lines: [['f'], ['f']] })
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
    kind: 'append' as const,
    rows: ['f 2'],
    cells: ['a 1', 'b 1', 'c 1', 'd 1', 'e 1', 'f 2'],
    shownRows: [1, 3, 5],
  },
])('shows $name', ({ kind = 'overwrite' as const, row = 0, rows, shownRows, ...expected }) => {
  const { cells, shown, writes } = openFiltered()
  const lines = ['名 数', ...rows].map((line) => line.split(' '))
  writes.applyPaste({ kind, start: { row, col: 0 }, lines })
  expect(cells()).toEqual(expected.cells)
  expect(shown.visibleRowIndexes.value).toEqual(shownRows)
})

it.each([
  {
    name: 'with other prices',
    before: ['款 码 数 价', 'T1 S 0 99', 'T1 M 2 99'],
    rows: ['T1 S 1 59', 'T1 M 2 59'],
    isSame: true,
  },
  {
    name: 'of other articles in the same sizes',
    before: ['款 码 数 价', 'T1 S 1 99', 'T1 M 1 99'],
    rows: ['T2 S 1 99', 'T2 M 1 99'],
    isSame: false,
  },
  {
    name: 'of other articles under the same numbers',
    before: ['序 款 色 数', '1 T1 红 1', '2 T1 蓝 1'],
    rows: ['1 T2 黑 3', '2 T3 白 4'],
    isSame: false,
  },
])('knows the rows of a table without codes $name: $isSame', ({ before, rows, isSame }) => {
  const [names = [], ...lines] = before.map((line) => line.split(' '))
  const { store, cells } = openSheet(names, ...lines)
  const ids = () => store.rows.map(({ id }) => id).join()
  const idsBefore = ids()
  const selection = useSelection({ rowCount: () => 3, colCount: () => 4 })
  const pasted = [names, ...rows.map((line) => line.split(' '))]
  const writes = gridWrites(store, useShownRows(store), selection)
  writes.applyPaste({ kind: 'overwrite', start: { row: 0, col: 0 }, lines: pasted })
  expect(cells()).toEqual(rows)
  expect(ids() === idsBefore).toBe(isSame)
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
