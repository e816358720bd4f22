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
  const shown = useShownRows(store)
  shown.setColumnFilter(0, new Set(['b', 'd']), 5)
  store.onStructureChange(shown.follow)
  const selection = useSelection({ rowCount: () => 3, colCount: () => 2 })
  return { cells, names, shown, selection, writes: gridWrites(store, shown, selection) }
}

it('pastes into the rows shown, and below them into new rows at the end of the sheet', () => {
  const { cells, names, writes } = openFiltered()
  const rows = [0, 1, 2, 3, 4]
  writes.applyPaste(
    rows.map((row) => ({ row, col: 1, value: `${row}` })),
    2,
    true,
  )
  expect(names()).toEqual(['名', '0'])
  expect(cells()).toEqual(['a 1', 'b 1', 'c 1', 'd 2', 'e 1', ' 3', ' 4'])
})

it('keeps in view what was pasted, whether the filter lets it pass or not', () => {
  const { cells, shown, writes } = openFiltered()
  writes.applyPaste(
    [2, 3].map((row) => ({ row, col: 0, value: 'f' })),
    1,
    false,
  )
  expect(shown.visibleRowIndexes.value.map((index) => cells()[index])).toEqual(['b 1', 'f 1', 'f '])
})

it('keeps a pasted table in view, and the filter with its column', () => {
  const { cells, names, shown, writes } = openFiltered()
  const table = [
    ['数', '名'],
    ['7', '新'],
  ]
  const texts = table.flatMap((line, row) => line.map((value, col) => ({ row, col, value })))
  writes.applyPaste(texts, 0, true)
  expect([names(), cells()]).toEqual([
    ['数', '名'],
    ['1 a', '7 新', '1 c', '1 d', '1 e'],
  ])
  expect(shown.visibleRowIndexes.value).toEqual([1, 3])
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
