import { describe, expect, it } from 'vitest'
import { openSheet } from './testing/openSheet'

function totalsOf(store: ReturnType<typeof openSheet>['store']) {
  return [store.totalPieces, store.skippedRows, store.abnormalRows]
}

describe('the pieces to print', () => {
  it('come from every kind of quantity that people write', () => {
    const texts = ['3', ' 12 ', '2.9', '0.5', '', '-2', '1,000', '３', '007', '+4']
    const { store } = openSheet(['数量'], ...texts.map((text) => [text]))
    store.setPrintRange('all')
    store.setPrintConfig({ ...store.printConfig, qtyColumnKey: 'A' })
    expect(totalsOf(store)).toEqual([1028, 2, 2])
  })

  it('are right again once a mistyped long number is corrected', () => {
    const { store } = openSheet(['数量'], ['25'], ['1'])
    store.setQtyColumn('A')
    store.setCell(1, 0, '69012345678920000001')
    store.setCell(1, 0, '')
    expect(store.totalPieces).toBe(25)
  })

  it('follow each edit, tick, column and range as a recount would', () => {
    const { store } = openSheet(['a', '数量'], ['x', '3'], ['y', '?'], ['z', '5'], ['', ''])
    store.setQtyColumn('B')
    expect(totalsOf(store)).toEqual([8, 1, 1])
    store.setCell(1, 1, '5')
    expect(totalsOf(store)).toEqual([13, 1, 0])
    store.setRowChecked(2, false)
    store.setCell(2, 1, '100')
    expect(totalsOf(store)).toEqual([8, 1, 0])
    store.pasteRegion([{ rowIndex: 4, colIndex: 1, value: '2' }], 2)
    expect(totalsOf(store)).toEqual([10, 2, 0])
    store.undo()
    store.setPrintRange('rows', 3, 4)
    expect(totalsOf(store)).toEqual([105, 0, 0])
    store.setAllChecked(false, [0, 1, 2, 3])
    expect([store.checkedRows, ...totalsOf(store)]).toEqual([0, 105, 0, 0])
    store.setQtyColumn(null)
    expect(totalsOf(store)).toEqual([2, 0, 0])
  })

  it('lead to the first faulty row', () => {
    const { store } = openSheet(['数量'], ['9'], ['2'], ['x'], [''], ['x'])
    store.setQtyColumn('A')
    store.setPrintRange('rows', 3, 5)
    expect([store.firstRowOf('skipped'), store.firstRowOf('abnormal')]).toEqual([3, 2])
  })

  it('are none when the quantity column is gone', () => {
    const { store } = openSheet(['数量'], ['3'])
    store.setQtyColumn('Z')
    expect([store.totalPieces, store.qtyColumnIndex, store.lostQtyColumnKey]).toEqual([0, -1, 'Z'])
  })

  it('are never multiplied', () => {
    const { store } = openSheet(['数量'], ['3'])
    store.setPrintConfig({ ...store.printConfig, qtyColumnKey: 'A', multiplier: 5 })
    expect([store.totalPieces, store.printConfig.multiplier]).toEqual([3, 1])
  })
})
