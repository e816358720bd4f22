import { describe, expect, it } from 'vitest'
import { useTemplateStore } from '@/stores/template/templateStore'
import { openSheet } from './testing/openSheet'

describe('the quantity column', () => {
  it('moves with the columns, and back', () => {
    const { store, cells } = openSheet(['a', 'b', '数量'], ['x', 'y', '4'])
    store.setQtyColumn('C')
    store.insertColumns(1, 1)
    expect([store.printConfig.qtyColumnKey, cells(), store.totalPieces]).toEqual([
      'D',
      ['x  y 4'],
      4,
    ])
    store.undo()
    expect([store.printConfig.qtyColumnKey, cells(), store.totalPieces]).toEqual([
      'C',
      ['x y 4'],
      4,
    ])
  })

  it('is chosen again when its deletion is undone', () => {
    const { store } = openSheet(['a', '数量'], ['x', '4'])
    store.setQtyColumn('B')
    store.deleteColumns([1])
    expect([store.printConfig.qtyColumnKey, store.totalPieces]).toEqual([null, 1])
    store.undo()
    expect([store.printConfig.qtyColumnKey, store.totalPieces]).toEqual(['B', 4])
  })

  it('stays the one that the user has chosen since', () => {
    const { store } = openSheet(['a', 'b'], ['1', '2'])
    store.setQtyColumn('A')
    store.insertColumns(0, 1)
    store.setQtyColumn('C')
    store.undo()
    expect(store.printConfig.qtyColumnKey).toBe('B')
  })
})

type Store = ReturnType<typeof openSheet>['store']

it.each<[string, (store: Store) => unknown, number]>([
  ['grow with a column inserted among them', (store) => store.insertColumns(0, 1), 3],
  ['leave out one inserted behind them', (store) => store.insertColumns(2, 1), 2],
  ['shrink with a deleted one', (store) => store.deleteColumns([0, 2]), 1],
])('frozen columns %s', (_, change, count) => {
  const { store } = openSheet(['a', 'b', 'c'])
  store.setFrozenColumnCount(2)
  change(store)
  expect(store.frozenColumnCount).toBe(count)
  store.undo()
  expect(store.frozenColumnCount).toBe(2)
})

it('keeps one column', () => {
  const { store, names } = openSheet(['a', 'b', 'c'], ['1', '2', '3'])
  expect([store.deleteColumns([0, 1, 2]), store.deleteColumns([2, 0])]).toEqual([false, true])
  expect([names(), store.columns[0]?.key]).toEqual([['b'], 'A'])
  store.undo()
  expect(store.getSheet().rows[0]?.cells).toEqual(['1', '2', '3'])
})

it('gives an inserted column back to what used it when its insertion is redone', () => {
  const { store } = openSheet(['a'], ['1'])
  const templates = useTemplateStore()
  templates.setTemplates([], '')
  const used = () => [store.printConfig.qtyColumnKey, ...fieldKeys(templates)]
  store.insertColumns(1, 1)
  store.setQtyColumn('B')
  templates.addElement('field', 1, 1, { columnBinding: { columnKey: 'B', columnName: '' } })
  store.undo()
  expect(used()).toEqual([null, ''])
  store.redo()
  expect(used()).toEqual(['B', 'B'])
})

it('binds a field again that came back and was moved while its column was gone', () => {
  const { store } = openSheet(['a', 'b'])
  const templates = useTemplateStore()
  templates.setTemplates([], '')
  templates.addElement('field', 1, 1, { columnBinding: { columnKey: 'B', columnName: 'b' } })
  const ids = templates.activeTemplate?.elements.map(({ id }) => id) ?? []
  templates.removeElements(ids)
  store.deleteColumns([1])
  templates.undo()
  templates.moveElements(ids, 5, 5)
  expect(fieldKeys(templates)).toEqual([''])
  store.undo()
  expect(fieldKeys(templates)).toEqual(['B'])
})

it('takes the fields of the labels along, also those in the designer history', () => {
  const { store } = openSheet(['a', 'b', 'c', 'd'])
  const templates = useTemplateStore()
  templates.setTemplates([], '')
  templates.addElement('field', 1, 1, { columnBinding: { columnKey: 'D', columnName: 'd' } })
  const field = templates.activeTemplate?.elements[0]?.id ?? ''
  templates.moveElements([field], 5, 5)
  const key = () => fieldKeys(templates)[0]

  store.deleteColumns([1])
  expect(key()).toBe('C')
  templates.undo()
  expect(key()).toBe('C')
  store.deleteColumns([2])
  expect(key()).toBe('')
  store.undo()
  store.undo()
  expect(key()).toBe('D')
  templates.redo()
  expect(key()).toBe('D')
})

it('a column that is typed leaves all others, and the letters of labels without one', () => {
  const { store, cells } = openSheet(['款号', '数量'], ['A1', '4'])
  const templates = useTemplateStore()
  templates.setTemplates([], '')
  for (const columnKey of ['A', 'D']) {
    templates.addElement('field', 1, 1, { columnBinding: { columnKey, columnName: '' } })
  }
  store.setQtyColumn('B')
  const used = () => [cells(), store.printConfig.qtyColumnKey, ...fieldKeys(templates)]
  store.writeBeside('', [{ rowIndex: 1, colIndex: 2, value: '7' }])
  expect(used()).toEqual([['A1 4 ', '  7'], 'B', 'A', 'D'])
  store.setQtyColumn('C')
  store.setPrintRange('rows', 2, 3)
  store.undo()
  expect(used()).toEqual([['A1 4'], null, 'A', 'D'])
  expect(store.printConfig).toMatchObject({ rangeMode: 'rows', rangeStart: 2, rangeEnd: 3 })
  store.redo()
  expect(used()).toEqual([['A1 4 ', '  7'], 'C', 'A', 'D'])
})

function fieldKeys({ activeTemplate }: ReturnType<typeof useTemplateStore>) {
  const sources = activeTemplate?.elements.map(({ source }) => source) ?? []
  return sources.map((source) => ('columnKey' in source ? source.columnKey : null))
}
