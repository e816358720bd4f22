import { expect, it } from 'vitest'
import { seededRandom } from '@/testing/seededRandom'
import { openSheet } from './testing/openSheet'

const FORMER = ['条码', '价格', '件数']

it.each([
  { name: 'follows its header', headers: ['件数', '条码', '价格'], qty: 'A', barcode: 'B' },
  { name: 'stays in its place', headers: ['货号', '条码', '件数'], qty: 'C', barcode: 'B' },
  {
    name: 'stays where only its header is corrected',
    headers: ['SKU', '数量', '打印张数'],
    qty: 'C',
    barcode: 'A',
  },
  { name: 'is not taken by a single header', headers: ['件数'], qty: 'C', barcode: 'A' },
])('a chosen column $name when a table is pasted', ({ headers, qty, barcode }) => {
  const { store } = openSheet(FORMER, ['A1', '1,999', '2'], ['A1', '5', '3'])
  store.setPrintConfig({ ...store.printConfig, qtyColumnKey: 'C', barcodeColumnKey: 'A' })
  const seen = () => [store.getSheet(), store.printConfig, store.totalPieces]
  const before = seen()
  const patches = headers.map((_, colIndex) => ({ rowIndex: 0, colIndex, value: '1,200' }))
  const names = headers.map((value, colIndex) => ({ colIndex, value }))
  store.pasteRegion(patches, 0, names)
  expect([store.printConfig.qtyColumnKey, store.printConfig.barcodeColumnKey]).toEqual([
    qty,
    barcode,
  ])
  const after = seen()
  for (let round = 0; round < 2; round++) {
    void store.undo()
    expect(seen()).toEqual(before)
    void store.redo()
    expect(seen()).toEqual(after)
  }
})

it('the chosen columns have their headers after any pasted tables, undone or not', () => {
  for (let seed = 1; seed <= 100; seed++) {
    const { below, pick } = seededRandom(seed)
    const { store } = openSheet(FORMER, ['A1', '199', '2'])
    store.setPrintConfig({ ...store.printConfig, qtyColumnKey: 'C', barcodeColumnKey: 'A' })
    const write = (headers: readonly string[]) =>
      headers.map((value, colIndex) => ({ colIndex, value }))
    const shuffled = () => FORMER.toSorted(() => below(2) - 0.5)
    const moves = [
      () => store.pasteRegion([], 0, write(shuffled())),
      () => store.importRows('overwrite', shuffled(), []),
      () => store.undo(),
      () => store.redo(),
    ]
    for (let move = 0; move < 12; move++) {
      pick(moves)?.()
      const { qtyColumnKey, barcodeColumnKey } = store.printConfig
      const headerOf = (chosen: string | null) =>
        store.columns.find(({ key }) => key === chosen)?.name
      expect([headerOf(qtyColumnKey), headerOf(barcodeColumnKey)]).toEqual(['件数', '条码'])
    }
  }
})
