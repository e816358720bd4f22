import { expect, it } from 'vitest'
import { openSheet } from './testing/openSheet'

const FORMER = ['条码', '价格', '件数']

it.each([
  { name: 'follows its header', headers: ['件数', '条码', '价格'], qty: 'A', barcode: 'B' },
  { name: 'stays in its place', headers: ['货号', '条码', '件数'], qty: 'C', barcode: 'B' },
  {
    name: 'is found by the new headers',
    headers: ['打印数量', 'SKU', '价格'],
    qty: 'A',
    barcode: 'B',
  },
  { name: 'keeps its letter', headers: ['品名', '零售价', '件'], qty: 'C', barcode: 'A' },
  { name: 'is not taken by a single header', headers: ['件数'], qty: 'C', barcode: 'A' },
])('a chosen column $name when a table is pasted', ({ headers, qty, barcode }) => {
  for (const isEmptiedFirst of [false, true]) {
    const { store } = openSheet(FORMER, ['A1', '1,999', '2'], ['A1', '5', '3'])
    store.setPrintConfig({ ...store.printConfig, qtyColumnKey: 'C', barcodeColumnKey: 'A' })
    const seen = () => [store.getSheet(), store.printConfig, store.totalPieces]
    const pointers = () => [store.printConfig.qtyColumnKey, store.printConfig.barcodeColumnKey]
    if (isEmptiedFirst) {
      const names = FORMER.map((_, colIndex) => ({ colIndex, value: '' }))
      const all = { startRowIndex: 0, endRowIndex: 1, startColIndex: 0, endColIndex: 2 }
      store.clearCells([all], names)
      expect(pointers()).toEqual(['C', 'A'])
    }
    const before = seen()
    const patches = headers.map((_, colIndex) => ({ rowIndex: 0, colIndex, value: '1,200' }))
    const names = headers.map((value, colIndex) => ({ colIndex, value }))
    store.pasteRegion(patches, 0, names)
    expect(pointers()).toEqual([qty, barcode])
    const after = seen()
    for (let round = 0; round < 2; round++) {
      void store.undo()
      expect(seen()).toEqual(before)
      void store.redo()
      expect(seen()).toEqual(after)
    }
  }
})
