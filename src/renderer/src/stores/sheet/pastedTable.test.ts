import { expect, it } from 'vitest'
import { seededRandom } from '@/testing/seededRandom'
import { openSheet } from './testing/openSheet'

const FORMER = ['条码', '价格', '件数']

/** The first of yesterday's two rows was left out. */
function openYesterday() {
  const sheet = openSheet(FORMER, ['A1', '1,999', '2'], ['A2', '5', '3'])
  sheet.store.setPrintConfig({
    ...sheet.store.printConfig,
    qtyColumnKey: 'C',
    barcodeColumnKey: 'A',
  })
  sheet.store.setRowChecked(0, false)
  return sheet
}

/** Headers first. */
function paste(
  { store }: ReturnType<typeof openYesterday>,
  [headers = [], ...rows]: readonly (readonly string[])[],
  firstColumn = 0,
): void {
  const texts = (line: readonly string[]) =>
    line.map((value, index) => ({ colIndex: firstColumn + index, value }))
  store.pasteTable(
    texts(headers),
    rows.flatMap((line, rowIndex) => texts(line).map((text) => ({ rowIndex, ...text }))),
  )
}

it.each([
  {
    name: 'counts by the column of the same header',
    table: [
      ['件数', '条码', '价格'],
      ['1,200', 'B1', '59'],
    ],
    qty: 'A',
    barcode: 'B',
    pieces: 1203,
  },
  {
    name: 'finds its columns like an import',
    table: [
      ['款号', '打印数量', 'SKU'],
      ['x', '7', 'B1'],
    ],
    qty: 'B',
    barcode: 'C',
    pieces: 7,
  },
  {
    name: 'counts by no other column where it has no quantities',
    table: [
      ['条码', '款号', '吊牌价'],
      ['B1', 'x', '599'],
    ],
    qty: null,
    barcode: 'A',
    pieces: 2,
  },
  {
    name: 'adds the columns that it needs',
    table: [
      ['条码', '价格', '产地', '件数'],
      ['B1', '59', '宁波', '4'],
    ],
    qty: 'D',
    barcode: 'A',
    pieces: 7,
  },
  {
    name: 'leaves what it does not reach',
    table: [
      ['条码', '价格'],
      ['B1', '59'],
    ],
    qty: 'C',
    barcode: 'A',
    pieces: 5,
  },
  {
    name: 'moves nothing without rows',
    table: [['SKU', '装箱数量', '打印张数']],
    qty: 'C',
    barcode: 'A',
    pieces: 3,
  },
])('a pasted table $name', ({ table, qty, barcode, pieces }) => {
  const sheet = openYesterday()
  const { store } = sheet
  const seen = () => [store.getSheet(), store.printConfig, store.totalPieces]
  const before = seen()
  paste(sheet, table)
  expect(store.printConfig).toMatchObject({ qtyColumnKey: qty, barcodeColumnKey: barcode })
  expect(store.totalPieces).toBe(pieces)
  const after = seen()
  for (let round = 0; round < 2; round++) {
    void store.undo()
    expect(seen()).toEqual(before)
    void store.redo()
    expect(seen()).toEqual(after)
  }
})

it('rows pasted from the first column on are other products, which are ticked', () => {
  const { store } = openYesterday()
  const texts = (from: number, values: readonly string[]) =>
    values.map((value, index) => ({ rowIndex: 0, colIndex: from + index, value }))
  store.pasteRegion(texts(1, ['59', '4']), 0)
  store.pasteRegion(texts(0, ['B1']), 0)
  expect(store.checkedRows).toBe(1)
  store.pasteRegion(texts(0, ['B1', '59']), 0)
  expect(store.checkedRows).toBe(2)
  void store.undo()
  expect(store.checkedRows).toBe(1)
})

it('a column that is chosen for the quantities keeps its texts', () => {
  const { store, cells } = openSheet(['条码', '件数'], ['A1', '1,200'], ['A2', '5件'])
  store.setQtyColumn('B')
  expect([store.totalPieces, cells()]).toEqual([1205, ['A1 1,200', 'A2 5件']])
})

it('columns pasted beside the first one tick no row', () => {
  const sheet = openYesterday()
  paste(sheet, [['价格'], ['59']], 1)
  expect(sheet.store.checkedRows).toBe(1)
})

it.each([
  { road: 'pasted', bring: paste },
  {
    road: 'appended',
    bring: ({ store }: ReturnType<typeof openYesterday>, [names = [], ...rows]: string[][]) =>
      store.importRows('append', names, rows),
  },
])('a sheet without any text is an empty sheet to a table that is $road', ({ bring }) => {
  const sheet = openYesterday()
  const { store, names, cells } = sheet
  const all = { startRowIndex: 0, endRowIndex: 1, startColIndex: 0, endColIndex: 2 }
  store.clearCells(
    [all],
    FORMER.map((_, colIndex) => ({ colIndex, value: '' })),
  )
  bring(sheet, [
    ['价格', '数量'],
    ['59', '4'],
  ])
  expect([names(), cells(), store.totalPieces]).toEqual([['价格', '数量'], ['59 4'], 4])
  store.undo()
  store.undo()
  expect([names(), store.totalPieces]).toEqual([FORMER, 3])
})

it('the chosen columns have their headers after any pasted tables, undone or not', () => {
  for (let seed = 1; seed <= 100; seed++) {
    const { below, pick } = seededRandom(seed)
    const sheet = openYesterday()
    const { store } = sheet
    const shuffled = () => FORMER.toSorted(() => below(2) - 0.5)
    const moves = [
      () => paste(sheet, [shuffled(), ['1', '2', '3']]),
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
