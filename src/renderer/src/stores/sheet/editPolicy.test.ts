import { expect, it, describe } from 'vitest'
import { openSheet } from './testing/openSheet'

type Store = ReturnType<typeof openSheet>['store']

const patch = (colIndex: number) => ({ rowIndex: 0, colIndex, value: 'new' })
const range = (colIndex: number) => ({
  startRowIndex: 0,
  endRowIndex: 0,
  startColIndex: 0,
  endColIndex: colIndex,
})

describe('the printer role, which may change quantities only', () => {
  function openReadOnly() {
    const opened = openSheet(['数量', 'b'], ['3', 'x'], ['2', 'y'])
    opened.store.setQtyColumn('A')
    opened.store.setEditPolicy({ readOnly: true, qtyEditable: true })
    return opened
  }

  it.each<[string, (store: Store) => unknown]>([
    ['a cell of another column', (store) => store.setCell(0, 1, 'new')],
    ['cells of which one is another column', (store) => store.setCells([patch(0), patch(1)])],
    ['a paste with new rows', (store) => store.pasteRegion([patch(0)], 1)],
    ['a pasted name', (store) => store.pasteRegion([], 0, [{ colIndex: 0, value: 'n' }])],
    ['clearing other columns', (store) => store.clearCells([range(1)])],
    ['clearing a name', (store) => store.clearCells([], [{ colIndex: 0, value: '' }])],
    ['a name', (store) => store.setColumnName(0, 'n')],
    ['another quantity column', (store) => store.setQtyColumn('B')],
    ['appended rows', (store) => store.appendRows([{ id: 'r', checked: true, cells: [] }])],
    ['an import', (store) => store.importRows('append', ['b'], [['z']])],
    ['inserted rows', (store) => store.insertRows(0, 1)],
    ['deleted rows', (store) => store.deleteRows([0])],
    ['inserted columns', (store) => store.insertColumns(0, 1)],
    ['deleted columns', (store) => store.deleteColumns([0])],
    ['sorting', (store) => store.sortRows(0, 'asc')],
  ])('is refused %s', (_, edit) => {
    const { store } = openReadOnly()
    const before = store.getSheet()
    expect([edit(store), store.editBlocked]).toEqual([false, 1])
    expect(store.getSheet()).toEqual(before)
  })

  it.each<[string, (store: Store) => unknown]>([
    ['a quantity', (store) => store.setCell(0, 0, '9')],
    ['clearing quantities', (store) => store.clearCells([range(0)])],
    ['the cleared quantities of a finished print', (store) => store.applyAutoClear([patch(1)])],
    ['a tick', (store) => store.setRowChecked(0, false)],
    ['a width', (store) => store.setColumnWidth(0, 99)],
    ['the quantity column that is chosen already', (store) => store.setQtyColumn('A')],
  ])('may change %s', (_, edit) => {
    const { store } = openReadOnly()
    expect([edit(store), store.editBlocked]).toEqual([true, 0])
  })

  it('cannot undo what was done before it took over', () => {
    const { store } = openSheet(['a'], ['1'])
    store.setCell(0, 0, '2')
    store.setCell(0, 0, '3')
    store.undo()
    store.setEditPolicy({ readOnly: true, qtyEditable: true })
    expect([store.canUndo, store.canRedo]).toEqual([false, false])
  })
})
