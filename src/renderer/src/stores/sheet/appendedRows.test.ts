/*
 * Checks that rows added with appendRows, which make no undo step, survive the undo and redo of
 * steps made before them. Each case makes a step, appends, goes back and forth and compares the
 * rows as text, their cells joined by a space.
 */
import { describe, expect, it } from 'vitest'
import { openSheet } from './testing/openSheet'

describe('rows that were appended past the history', () => {
  const append = (store: ReturnType<typeof openSheet>['store'], ...cells: string[]) =>
    store.appendRows([{ id: cells.join(), checked: true, cells }])

  it('stay when an earlier sort is undone and redone', () => {
    const { store, cells } = openSheet(['a'], ['2'], ['1'])
    store.sortRows(0, 'asc')
    append(store, '0')
    store.undo()
    expect(cells()).toEqual(['2', '1', '0'])
    store.redo()
    expect(cells()).toEqual(['1', '2', '0'])
  })

  it('stay behind the rows of an earlier paste', () => {
    const { store, cells } = openSheet(['a'], ['1'])
    store.pasteRegion([{ rowIndex: 1, colIndex: 0, value: 'pasted' }], 1)
    append(store, 'appended')
    // Only the pasted row goes, and the appended one moves up; the redo puts the pasted row back
    // in front of it.
    store.undo()
    expect(cells()).toEqual(['1', 'appended'])
    store.redo()
    expect(cells()).toEqual(['1', 'pasted', 'appended'])
  })

  it('go by column name between the sheets of an import, and lose no cell', () => {
    const { store, cells, names } = openSheet(['货号', '颜色'], ['A1', '红'])
    store.importRows('overwrite', ['尺码', '货号'], [['M', 'A2']])
    append(store, 'L', 'A3')
    // A3 follows its column 货号 to the first place, while L belongs to 尺码, which is not there now.
    store.undo()
    expect([names(), cells()]).toEqual([
      ['货号', '颜色'],
      ['A1 红', 'A3 '],
    ])
    append(store, 'A4', '蓝')
    // L shows again beside A3. A4 moves to the second column, and its 蓝 stays hidden until the
    // next undo brings 颜色 back.
    store.redo()
    expect([names(), cells()]).toEqual([
      ['尺码', '货号'],
      ['M A2', 'L A3', ' A4'],
    ])
    store.undo()
    expect(cells()).toEqual(['A1 红', 'A3 ', 'A4 蓝'])
  })

  it('keep their cells in an inserted column that is undone and redone', () => {
    const { store, cells } = openSheet(['a'], ['1'])
    store.insertColumns(0, 1)
    append(store, 'new', '2')
    store.undo()
    expect(cells()).toEqual(['1', '2'])
    store.redo()
    expect(cells()).toEqual([' 1', 'new 2'])
  })
})
