import { expect, it } from 'vitest'
import { openSheet } from './testing/openSheet'

const HEADERS = ['品名', '条码', '数量']
const ORDER = [
  ['羽绒服', '1001', '4'],
  ['衬衫', '1002', '40'],
  ['长裤', '1003', '7'],
]

type Sheet = ReturnType<typeof openSheet>['store']

it.each<{ name: string; change: (store: Sheet) => unknown; ids: string }>([
  {
    name: 'are new when the same table is imported over it',
    change: (store) => store.importRows('overwrite', HEADERS, ORDER),
    ids: 'new new new',
  },
  {
    name: 'are new for rows that are added',
    change: (store) => store.importRows('append', HEADERS, ORDER.slice(0, 1)),
    ids: 'row0 row1 row2 new',
  },
  {
    name: 'stay in their places when a table is pasted over it',
    change: (store) => {
      const table = [['帽子', '1009', '5'], ...ORDER]
      const patches = table.flatMap((cells, rowIndex) =>
        cells.map((value, colIndex) => ({ rowIndex, colIndex, value })),
      )
      store.pasteRegion(patches, 1)
    },
    ids: 'row0 row1 row2 new',
  },
])('the ids of rows $name', ({ change, ids }) => {
  const { store } = openSheet(HEADERS, ...ORDER)
  const before = store.getSheet()
  change(store)
  const after = store.getSheet()
  const known = after.rows.map(({ id }) => (id.startsWith('row') ? id : 'new'))
  expect([known.join(' '), new Set(after.rows.map(({ id }) => id)).size]).toEqual([
    ids,
    after.rows.length,
  ])
  void store.undo()
  expect(store.getSheet()).toEqual(before)
  void store.redo()
  expect(store.getSheet()).toEqual(after)
})
