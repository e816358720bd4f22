import { describe, expect, it } from 'vitest'
import { openSheet } from './testing/openSheet'

const NUMBERS = Array.from({ length: 9 }, (_, i) => [`${i}`])

function openNumbers(rangeStart: number, rangeEnd: number) {
  const opened = openSheet(['a'], ...NUMBERS)
  opened.store.setPrintRange('rows', rangeStart, rangeEnd)
  const range = () => [opened.store.printConfig.rangeStart, opened.store.printConfig.rangeEnd]
  return { ...opened, range }
}

describe('the printed rows', () => {
  it('are followed when rows come before them, and back', () => {
    const { store, range } = openNumbers(5, 9)
    store.insertRows(3, 2)
    expect(range()).toEqual([7, 11])
    store.undo()
    expect(range()).toEqual([5, 9])
  })

  it('are followed when rows go, and back to the very same range', () => {
    const { store, range } = openNumbers(2, 6)
    store.deleteRows([4, 3])
    expect(range()).toEqual([2, 4])
    store.undo()
    expect(range()).toEqual([2, 6])
  })

  it('stay those that the user has chosen since', () => {
    const { store, range } = openNumbers(5, 9)
    store.insertRows(3, 2)
    store.setPrintRange('rows', 6, 8)
    store.undo()
    expect(range()).toEqual([5, 6])
    store.redo()
    expect(range()).toEqual([6, 8])
  })
})

describe('rows', () => {
  it('are inserted blank and unticked, with ids that a redo brings back', () => {
    const { store } = openSheet(['a', 'b'], ['1', '2'])
    const ids = store.insertRows(99, 2)
    const inserted = store.getSheet()
    expect(inserted.rows.slice(1)).toEqual(
      (ids || []).map((id) => ({ id, checked: false, cells: ['', ''] })),
    )
    store.undo()
    store.redo()
    expect(store.getSheet()).toEqual(inserted)
  })

  it('may all be deleted, and come back with ids and ticks', () => {
    const { store } = openSheet(['a'], ['1'], ['2'], ['3'])
    store.setRowChecked(1, false)
    const before = store.getSheet()
    expect([store.deleteRows([]), store.deleteRows([2, 0, 1, 1, 7])]).toEqual([false, true])
    expect([store.totalRows, store.checkedRows, store.totalPieces]).toEqual([0, 0, 0])
    store.undo()
    expect(store.getSheet()).toEqual(before)
    expect([store.checkedRows, store.totalPieces]).toEqual([2, 2])
  })

  it('keep what was written since they were sorted', () => {
    const { store, cells } = openSheet(['a', 'b'], ['3', 'x'], ['1', 'y'], ['2', 'z'])
    expect([store.sortRows(0, 'asc'), store.sortRows(0, 'asc')]).toEqual([true, false])
    expect(cells()).toEqual(['1 y', '2 z', '3 x'])
    store.undo()
    expect(cells()).toEqual(['3 x', '1 y', '2 z'])
  })

  it('are sorted by how many labels they ask for, whatever the unit', () => {
    const { store, cells } = openSheet(['数量'], ['1,200'], ['24双'], ['3'])
    store.setQtyColumn('A')
    store.sortRows(0, 'asc')
    expect(cells()).toEqual(['3', '24双', '1,200'])
  })

  it('mark their repeated barcodes anew where they stand', () => {
    const { store } = openSheet(['a', '条码'], ['2', 'x'], ['1', 'y'], ['3', 'x'])
    store.setPrintConfig({ ...store.printConfig, barcodeColumnKey: 'B' })
    store.sortRows(0, 'asc')
    expect([...store.duplicateRowIndexes]).toEqual([1, 2])
  })
})

it('tells listeners where the rows went, after the sheet is finished', () => {
  const { store } = openNumbers(2, 9)
  const heard: unknown[] = []
  const stop = store.onStructureChange(({ axis, mapIndex }) => {
    heard.push([axis, store.totalRows, [0, 1, 2, 3, 4].map(mapIndex)])
  })
  store.deleteRows([1, 3])
  store.undo()
  store.sortRows(0, 'desc')
  store.setCell(0, 0, 'x')
  stop()
  store.undo()
  store.undo()
  expect(heard).toEqual([
    ['rows', 7, [0, null, 1, null, 2]],
    ['rows', 9, [0, 2, 4, 5, 6]],
    ['rows', 9, [8, 7, 6, 5, 4]],
  ])
})
