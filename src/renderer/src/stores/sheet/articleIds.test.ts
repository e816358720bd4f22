/*
 * Checks which rows keep their ids when a table is imported, pasted or edited over an old one,
 * with B as the barcode column and C as the quantity column. Each case makes one change to the
 * same three rows, compares the ids, then undoes and redoes it twice, expecting equal sheets each
 * time.
 */
import { expect, it } from 'vitest'
import { openSheet } from './testing/openSheet'

const HEADERS = ['品名', '条码', '数量']
const ORDER = [
  ['羽绒服', '1001', '4'],
  ['衬衫', '1002', '40'],
  ['长裤', '1003', '7'],
]
/**
 * The new article in front moves each old one down a row, so ids kept by position would end up on
 * other articles.
 */
const CORRECTED = [['帽子', '1009', '5'], ...ORDER]

type Sheet = ReturnType<typeof openSheet>['store']

function paste(store: Sheet, table: readonly (readonly string[])[], withHeaders = false): boolean {
  const patches = table.flatMap((cells, rowIndex) =>
    cells.map((value, colIndex) => ({ rowIndex, colIndex, value })),
  )
  const headers = withHeaders ? HEADERS.map((value, colIndex) => ({ colIndex, value })) : []
  // Rows are added only where the table is longer than the sheet: four against three adds one, and
  // two against three adds none.
  return store.pasteRegion(patches, Math.max(0, table.length - store.totalRows), headers)
}

it.each<{ name: string; change: (store: Sheet) => unknown; ids: string }>([
  {
    name: 'go along when a corrected table is imported over the old one',
    change: (store) => store.importRows('overwrite', HEADERS, CORRECTED),
    ids: 'new row0 row1 row2',
  },
  {
    name: 'go along with a pasted table',
    change: (store) => paste(store, CORRECTED),
    ids: 'new row0 row1 row2',
  },
  {
    name: 'go along with a pasted table that has a row less',
    // The third row is not pasted over and still reads 长裤, but that article's id has gone to the
    // second row, so this one gets a new id.
    change: (store) => paste(store, ORDER.slice(1), true),
    ids: 'row1 row2 new',
  },
  {
    name: 'do not pass to an article that a pasted table has in the place of another',
    // The first row has a new barcode and so a new id; the third changes only its name, keeps 1003
    // and its id.
    change: (store) => paste(store, [['帽子', '1009', '5'], ORDER[1]!, ['西裤', '1003', '7']]),
    ids: 'new row1 row2',
  },
  {
    name: 'stay with a few pasted rows',
    change: (store) => paste(store, ORDER.slice(1)),
    ids: 'row0 row1 row2',
  },
  {
    name: 'stay when another article is typed into a row',
    change: (store) => store.setCell(0, 1, '1002'),
    ids: 'row0 row1 row2',
  },
  {
    name: 'are new where the same table is appended',
    change: (store) => store.importRows('append', HEADERS, ORDER.slice(0, 1)),
    ids: 'row0 row1 row2 new',
  },
])('the ids of rows $name', ({ change, ids }) => {
  const { store } = openSheet(HEADERS, ...ORDER)
  store.setPrintConfig({ ...store.printConfig, qtyColumnKey: 'C', barcodeColumnKey: 'B' })
  const before = store.getSheet()
  change(store)
  const after = store.getSheet()
  const known = after.rows.map(({ id }) => (id.startsWith('row') ? id : 'new'))
  expect([known.join(' '), new Set(after.rows.map(({ id }) => id)).size]).toEqual([
    ids,
    after.rows.length,
  ])
  for (const _ of ['once', 'again']) {
    void store.undo()
    expect(store.getSheet()).toEqual(before)
    void store.redo()
    expect(store.getSheet()).toEqual(after)
  }
})
