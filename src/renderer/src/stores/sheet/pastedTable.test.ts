/*
 * Pastes tables over a small order sheet and checks where the chosen quantity and barcode columns
 * end up, which rows are ticked and how many pieces that makes. Most cases also go through undo
 * and redo, since choices, ticks and cells have to move together. The last test mixes pastes,
 * overwriting imports, undo and redo at random and checks one rule after every move.
 */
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
  // From here on only A2 counts, so the sheet starts with 3 pieces and not with 5.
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
  // The first pasted line goes to the headers and the others to the rows from 0 on, both shifted
  // by `firstColumn`.
  store.pasteColumns(
    texts(headers),
    rows.flatMap((line, rowIndex) => texts(line).map((text) => ({ rowIndex, ...text }))),
  )
}

// The first row is unticked, so the pieces come from the second: '1,200' gives 1200, and without a
// quantity column the row counts as 1. Where '件数' and '价格' change places, the paste has no text
// for the second row; its old 3 moves along to B and still counts.
it.each([
  {
    name: 'with quantities are counted by where none were',
    at: 3,
    table: [['数量'], ['4'], ['1,200']],
    chosen: null,
    qty: 'D',
    pieces: 1200,
  },
  {
    name: 'in the place of the quantities are no quantities',
    at: 2,
    table: [['吊牌价'], ['599'], ['599']],
    qty: null,
    pieces: 1,
  },
  {
    name: 'take their old texts along where they change places',
    at: 1,
    table: [
      ['件数', '价格'],
      ['4', '59'],
    ],
    qty: 'B',
    pieces: 3,
  },
  {
    name: 'with the quantities that were cut out elsewhere take the place of those',
    cut: 2,
    at: 3,
    table: [['数量'], ['2'], ['3']],
    qty: 'D',
    pieces: 3,
  },
  {
    name: 'without rows move nothing',
    at: 0,
    table: [['SKU', '装箱数量', '打印张数']],
    qty: 'C',
    pieces: 3,
  },
])('pasted columns $name', ({ at, cut, table, chosen = 'C', qty, pieces }) => {
  const sheet = openYesterday()
  const { store } = sheet
  // The cut empties header and cells of column C before it is chosen, so the choice points at a
  // blank column when the paste arrives.
  if (cut !== undefined) {
    const range = { startRowIndex: 0, endRowIndex: 1, startColIndex: cut, endColIndex: cut }
    store.clearCells([range], [{ colIndex: cut, value: '' }])
  }
  store.setQtyColumn(chosen)
  const seen = () => [store.getSheet(), store.printConfig, store.totalPieces]
  const before = seen()
  paste(sheet, table, at)
  expect(store.printConfig).toMatchObject({ qtyColumnKey: qty, barcodeColumnKey: 'A' })
  expect(store.totalPieces).toBe(pieces)
  const after = seen()
  // Twice, because the first redo could leave something behind that only the next undo shows.
  for (let round = 0; round < 2; round++) {
    void store.undo()
    expect(seen()).toEqual(before)
    void store.redo()
    expect(seen()).toEqual(after)
  }
})

it.each([
  { header: '颜色', qty: null },
  { header: '打印数量', qty: 'A' },
])('where no quantities are chosen, a pasted $header chooses $qty', ({ header, qty }) => {
  const { store } = openSheet(['款号', '数量'], ['A1', '4'])
  // Column B has quantities but was given up by hand. A pasted '颜色' must not bring it back, while
  // a pasted '打印数量' is chosen where it lands, in A.
  store.setQtyColumn(null)
  store.pasteColumns([{ colIndex: 0, value: header }], [{ rowIndex: 0, colIndex: 0, value: '7' }])
  expect(store.printConfig.qtyColumnKey).toBe(qty)
})

it('other products are ticked', () => {
  const { store } = openYesterday()
  const patches = [{ rowIndex: 0, colIndex: 1, value: '59' }]
  // Without the last argument the ticks stay as they were, with one of two rows ticked. With it
  // the pasted row 0 is ticked as well.
  store.pasteRegion(patches, 0)
  expect(store.checkedRows).toBe(1)
  store.pasteRegion(patches, 0, [], true)
  expect(store.checkedRows).toBe(2)
  void store.undo()
  expect(store.checkedRows).toBe(1)
})

// With B chosen the pieces are 4 + 3 = 7. With none chosen and a 3 in the column, that stays so
// and the two ticked rows count once each. With none chosen and a 1 there, the column is counted
// by after all: 4 + 1 = 5.
it.each([
  { chosen: 'B', quantity: '3', pieces: 7 },
  { chosen: null, quantity: '3', pieces: 2 },
  { chosen: null, quantity: '1', pieces: 5 },
])(
  'a new order ticks its products, ends the range of row numbers and keeps $chosen, if that was a choice',
  ({ chosen, quantity, pieces }) => {
    const { store, cells } = openSheet(['条码', '数量'], ['A1', ''], ['A2', quantity])
    store.setQtyColumn(chosen)
    store.setRowChecked(0, false)
    store.setPrintRange('rows', 3, 3)
    const seen = () => [cells(), store.checkedRows, store.printConfig.rangeMode, store.totalPieces]
    const before = seen()
    // Both rows belong to the order although only row 0 gets a text, so both end up ticked.
    store.pasteColumns([], [{ rowIndex: 0, colIndex: 1, value: '4' }], new Set([0, 1]))
    const after = [['A1 4', `A2 ${quantity}`], 2, 'checked', pieces]
    expect(seen()).toEqual(after)
    void store.undo()
    expect(seen()).toEqual(before)
    void store.redo()
    expect(seen()).toEqual(after)
  },
)

it('a column that is chosen for the quantities keeps its texts', () => {
  const { store, cells } = openSheet(['条码', '件数'], ['A1', '1,200'], ['A2', '5件'])
  store.setQtyColumn('B')
  // '1,200' counts as 1200 and '5件' as 5, together 1205, and neither text is rewritten.
  expect([store.totalPieces, cells()]).toEqual([1205, ['A1 1,200', 'A2 5件']])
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
  // Texts and headers go, but the two rows and three columns still stand. The new table must
  // replace them instead of going below or beside them.
  store.clearCells(
    [all],
    FORMER.map((_, colIndex) => ({ colIndex, value: '' })),
  )
  bring(sheet, [
    ['价格', '数量'],
    ['59', '4'],
  ])
  expect([names(), cells(), store.totalPieces]).toEqual([['价格', '数量'], ['59 4'], 4])
  // Clearing and bringing in the table are two steps, so it takes two undos to get back to the 3
  // pieces.
  store.undo()
  store.undo()
  expect([names(), store.totalPieces]).toEqual([FORMER, 3])
})

it('the chosen columns have their headers after any pasted tables, undone or not', () => {
  // The seed fixes the moves, so a failing run can be repeated.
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
      // The headers only change places and never go missing, so each choice must always be found
      // under its own name.
      expect([headerOf(qtyColumnKey), headerOf(barcodeColumnKey)]).toEqual(['件数', '条码'])
    }
  }
})
