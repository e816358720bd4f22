/*
 * Checks cell edits through the sheet store: which of them become undo steps, which readers hear
 * of them, how clearing and pasting treat the sheet's edges, and how a large undo runs in batches.
 * openSheet takes the column names first and then the rows, and cells() gives each row as text
 * joined by spaces. The large undos run on fake timers, moved forward by the progress callback, so
 * the test decides when a batch has used up its time.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope, watchEffect } from 'vue'
import { openSheet } from './testing/openSheet'

describe('a cell edit', () => {
  it('is no step when nothing changes', () => {
    const { store } = openSheet(['a'], ['1'])
    const outside = { rowIndex: 1, colIndex: 0, value: 'x' }
    // None of these has anything to change: the same text, cells outside the sheet or at broken
    // indexes, the same name, a row already ticked, an empty list. Each must answer false and
    // leave nothing to undo.
    const results = [
      store.setCell(0, 0, '1'),
      store.setCells([outside, { ...outside, rowIndex: 0.5 }, { ...outside, colIndex: -1 }]),
      store.setColumnName(0, 'a'),
      store.setAllChecked(true, [0]),
      store.applyAutoClear([]),
    ]
    expect([...results, store.canUndo]).toEqual([false, false, false, false, false, false])
  })

  it('keeps the last of several texts for one cell', () => {
    const { store, cells } = openSheet(['a'], ['1'])
    store.setCells([
      { rowIndex: 0, colIndex: 0, value: '2' },
      { rowIndex: 0, colIndex: 0, value: '3' },
    ])
    expect(cells()).toEqual(['3'])
    // Both patches form one change, so the undo goes back to '1' without passing '2'.
    store.undo()
    expect(cells()).toEqual(['1'])
  })

  it('is heard by readers of its row and of the whole sheet, not by those of other rows', () => {
    const { store } = openSheet(['a'], ['1'], ['2'])
    const heard: string[] = []
    const scope = effectScope()
    scope.run(() => {
      const listen = (name: string, read: () => unknown) =>
        watchEffect(() => void heard.push(name, `${read()}`), { flush: 'sync' })
      listen('first', () => store.rows[0]?.cells)
      listen('second', () => store.rows[1]?.cells)
      listen('whole sheet', () => store.rows.map(({ cells }) => cells))
    })
    // The first run of each watcher only collects what it reads; from here on the list holds what
    // the edit caused.
    heard.length = 0
    store.setCell(1, 0, 'x')
    scope.stop()
    // Each reader pushes its name and its text as two entries, so four entries mean two readers,
    // and 'first' is not among them.
    expect(heard.toSorted()).toEqual(['1,x', 'second', 'whole sheet', 'x'])
  })

  it('stops at a width that columns may have', () => {
    const { store } = openSheet(['a'])
    // 700 is cut to 600. 650 is cut to the same 600, which changes nothing and so answers false.
    expect([store.setColumnWidth(0, 700), store.setColumnWidth(0, 650)]).toEqual([true, false])
    expect(store.columns[0]?.width).toBe(600)
  })
})

describe('clearing', () => {
  it.each([
    { name: 'from the last corner to the first', rows: [1, 0], cols: [1, 0], left: ['  c', '  f'] },
    { name: 'past the edge', rows: [1, 99], cols: [2, 99], left: ['a b c', 'd e '] },
    { name: 'wholly outside', rows: [2, 99], cols: [0, 2], left: ['a b c', 'd e f'] },
  ])('cuts a range $name', ({ rows, cols, left }) => {
    const { store, cells } = openSheet(['1', '2', '3'], ['a', 'b', 'c'], ['d', 'e', 'f'])
    const [startRowIndex = 0, endRowIndex = 0] = rows
    const [startColIndex = 0, endColIndex = 0] = cols
    store.clearCells([{ startRowIndex, endRowIndex, startColIndex, endColIndex }])
    expect(cells()).toEqual(left)
  })
})

describe('a paste with new rows and names', () => {
  it('is one step that takes and gives back the same rows', () => {
    const { store, cells, names } = openSheet(['a', 'b'], ['1', '2'])
    const patches = [
      { rowIndex: 0, colIndex: 1, value: 'x' },
      { rowIndex: 2, colIndex: 0, value: 'y' },
      { rowIndex: 3, colIndex: 0, value: 'past the new rows' },
    ]
    // One row plus two new ones ends at index 2, so the patch for row 3 is dropped. Row 1 gets no
    // patch and stays empty, and the new rows come ticked, which makes three.
    store.pasteRegion(patches, 2, [{ colIndex: 1, value: 'B' }])
    const pasted = store.getSheet()
    expect([names(), cells(), store.checkedRows]).toEqual([['a', 'B'], ['1 x', ' ', 'y '], 3])
    store.undo()
    expect([names(), cells(), store.checkedRows]).toEqual([['a', 'b'], ['1 2'], 1])
    store.redo()
    expect(store.getSheet()).toEqual(pasted)
  })
})

describe('a large undo', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  // One cell to a row, all changed in one step, so count is exactly the number of cells the undo
  // has to give back.
  function editCells(count: number) {
    const opened = openSheet(['a'], ...Array.from({ length: count }, () => ['old']))
    opened.store.setCells(
      Array.from({ length: count }, (_, rowIndex) => ({ rowIndex, colIndex: 0, value: 'new' })),
    )
    const progress: [number, number][] = []
    const undo = () =>
      opened.store.undo((done, total) => {
        progress.push([done, total])
        // As on a slow computer: each batch uses up its time.
        vi.advanceTimersByTime(100)
      })
    const oldCells = () => opened.cells().filter((text) => text === 'old').length
    return { ...opened, undo, progress, oldCells }
  }

  it('gives back up to 1,000 cells at once', () => {
    const { undo, progress, oldCells } = editCells(1000)
    // The answer is true and not a promise: exactly 1,000 cells still go in one piece with a
    // single report.
    expect([undo(), oldCells(), progress]).toEqual([true, 1000, [[1000, 1000]]])
  })

  it('gives back more in batches, while other steps wait and settings may change', async () => {
    const { store, undo, progress, oldCells } = editCells(2100)
    // Not awaited yet: the first batch is already written when undo returns, and the checks below
    // run while the rest is waiting.
    const end = undo()
    expect([oldCells(), progress]).toEqual([1000, [[1000, 2100]]])
    expect([store.historyBusy, store.canUndo, store.canRedo]).toEqual([true, false, false])
    const refused = [
      store.setCell(0, 0, 'x'),
      store.setColumnName(0, 'x'),
      store.setRowChecked(0, false),
      store.deleteRows([0]),
      store.insertRows(0, 1),
      store.sortRows(0, 'asc'),
      store.appendRows(store.getSheet().rows),
      store.importRows('append', ['a'], []),
      store.undo(),
      store.redo(),
    ]
    // A promise would count as true here, so each refused call must have answered falsy at once.
    expect([refused.some(Boolean), store.editBlocked]).toEqual([false, 0])
    // Replacing the sheet clears the history, which the running undo still needs, so this throws
    // instead of answering false.
    expect(() => store.setSheet(store.getSheet())).toThrow('命令执行中不能清空历史')
    expect([store.setFrozenColumnCount(1), store.setQtyColumn('A')]).toEqual([true, true])

    expect([await end, store.historyBusy, oldCells()]).toEqual([true, false, 2100])
    expect(progress.slice(1)).toEqual([
      [2000, 2100],
      [2100, 2100],
    ])
    // The redo of the same 2,100 cells answers true at once, without batches.
    expect([store.redo(), oldCells()]).toEqual([true, 0])
  })

  it('leaves no history to a printer role that took over meanwhile', async () => {
    // One cell above the limit, so the undo is still under way when the policy changes.
    const { store, undo } = editCells(1001)
    const end = undo()
    store.setEditPolicy({ readOnly: true, qtyEditable: true })
    await end
    // A finished undo normally leaves a redo, as the case above shows; after the change of policy
    // neither direction may be offered.
    expect([store.canUndo, store.canRedo]).toEqual([false, false])
  })
})
